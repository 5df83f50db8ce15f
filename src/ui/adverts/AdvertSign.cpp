#include "ui/adverts/AdvertSign.h"

#include "base/Services.h"
#include "economy/model/AdsRemoval.h"

namespace ruvo {

void AdvertSign::OnEnabled() {
    const bool isFree = Service<AdsRemoval>().IsBought();
    GetNode().Get<host::Image>()->SetOverrideSprite(isFree ? withoutAdvert : nullptr);
}

}  // namespace ruvo
