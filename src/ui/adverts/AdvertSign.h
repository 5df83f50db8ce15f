#pragma once

#include "host/ui/Image.h"

namespace ruvo {

/// On the picture of a button that shows an advert: another one for players who get the reward
/// without.
class AdvertSign : public host::Component {
public:
    using Requires = std::tuple<host::Image>;

    void OnEnabled() override;

private:
    host::SpritePtr withoutAdvert;

public:
    static constexpr auto fields = Fields(Field("withoutAdvert", &AdvertSign::withoutAdvert));
};

}  // namespace ruvo
