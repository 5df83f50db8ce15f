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
        text += Format("\n UID:{0} RuvoID:{1} status :{2}", ruvo->UID(), ruvo->PID(),
                       static_cast<int32_t>(ruvo->Status()));
    }
    txtRuvo->SetText(text);
    for (const Pick& pick : picks) pick.slider->SetMaxValue(static_cast<float>(ruvos.size()));
}

std::shared_ptr<Ruvo> AuctionSellLayer::Picked(const Pick& pick) {
    const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
    const int32_t place = Truncate(pick.slider->Value()) - 1;
    return place >= 0 && std::cmp_less(place, ruvos.size()) ? ruvos[place] : nullptr;
}

bool AuctionSellLayer::vaildSellItem() const {
    return std::ranges::all_of(picks, [](const Pick& pick) {
        const auto ruvo = Picked(pick);
        return !ruvo || Me().isAvailable(ruvo->UID());
    });
}

std::vector<AuctionItem> AuctionSellLayer::ToAuctionItem() const {
    std::vector<AuctionItem> offers;
    for (const Pick& pick : picks) {
        if (const auto ruvo = Picked(pick)) offers.push_back({ruvo->UID(), pick.price});
    }
    return offers;
}

}  // namespace ruvo
