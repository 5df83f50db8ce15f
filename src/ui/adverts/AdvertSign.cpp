#include "ui/adverts/AdvertSign.h"

#include "base/Services.h"
#include "economy/model/AdsRemoval.h"

namespace ruvo {

void AdvertSign::OnEnabled() {
    const bool isAdFree = Service<AdsRemoval>().IsPurchased();
    GetNode().Get<host::Image>()->SetOverrideSprite(isAdFree ? adFreeSprite : nullptr);
}

}  // namespace ruvo
