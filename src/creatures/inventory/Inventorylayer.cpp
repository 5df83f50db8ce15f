#include "creatures/inventory/Inventorylayer.h"

#include <algorithm>

#include "base/Text.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/inventory/ExileRuvoConfirmHUD.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/picker/SortingHUD.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

bool IsInventoryEgg(const Ruvo& ruvo) {
    return ruvo.Status() == RuvoStatus::kLocateEgg || ruvo.Status() == RuvoStatus::kLocateHatch;
}

RuvoList SortNewestFirst(const RuvoList& ruvos) {
    return SortRuvos(ruvos, static_cast<int32_t>(Def::SortingOptions::Time), true);
}

}  // namespace

void Inventorylayer::OnCreated() {
    UIBaseView::OnCreated();
    const std::pair<host::Toggle&, ContentMode> tabs[] = {{*tgRuvo, ContentMode::Ruvos},
                                                          {*tgEgg, ContentMode::Eggs},
                                                          {*tgSlave, ContentMode::Slaves}};
    for (const auto& [tab, mode] : tabs) {
        Listen(tab.ValueChanged, [this, mode](bool isOn) {
            if (isOn) ChangeTab(mode);
        });
    }
    Listen(ruvoPage->OnExileChange, [this] { OnExileListChanged(); });
    Listen(eggPage->OnExileChange, [this] { OnExileListChanged(); });
    Listen(btnSort->Clicked, [] { OpenPopup<SortingHUD>(); });
    Listen(btnSell->Clicked, [this] { sellMode ? OnConfirmSell() : SetActiveSell(true); });
    Listen(btnCancel->Clicked, [this] { SetActiveSell(false); });
}

void Inventorylayer::OnEnabled() {
    KeepWhileEnabled(
        NotificationHelper::Instance().On(NotificationDef::kEventOnRuvosReleased, [this] {
            if (currentMode != ContentMode::Slaves) RefreshViewByMode();
        }));
    ListenWhileEnabled(Service<RuvoSortingManager>().CreateSortedEvent(),
                       [this](const RuvoList& sortedRuvos) { onSortingChanged(sortedRuvos); });
}

void Inventorylayer::Show() {
    UIBaseView::Show();
    ChangeTab(currentMode);
}

InventorySellPageBase& Inventorylayer::Page() const {
    switch (currentMode) {
        case ContentMode::Eggs:
            return *eggPage;
        case ContentMode::Slaves:
            return *slavePage;
        case ContentMode::Ruvos:
            break;
    }
    return *ruvoPage;
}

void Inventorylayer::ChangeTab(ContentMode mode) {
    currentMode = mode;
    for (const host::Component* page :
         std::initializer_list<const host::Component*>{&*ruvoPage, &*eggPage, &*slavePage}) {
        page->GetNode().SetActive(page == &Page());
    }
    actions->SetActive(mode != ContentMode::Slaves);
    SetActiveSell(false);
    RefreshViewByMode();
}

void Inventorylayer::RefreshViewByMode() {
    Player& me = Me();
    switch (currentMode) {
        case ContentMode::Ruvos:
            return Service<RuvoSortingManager>().Sort(me.Ruvos());
        case ContentMode::Eggs:
            eggPage->ChangeData(SortNewestFirst(me.Ruvos().GetAllRuvo(IsInventoryEgg)));
            break;
        case ContentMode::Slaves:
            slavePage->ChangeData(SortNewestFirst(me.OnceRuvos().GetAll()));
            break;
    }
    RefreshTotal();
}

void Inventorylayer::onSortingChanged(const RuvoList& sortedRuvos) {
    if (currentMode != ContentMode::Ruvos) return;
    RuvoList hatchedRuvos = sortedRuvos;
    std::erase_if(hatchedRuvos, [](const auto& ruvo) { return !IsHatched(*ruvo); });
    ruvoPage->ChangeData(std::move(hatchedRuvos));
    sortBtnDisplay->Refresh();
    SetActiveSell(false);
    RefreshTotal();
}

void Inventorylayer::SetActiveSell(bool active) {
    sellMode = active && currentMode != ContentMode::Slaves;
    btnSell->setText(LanguageMgr::getText(sellMode ? "common/confirm" : "exile/btnExile"));
    btnCancel->GetNode().SetActive(sellMode);
    btnSort->GetNode().SetActive(currentMode == ContentMode::Ruvos && !sellMode);
    Page().SetActiveExile(sellMode);
    OnExileListChanged();
}

void Inventorylayer::OnExileListChanged() {
    btnSell->SetInteractable(!sellMode || !Page().GetExileRuvoUID().empty());
}

void Inventorylayer::OnConfirmSell() {
    const auto& selectedUids = Page().GetExileRuvoUID();
    if (selectedUids.empty()) return SetActiveSell(false);
    OpenPopup<ExileRuvoConfirmHUD>({{ExileRuvoConfirmHUD::kRuvo, selectedUids}});
}

void Inventorylayer::RefreshTotal() {
    Player& me = Me();
    const auto text = [](std::string_view key) { return LanguageMgr::getText(key); };
    if (currentMode == ContentMode::Slaves) {
        return txtInventoryCount->SetText(Format("{0} {1}/{2}", text("home/bottom/house"),
                                                 me.OnceRuvos().Count(), me.MaxCoupleCapacity()));
    }
    const int32_t totalCount = me.Ruvos().GetCount();
    // All other creatures are eggs, including the one in the alliance's nest.
    const auto hatchedCount = static_cast<int32_t>(me.Ruvos().GetAllRuvo(IsHatched).size());
    txtInventoryCount->SetText(
        Format("{0} {1}/{2}\n({3} {4} + {5} {6})", text("home/bottom/castle"), totalCount,
               me.MaxCharacterCapacity(), text("inventory/ruvo"), hatchedCount,
               text("inventory/egg"), totalCount - hatchedCount));
}

}  // namespace ruvo
