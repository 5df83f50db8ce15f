#pragma once

#include <optional>

#include "host/render/Sprite.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// Interface for components that report a preferred size to layout groups.
class PreferredSizeProvider {
public:
    virtual ~PreferredSizeProvider() = default;
    virtual Vector2 PreferredSize() const = 0;
};

/// Overrides an object's preferred size in layout groups. A negative width or height means no
/// override.
class LayoutElement final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    float PreferredWidth() const { return preferredWidth; }
    float PreferredHeight() const { return preferredHeight; }
    void SetPreferredHeight(float value);
    /// Returns true if layout groups don't move or resize the object.
    bool IgnoresLayout() const { return ignoresLayout; }

private:
    float preferredWidth = -1;
    float preferredHeight = -1;
    bool ignoresLayout = false;

public:
    static constexpr auto fields = Fields(Field("preferredWidth", &LayoutElement::preferredWidth),
                                          Field("preferredHeight", &LayoutElement::preferredHeight),
                                          Field("ignoreLayout", &LayoutElement::ignoresLayout));
};

/// Base class for layout groups, which arrange an object's active children. A dirty layout is
/// updated before drawing, or earlier if the size of an affected object is read.
class LayoutGroup : public Component, public PreferredSizeProvider {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;
    void MarkDirty() { isDirty = true; }
    /// Returns true if the layout is out of date, e.g. because the object was resized.
    bool IsDirty() const;
    bool IsArranging() const { return isArranging; }
    /// Arranges the children if the layout is dirty.
    void UpdateLayout();

    /// Sets the children's alignment, from 0 (left or top) to 1 (right or bottom). By default,
    /// children are centred, except in columns, where they start at the top.
    void SetAlignment(float value);
    void SetSpacing(float value);
    void SetPadding(EdgeInsets value);

protected:
    virtual void ArrangeChildren() = 0;
    RectTransform& GetRectTransform() const { return *RectTransform::Of(&GetNode()); }
    /// Returns the active children, except those that ignore the layout.
    std::vector<RectTransform*> GetLayoutChildren() const;
    /// Returns a child's preferred length along an axis (0 for x, 1 for y). Returns `std::nullopt`
    /// if the child should fill the remaining space.
    static std::optional<float> PreferredLength(const RectTransform& child, int axis);
    /// Returns the total padding on both sides along an axis (0 for x, 1 for y).
    float TotalPadding(int axis) const;

    EdgeInsets padding;
    float spacing = 0;
    std::optional<float> alignment;
    /// Whether the group adjusts its width (rows) or height (columns and grids) to fit its
    /// children.
    bool resizesToFit = false;

private:
    bool isDirty = true;
    bool isArranging = false;
    /// The object's size when its children were last arranged.
    Vector2 lastArrangedSize{-1};

public:
    static constexpr auto fields =
        Fields(Field("padding", &LayoutGroup::padding), Field("spacing", &LayoutGroup::spacing),
               Field("align", &LayoutGroup::alignment), Field("fit", &LayoutGroup::resizesToFit));
};

/// Base class for rows and columns. A child gets the length in its `LayoutElement`, else its fixed
/// length, else its preferred length. Children without any share the remaining space equally.
class LinearGroup : public LayoutGroup {
public:
    Vector2 PreferredSize() const override;

protected:
    void ArrangeChildren() override;
    explicit LinearGroup(int axis) : axis(axis) {}

private:
    int axis;
};

/// Arranges children in a column, from top to bottom.
class VerticalGroup final : public LinearGroup {
public:
    VerticalGroup() : LinearGroup(1) {}
};

/// Arranges children in a row, from left to right.
class HorizontalGroup final : public LinearGroup {
public:
    HorizontalGroup() : LinearGroup(0) {}
};

/// Arranges children in a grid of equally sized cells. If `columnCount` is 0, the grid has as many
/// columns as fit into its width.
class GridGroup final : public LayoutGroup {
public:
    Vector2 PreferredSize() const override;

private:
    void ArrangeChildren() override;
    int ColumnCount() const;

    Vector2 cellSize{100};
    int32_t columnCount = 0;

public:
    static constexpr auto fields =
        Fields(Field("cellSize", &GridGroup::cellSize), Field("columns", &GridGroup::columnCount),
               LayoutGroup::fields);
};

}  // namespace ruvo::host
