#include "economy/market/SearchHUD.h"

#include "base/Services.h"
#include "definitions/Icons.h"
#include "economy/model/AuctionManager.h"

namespace ruvo {

void SearchHUD::OnCreated() {
    HUD::OnCreated();
    for (std::size_t i = 0; i < tgNature.size(); ++i) {
        tgNature[i]->GetNode().Find("Image")->Get<host::Image>()->SetSprite(
            Def::GetNatureIcon(static_cast<Def::Nature>(i + 1)));
    }
    Listen(btnClose->Clicked, [this] { Dismiss(); });
    Listen(btnCancel->Clicked, [this] { Dismiss(); });
    Listen(btnConfirm->Clicked, [this] { OnClickConfirm(); });
}

void SearchHUD::Init() {
    for (const auto& condition : Service<AuctionManager>().GetLastCondition()) {
        if (condition.type == AuctionFilterType::kAuctionFilterPetNature) InitToggle(condition.min);
    }
}

void SearchHUD::InitToggle(int32_t value) {
    for (std::size_t i = 0; i < tgNature.size(); ++i) {
        tgNature[i]->SetIsOn(value == 0 || (value >> i & 1) != 0);
    }
}

void SearchHUD::OnClickConfirm() {
    Dismiss();
    if (const auto confirm = std::exchange(onConfirm, nullptr)) confirm();
    SendSearch();
}

void SearchHUD::SendSearch() {
    const std::vector<AuctionFilterCondition> filter = {
        {AuctionFilterType::kAuctionFilterPetNature, ChosenNatures(), 0}};
    auto& market = Service<AuctionManager>();
    market.SaveCondition(filter);
    market.Search(filter, 0);
}

int32_t SearchHUD::ChosenNatures() const {
    int32_t chosen = 0, all = 0;
    for (std::size_t i = 0; i < tgNature.size(); ++i) {
        all |= 1 << i;
        if (tgNature[i]->IsOn()) chosen |= 1 << i;
    }
    return chosen == 0 ? all : chosen;
}

}  // namespace ruvo
