#pragma once

#include <optional>

#include "host/render/Sprite.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// An interface for components with a preferred size.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    virtual Vector2 PreferredSize() const = 0;
};

/// Overrides an object's preferred size. Negative values have no effect.
class LayoutElement final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    float PreferredWidth() const { return preferredWidth; }
    float PreferredHeight() const { return preferredHeight; }
    void SetPreferredHeight(float value);
    /// If true, layout groups don't move or resize the object.
    bool IgnoresLayout() const { return ignoreLayout; }

private:
    float preferredWidth = -1;
    float preferredHeight = -1;
    bool ignoreLayout = false;

public:
    static constexpr auto fields = Fields(Field("preferredWidth", &LayoutElement::preferredWidth),
                                          Field("preferredHeight", &LayoutElement::preferredHeight),
                                          Field("ignoreLayout", &LayoutElement::ignoreLayout));
};

/// The base class of layout groups, which arrange an object's active children. The layout is
/// updated before drawing and before a size is read.
///
/// In a row or column, children with a fixed size keep it. Stretching children get their preferred
/// size or, if they have none, an equal share of the remaining space.
class LayoutGroup : public Component, public LayoutSource {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;
    void MarkDirty() { isDirty = true; }
    /// True if the layout is out of date.
    bool IsDirty() const;
    bool IsArranging() const { return isArranging; }
    /// Arranges the children if necessary.
    void UpdateLayout();

    /// Sets the alignment of the children, from 0 (left or top) to 1 (right or bottom). By default
    /// they are centred, but columns start at the top.
    void SetAlign(float value);
    void SetSpacing(float value);
    void SetPadding(Edges value);

protected:
    virtual void Arrange() = 0;
    RectTransform& GetRectTransform() const { return *RectTransform::Of(&GetNode()); }
    std::vector<RectTransform*> Children() const;
    /// Returns a child's preferred length along an axis, or `std::nullopt` if it fills the
    /// remaining space.
    static std::optional<float> PreferredLength(const RectTransform& child, int axis);
    float PaddingAlong(int axis) const;

    Edges padding;
    float spacing = 0;
    std::optional<float> align;
    /// Whether to resize the object to fit its children: a row's width, or the height of a column
    /// or grid.
    bool fit = false;

private:
    bool isDirty = true;
    bool isArranging = false;
    Vector2 arrangedSize{-1};

public:
    static constexpr auto fields =
        Fields(Field("padding", &LayoutGroup::padding), Field("spacing", &LayoutGroup::spacing),
               Field("align", &LayoutGroup::align), Field("fit", &LayoutGroup::fit));
};

class LineGroup : public LayoutGroup {
public:
    Vector2 PreferredSize() const override;

protected:
    void Arrange() override;
    explicit LineGroup(int axis) : axis(axis) {}

private:
    int axis;
};

/// Arranges children in a column, from top to bottom.
class VerticalGroup final : public LineGroup {
public:
    VerticalGroup() : LineGroup(1) {}
};

/// Arranges children in a row, from left to right.
class HorizontalGroup final : public LineGroup {
public:
    HorizontalGroup() : LineGroup(0) {}
};

/// Arranges children in equal cells. If `columns` is 0, each row has as many cells as fit.
class GridGroup final : public LayoutGroup {
public:
    Vector2 PreferredSize() const override;

private:
    void Arrange() override;
    int Columns() const;

    Vector2 cellSize{100};
    int32_t columns = 0;

public:
    static constexpr auto fields =
        Fields(Field("cellSize", &GridGroup::cellSize), Field("columns", &GridGroup::columns),
               LayoutGroup::fields);
};

}  // namespace ruvo::host
