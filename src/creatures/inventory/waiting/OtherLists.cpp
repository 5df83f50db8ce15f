#include "creatures/inventory/waiting/OtherLists.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/inventory/ExileRuvoConfirmHUD.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/picker/SortingHUD.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void GameCharacterListLayer::Show() {
    UIBaseView::Show();
    Player& me = Me();
    RuvoList all = me.Ruvos().GetAllRuvo();
    std::ranges::copy(me.OnceRuvos().GetAll(), std::back_inserter(all));
    ruvoPage->ChangeData(std::move(all));
}

void GameCharacterSellLayer::OnCreated() {
    UIBaseView::OnCreated();
    maxCount = Truncate(Service<StaticDataContainer>().GetGMSetting("RuvoSellMax"));
    ruvoPage->SetSellMaxCount(maxCount);
    Listen(ruvoPage->OnExileChange, [this] { RefreshTotal(); });
    Listen(btnSort->Clicked, [] { OpenPopup<SortingHUD>(); });
    Listen(btnSell->Clicked, [this] { ShowSellConfirmation(); });
}

void GameCharacterSellLayer::OnEnabled() {
    KeepWhileEnabled(
        NotificationHelper::Instance().On(NotificationDef::kEventOnRuvoSold, [this] { Sort(); }));
    ListenWhileEnabled(Service<RuvoSortingManager>().NewListener(),
                       [this](const RuvoList& sorted) { onSortingChanged(sorted); });
}

void GameCharacterSellLayer::Show() {
    UIBaseView::Show();
    ruvoPage->SetActiveExile(true);
    Sort();
}

void GameCharacterSellLayer::Sort() {
    Service<RuvoSortingManager>().Sort(Me().Ruvos());
}

void GameCharacterSellLayer::onSortingChanged(const RuvoList& sorted) {
    RuvoList free = sorted;
    std::erase_if(free,
                  [](const auto& ruvo) { return ruvo->Status() != RuvoStatus::kLocateUnknown; });
    ruvoPage->ChangeData(std::move(free));
    sortBtnDisplay->Refresh();
}

void GameCharacterSellLayer::RefreshTotal() {
    const auto& picked = ruvoPage->GetExileRuvoUID();
    const int32_t total = GetReleaseTotal(picked);
    txtCounter->SetText(Format("{0} / {1}", picked.size(), maxCount));
    btnSell->setText(LanguageMgr::GetNumberString(total));
    btnSell->SetInteractable(total != 0);
}

void GameCharacterSellLayer::ShowSellConfirmation() {
    const auto picked = ruvoPage->GetExileRuvoUID();
    ruvo::ShowConfirmation("exile/confirmSellRuvo/title",
                           Format(LanguageMgr::getText("exile/confirmSellRuvo/disc"),
                                  LanguageMgr::GetNumberString(GetReleaseTotal(picked)),
                                  Def::GetCurrencyName(Def::CurrencyType::Coins)),
                           [picked] { SendRelease(picked); },
                           {{CommonHUD::kYesBtnSound, Def::SoundID::UI_Sell}});
}

}  // namespace ruvo
