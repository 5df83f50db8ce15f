#pragma once

#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// Keeps a rectangle where players read and touch: clear of notches, and in the middle of a wide
/// screen. For objects whose parent fills the screen. What is measured from an edge of the screen
/// is measured from there instead.
class SafeArea final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnCreated() override;
    void OnEnabled() override { GiveWay(); }

    /// How far it stands from the edges of the screen, in units.
    Edges Distances() const;

private:
    void GiveWay();

    /// The rest of a wider screen is left to the scenery.
    float widest = 710;
    /// How far it has given way already. A copy has done so, too.
    Edges given;

public:
    static constexpr auto fields =
        Fields(Field("widest", &SafeArea::widest), Field("given", &SafeArea::given));
};

/// Lets scenery in a safe area reach the edges of the screen. Where its rectangle sticks out of its
/// parent, it sticks out of the screen instead.
class Bleed final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnCreated() override;
    void OnEnabled() override { Reach(); }

    /// How much of an object lies below the safe area; lists leave as much room at their end.
    static float BelowSafeArea(const Node& node);

private:
    void Reach();

    /// How far it reaches out already.
    Edges reached;

public:
    static constexpr auto fields = Fields(Field("reached", &Bleed::reached));
};

/// For those who stand beside a safe area in a wide window: each child is there only where the
/// screen shows it whole.
class Bystanders final : public Component {
public:
    void OnCreated() override;
    void OnEnabled() override { Fit(); }

private:
    void Fit();
};

}  // namespace ruvo::host
