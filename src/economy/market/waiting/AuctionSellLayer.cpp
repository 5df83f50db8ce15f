#include "economy/market/waiting/AuctionSellLayer.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void AuctionSellLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnOk->Clicked, [this] { Hide(); });
}

void AuctionSellLayer::Show() {
    UIBaseView::Show();
    std::string text = "Ruvo List";
    const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
    for (const auto& ruvo : ruvos) {
        text += Format("\n UID:{0} RuvoID:{1} status :{2}", ruvo->UID(), ruvo->SpeciesId(),
                       static_cast<int32_t>(ruvo->Status()));
    }
    txtRuvo->SetText(text);
    for (const OfferSlot& slot : offerSlots)
        slot.slider->SetMaxValue(static_cast<float>(ruvos.size()));
}

std::shared_ptr<Ruvo> AuctionSellLayer::GetSelectedRuvo(const OfferSlot& slot) {
    const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
    const int32_t index = Truncate(slot.slider->Value()) - 1;
    return index >= 0 && std::cmp_less(index, ruvos.size()) ? ruvos[index] : nullptr;
}

bool AuctionSellLayer::vaildSellItem() const {
    return std::ranges::all_of(offerSlots, [](const OfferSlot& slot) {
        const auto ruvo = GetSelectedRuvo(slot);
        return !ruvo || Me().isAvailable(ruvo->UID());
    });
}

std::vector<AuctionItem> AuctionSellLayer::ToAuctionItem() const {
    std::vector<AuctionItem> offers;
    for (const OfferSlot& slot : offerSlots) {
        if (const auto ruvo = GetSelectedRuvo(slot)) offers.push_back({ruvo->UID(), slot.price});
    }
    return offers;
}

}  // namespace ruvo
