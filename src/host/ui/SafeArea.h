#pragma once

#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// Keeps a rectangle clear of notches, for objects whose parent fills the screen. What is measured
/// from an edge of the screen is measured from the notch instead.
class SafeArea final : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnCreated() override;
    void OnEnabled() override { GiveWay(); }

private:
    void GiveWay();

    /// How far it has given way already, in units. A copy has done so, too.
    Edges given;

public:
    static constexpr auto fields = Fields(Field("given", &SafeArea::given));
};

}  // namespace ruvo::host
