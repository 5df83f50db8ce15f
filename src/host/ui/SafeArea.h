#pragma once

#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// Keeps a rectangle within the safe area, which excludes notches and the sides of wide screens.
/// Offsets are measured from the edges of the safe area instead of the screen. The parent must fill
/// the screen.
class SafeArea final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnCreated() override;
    void OnEnabled() override { ApplyInsets(); }

    /// Returns the safe area insets in canvas units.
    Edges Insets() const;

private:
    void ApplyInsets();

    /// The maximum width of the safe area. On wider screens, only scenery is shown beside it.
    float widest = 710;
    /// The insets that the rectangle already includes. Clones copy them, so that they aren't
    /// applied twice.
    Edges given;

public:
    static constexpr auto fields =
        Fields(Field("widest", &SafeArea::widest), Field("given", &SafeArea::given));
};

/// Extends scenery from the safe area to the edges of the screen. An edge that sticks out of the
/// parent rectangle then sticks out of the screen by the same distance.
class Bleed final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnCreated() override;
    void OnEnabled() override { ExtendToScreen(); }

    /// Returns how far an object extends below the safe area. Lists add this distance as padding at
    /// their end.
    static float DistanceBelowSafeArea(const Node& node);

private:
    void ExtendToScreen();

    /// The distances by which the rectangle has already been extended.
    Edges reached;

public:
    static constexpr auto fields = Fields(Field("reached", &Bleed::reached));
};

/// Shows figures beside the safe area on wide screens. Hides those that don't fit completely.
class Bystanders final : public Component {
public:
    void OnCreated() override;
    void OnEnabled() override { UpdateVisibility(); }

private:
    void UpdateVisibility();
};

}  // namespace ruvo::host
