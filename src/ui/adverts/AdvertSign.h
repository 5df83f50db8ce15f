#pragma once

#include "host/ui/Image.h"

namespace ruvo {

/// The ad icon on buttons that play ads.
class AdvertSign : public host::Component {
public:
    using Requires = std::tuple<host::Image>;

    void OnEnabled() override;

private:
    host::SpritePtr adFreeSprite;

public:
    static constexpr auto fields = Fields(Field("withoutAdvert", &AdvertSign::adFreeSprite));
};

}  // namespace ruvo
