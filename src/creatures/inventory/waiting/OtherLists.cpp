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
    RuvoList ruvos = me.Ruvos().GetAllRuvo();
    std::ranges::copy(me.OnceRuvos().GetAll(), std::back_inserter(ruvos));
    ruvoPage->ChangeData(std::move(ruvos));
}

void GameCharacterSellLayer::OnCreated() {
    UIBaseView::OnCreated();
    maxCount = Truncate(Service<StaticDataContainer>().GetGMSetting("RuvoSellMax"));
    ruvoPage->SetMaxReleaseCount(maxCount);
    Listen(ruvoPage->OnExileChange, [this] { RefreshTotal(); });
    Listen(btnSort->Clicked, [] { OpenPopup<SortingHUD>(); });
    Listen(btnSell->Clicked, [this] { ShowSellConfirmation(); });
}

void GameCharacterSellLayer::OnEnabled() {
    KeepWhileEnabled(NotificationHelper::Instance().On(NotificationDef::kEventOnRuvosReleased,
                                                       [this] { ReloadRuvos(); }));
    ListenWhileEnabled(Service<RuvoSortingManager>().CreateSortedEvent(),
                       [this](const RuvoList& sortedRuvos) { onSortingChanged(sortedRuvos); });
}

void GameCharacterSellLayer::Show() {
    UIBaseView::Show();
    ruvoPage->SetActiveExile(true);
    ReloadRuvos();
}

void GameCharacterSellLayer::ReloadRuvos() {
    Service<RuvoSortingManager>().Sort(Me().Ruvos());
}

void GameCharacterSellLayer::onSortingChanged(const RuvoList& sortedRuvos) {
    RuvoList availableRuvos = sortedRuvos;
    std::erase_if(availableRuvos,
                  [](const auto& ruvo) { return ruvo->Status() != RuvoStatus::kLocateUnknown; });
    ruvoPage->ChangeData(std::move(availableRuvos));
    sortBtnDisplay->Refresh();
}

void GameCharacterSellLayer::RefreshTotal() {
    const auto& selectedUids = ruvoPage->GetExileRuvoUID();
    const int32_t total = GetTotalReleaseValue(selectedUids);
    txtCounter->SetText(Format("{0} / {1}", selectedUids.size(), maxCount));
    btnSell->setText(LanguageMgr::GetNumberString(total));
    btnSell->SetInteractable(total != 0);
}

void GameCharacterSellLayer::ShowSellConfirmation() {
    const auto selectedUids = ruvoPage->GetExileRuvoUID();
    ruvo::ShowConfirmation("exile/confirmSellRuvo/title",
                           Format(LanguageMgr::getText("exile/confirmSellRuvo/disc"),
                                  LanguageMgr::GetNumberString(GetTotalReleaseValue(selectedUids)),
                                  Def::GetCurrencyName(Def::CurrencyType::Coins)),
                           [selectedUids] { SendReleaseRequest(selectedUids); },
                           {{CommonHUD::kYesBtnSound, Def::SoundID::UI_Sell}});
}

}  // namespace ruvo
