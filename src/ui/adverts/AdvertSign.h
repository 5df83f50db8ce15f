#pragma once

#include "host/ui/Image.h"

namespace ruvo {

/// The icon on buttons that play adverts. Changes once the player has paid to remove adverts.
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
