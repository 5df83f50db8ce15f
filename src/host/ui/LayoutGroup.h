#pragma once

#include <optional>

#include "host/render/Sprite.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// Something that knows how much room it wants.
class LayoutSource {
public:
    virtual ~LayoutSource() = default;
    virtual Vector2 PreferredSize() const = 0;
};

/// Tells the room that its object wants, in place of what its contents say. 0 or more counts.
class LayoutElement final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    float PreferredWidth() const { return preferredWidth; }
    float PreferredHeight() const { return preferredHeight; }
    void SetPreferredHeight(float value);
    /// Leaves the object where it is.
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

/// Places the active children of its object, before each drawing and before anyone reads their
/// sizes.
///
/// A child keeps the size it has been given. Where it only stretches, it gets the size that it
/// prefers, or, if it has no preference, an equal share of what is left.
class LayoutGroup : public Component, public LayoutSource {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;
    void MarkPending() { isPending = true; }
    /// Whether anything has changed since the children got their places.
    bool IsPending() const;
    bool IsArranging() const { return isArranging; }
    /// Places the children if that is pending.
    void Settle();

    /// Where children stand in what is left: 0 is left or top, 1 right or bottom. Before anything
    /// is said they are in the middle, but a column begins at the top.
    void SetAlign(float value);
    void SetSpacing(float value);
    void SetPadding(Edges value);

protected:
    virtual void Arrange() = 0;
    RectTransform& OwnRect() const { return *RectTransform::Of(&GetNode()); }
    std::vector<RectTransform*> Children() const;
    /// The length that a child wants along an axis; none when it takes what it gets.
    static std::optional<float> Wanted(const RectTransform& child, int axis);
    float PaddingAlong(int axis) const;

    Edges padding;
    float spacing = 0;
    std::optional<float> align;
    /// Whether the object itself becomes as long as its contents.
    bool fit = false;

private:
    bool isPending = true;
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

/// One below the other, from the top.
class VerticalGroup final : public LineGroup {
public:
    VerticalGroup() : LineGroup(1) {}
};

/// Side by side, from the left.
class HorizontalGroup final : public LineGroup {
public:
    HorizontalGroup() : LineGroup(0) {}
};

/// In rows of cells of one size. Without a number of columns, as many as fit.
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
