#pragma once

#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// Insets a rectangle so that it stays within the safe area, which excludes notches and the sides
/// of wide screens. The parent must fill the screen.
class SafeArea final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnCreated() override;
    void OnEnabled() override { ApplyInsets(); }

    /// Returns the safe area insets in canvas units.
    EdgeInsets Insets() const;

private:
    void ApplyInsets();

    /// The maximum width of the safe area, in canvas units.
    float maxWidth = 710;
    /// The insets already applied to the rectangle. Clones copy this value, so that they don't
    /// apply the insets again.
    EdgeInsets appliedInsets;

public:
    static constexpr auto fields =
        Fields(Field("widest", &SafeArea::maxWidth), Field("given", &SafeArea::appliedInsets));
};

/// Extends scenery beyond the safe area to the edges of the screen. Only affects edges that already
/// extend beyond the parent's rectangle.
class Bleed final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnCreated() override;
    void OnEnabled() override { ExtendToScreen(); }

    /// Returns how far an object extends below the safe area, in canvas units, or 0 if it has no
    /// `Bleed` component. If it has one, it must extend beyond its parent's bottom edge.
    static float DistanceBelowSafeArea(const Node& node);

private:
    void ExtendToScreen();

    /// The safe area insets by which the affected edges have already been extended.
    EdgeInsets appliedInsets;

public:
    static constexpr auto fields = Fields(Field("reached", &Bleed::appliedInsets));
};

/// Displays decorative figures on either side of the safe area. Hides figures that don't fit on the
/// screen.
class Bystanders final : public Component {
public:
    void OnCreated() override;
    void OnEnabled() override { UpdateVisibility(); }

private:
    void UpdateVisibility();
};

}  // namespace ruvo::host
