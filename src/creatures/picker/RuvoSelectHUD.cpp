#include "creatures/picker/RuvoSelectHUD.h"

#include <algorithm>

#include "creatures/SkillDetailHUD.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/picker/SortingHUD.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "tutorial/model/TutorialCoupleHandler.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

std::string GetTabName(RuvoSelectHUD::DisplayMode mode) {
    switch (mode) {
        case RuvoSelectHUD::DisplayMode::Ruvo:
            return LanguageMgr::getText("inventory/ruvo");
        case RuvoSelectHUD::DisplayMode::Egg:
            return LanguageMgr::getText("inventory/egg");
        case RuvoSelectHUD::DisplayMode::Jail:
            return LanguageMgr::getText("prison/title");
    }
    return "";
}

/// Returns the breeding partner or the player's own creature with this UID, or null.
std::shared_ptr<Ruvo> FindPartnerOrRuvo(const std::string& uid) {
    Player& me = Me();
    const auto partner = me.OnceRuvos().Get(uid);
    return partner ? partner : me.Ruvos().getRuvo(uid);
}

/// Returns the parents that the breeding tutorial lends to the player, or an empty list outside the
/// tutorial.
RuvoList GetTutorialParents() {
    auto* const lesson =
        dynamic_cast<TutorialCoupleHandler*>(Service<PopupTutorialMgr>().CurrentHandler());
    return lesson ? lesson->GetCoupleRuvoList() : RuvoList();
}

std::string GetDisplayName(const Ruvo* ruvo, RuvoSelectHUD::DisplayMode mode) {
    if (!ruvo) return "?";
    const bool isUnrevealedEgg = mode == RuvoSelectHUD::DisplayMode::Egg && ruvo->IsHideDetail();
    return isUnrevealedEgg ? Def::GetEggName(ruvo->FindEggRate())
                           : Def::GetRuvoName(ruvo->SpeciesId());
}

void FillCell(GameCharacterGridViewItemCell& cell, const std::shared_ptr<Ruvo>& ruvo,
              RuvoSelectHUD::DisplayMode mode, Def::SortingOptions captionOption) {
    switch (mode) {
        case RuvoSelectHUD::DisplayMode::Ruvo:
            return cell.setData(ruvo, captionOption, false);
        case RuvoSelectHUD::DisplayMode::Egg:
            return cell.SetEggData(ruvo.get());
        case RuvoSelectHUD::DisplayMode::Jail:
            return cell.SetJailRuvo(ruvo.get());
    }
}

}  // namespace

void RuvoSelectHUD::OnCreated() {
    HUD::OnCreated();
    selectedRuvoBigIcon = &Def::CreateGameCharacterGridViewItemCell(*iconLocator);
    if (auto* const made =
            Def::CreateGameCell("Prefab/Cell/RuvoAttributeCommon", *attributeLocator)) {
        selectedRuvoAttributes = made->Get<RuvoAttributeCommonUI>();
    }
    for (auto* const button : skillGroup->GetAllInChildren<UIButton>()) {
        Listen(button->Clicked, [button, this, i = skillButtons.size()] {
            if (i >= skills.size()) return;
            Def::PushSkillDetailHud(button->GetNode(), SkillDetailHUD::SkillDetailType::RuvoSkill,
                                    skills[i]);
        });
        skillButtons.emplace_back(button);
    }

    gridview->SetDelegates(*this);
    gridview->GetNode().Get<host::ScrollArea>()->SetEnabled(Service<TutorialMgr>().IsFinish());

    Listen(btnSort->Clicked, [] { OpenPopup<SortingHUD>(); });
    Listen(btnCancel->Clicked, [this] { Dismiss(); });
    Listen(btnConfirm->Clicked, [this] {
        if (OnRuvoSelectChangedCallback) {
            OnRuvoSelectChangedCallback->OnRuvoSelectChanged(SelectedRuvo());
        }
        Dismiss();
    });
}

AbstractTutorialMgr* RuvoSelectHUD::GetActiveTutorial() const {
    if (auto& first = Service<TutorialMgr>(); !first.IsFinish()) return &first;
    auto& popups = Service<PopupTutorialMgr>();
    const bool isBreedingTutorial =
        tutorial == Tutorial::Couple &&
        !popups.IsFinish(PopupTutorialMgr::PopupTutorialType::CoupleTutorial);
    return isBreedingTutorial ? &popups : nullptr;
}

void RuvoSelectHUD::setData(const Dictionary& datas) {
    tutorial = datas.Get(kTutorial).value_or(tutorial);
    displayMode = datas.Get(kDisplayMode).value_or(displayMode);
    if (auto tabs = datas.Get(kTotalDisplayMode); tabs && !tabs->empty()) {
        totalDisplayPage = std::move(*tabs);
        if (std::ranges::count(totalDisplayPage, displayMode) == 0) {
            displayMode = totalDisplayPage.front();
        }
    }
    if (const auto uid = datas.Get(kCurrentRuvo)) {
        originalRuvo = FindPartnerOrRuvo(*uid);
        const bool isPartner = Me().OnceRuvos().hasRuvo(*uid);
        const auto tab = isPartner ? DisplayMode::Jail : DisplayMode::Ruvo;
        selectedRuvoPerTab.at(static_cast<std::size_t>(tab)) = originalRuvo;
    }
    if (const auto uids = datas.Get(kCurrentRuvoList)) {
        if (tutorial == Tutorial::Couple) {
            std::ranges::copy_if(
                GetTutorialParents(), std::back_inserter(currentRuvos),
                [&](const auto& parent) { return std::ranges::count(*uids, parent->UID()) > 0; });
        } else {
            std::ranges::transform(*uids, std::back_inserter(currentRuvos), FindPartnerOrRuvo);
        }
    }
    isIncludeTeam = datas.Get(kRuvoIncludeTeam).value_or(isIncludeTeam);
}

void RuvoSelectHUD::OnEnabled() {
    ListenWhileEnabled(Service<RuvoSortingManager>().CreateSortedEvent(),
                       [this](const RuvoList& sortedRuvos) {
                           if (displayMode == DisplayMode::Ruvo) onSortingChanged(sortedRuvos);
                       });
}

void RuvoSelectHUD::Show() {
    HUD::Show();
    std::vector<std::string> labels;
    std::ranges::transform(totalDisplayPage, std::back_inserter(labels), GetTabName);
    title->InitTabs(std::move(labels), *this);
    Refresh();
}

void RuvoSelectHUD::OnDisplayChanged(int idx) {
    ChangeDisplayMode(totalDisplayPage.at(static_cast<std::size_t>(idx)));
}

void RuvoSelectHUD::ChangeDisplayMode(DisplayMode mode) {
    displayMode = mode;
    Refresh();
}

void RuvoSelectHUD::Refresh() {
    RefreshSelectedRuvo();
    emptyListText->SetTextKey(displayMode == DisplayMode::Egg    ? "inventory/eggs/none"
                              : displayMode == DisplayMode::Jail ? "inventory/partners/none"
                                                                 : "inventory/ruvo/none");
    btnSort->GetNode().SetActive(displayMode == DisplayMode::Ruvo && tutorial == Tutorial::None);
    if (tutorial == Tutorial::Couple) {
        datasources = GetTutorialParents();
        return gridview->reloadData(true);
    }
    Player& me = Me();
    if (displayMode == DisplayMode::Ruvo) return Service<RuvoSortingManager>().Sort(me.Ruvos());
    const auto isAvailableEgg = [](const Ruvo& ruvo) {
        return ruvo.Status() == RuvoStatus::kLocateEgg;
    };
    const RuvoList unsortedRuvos = displayMode == DisplayMode::Egg
                                       ? me.Ruvos().GetAllRuvo(isAvailableEgg)
                                       : me.OnceRuvos().GetAll();
    datasources = SortRuvos(unsortedRuvos, static_cast<int32_t>(Def::SortingOptions::Time), true);
    gridview->reloadData(false);
}

void RuvoSelectHUD::onSortingChanged(const RuvoList& sortedRuvos) {
    const RuvoManager& ruvos = Me().Ruvos();
    const auto isInTeam = [&](const auto& ruvo) { return ruvos.IsOnTeam(ruvo->UID()); };
    datasources = sortedRuvos;
    std::erase_if(datasources, [&](const auto& ruvo) {
        return !IsHatched(*ruvo) || (!isIncludeTeam && isInTeam(ruvo));
    });
    const RuvoList hatched = ruvos.GetAllRuvo(IsHatched);
    const bool areAllInTeams =
        !isIncludeTeam && !hatched.empty() && std::ranges::all_of(hatched, isInTeam);
    emptyListText->SetTextKey(areAllInTeams ? "trade/inTeams" : "inventory/ruvo/none");
    std::ranges::stable_partition(datasources, [this](const std::shared_ptr<Ruvo>& ruvo) {
        return std::ranges::count(currentRuvos, ruvo) > 0;
    });
    sortBtnDisplay->Refresh();
    gridview->reloadData(false);
}

bool RuvoSelectHUD::IsInAnotherSlot(const std::shared_ptr<Ruvo>& ruvo) const {
    return ruvo != originalRuvo && std::ranges::count(currentRuvos, ruvo) > 0;
}

GridViewItem& RuvoSelectHUD::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell =
        grid.AcquireCell<GameCharacterGridViewItemCell>("Prefab/Cell/CharacterGridViewItem");
    if (idx >= numberOfItems(grid)) return cell;
    const auto& ruvo = datasources[static_cast<std::size_t>(idx)];
    FillCell(cell, ruvo, displayMode, Service<RuvoSortingManager>().LastOption());
    if (displayMode == DisplayMode::Ruvo) {
        cell.SetActive(!Me().Ruvos().IsOnTrade(ruvo->UID()));
    }
    UpdateHighlight(cell, idx);
    return cell;
}

void RuvoSelectHUD::gridViewDidUpdateCell(GridView&, GridViewItem& cell, int idx, Vector2) {
    UpdateHighlight(cell, idx);
}

void RuvoSelectHUD::UpdateHighlight(GridViewItem& cell, int idx) {
    const auto& ruvo = datasources.at(static_cast<std::size_t>(idx));
    dynamic_cast<GameCharacterGridViewItemCell&>(cell).SetSelected(
        ruvo == SelectedRuvo() || IsInAnotherSlot(ruvo), -1);
}

void RuvoSelectHUD::gridViewItemDidClick(GridView& grid, GridViewItem& cell, int idx, Vector2) {
    if (idx >= numberOfItems(grid)) return;
    AbstractTutorialMgr* const activeTutorial = GetActiveTutorial();
    if (activeTutorial && activeTutorial->FindTargetObj() != &cell.GetNode()) return;
    const auto& tapped = datasources[static_cast<std::size_t>(idx)];
    auto& selected = SelectedRuvo();
    const bool isAvailable = tapped->Status() == RuvoStatus::kLocateUnknown ||
                             tapped->Status() == RuvoStatus::kLocateEgg;
    if (tapped != selected && !isAvailable) return;
    // A second tap deselects the creature, unless it is also in another slot.
    selected = tapped == selected && !IsInAnotherSlot(tapped) ? nullptr : tapped;
    RefreshSelectedRuvo();
    if (activeTutorial) activeTutorial->NextStep();
}

void RuvoSelectHUD::gridViewItemDidLongPress(GridView& grid, GridViewItem&, int idx) {
    if (idx >= numberOfItems(grid) || GetActiveTutorial()) return;
    if (OnRuvoSelectChangedCallback) {
        OnRuvoSelectChangedCallback->OnLongPressRuvo(datasources[static_cast<std::size_t>(idx)]);
    }
    Dismiss();
}

void RuvoSelectHUD::RefreshSelectedRuvo() {
    const auto& ruvo = SelectedRuvo();
    FillCell(*selectedRuvoBigIcon, ruvo, displayMode, Def::SortingOptions::Level);
    selectedRuvoBigIcon->SetUnknownSelectedRuvo(!ruvo);
    selectedRuvoName->SetText(GetDisplayName(ruvo.get(), displayMode));
    if (selectedRuvoAttributes) selectedRuvoAttributes->setAttribute(ruvo.get());
    RefreshSkills();
}

void RuvoSelectHUD::RefreshSkills() {
    const auto& ruvo = SelectedRuvo();
    skills = ruvo && !ruvo->IsHideDetail() ? ruvo->SkillList() : std::vector<int32_t>();
    for (std::size_t i = 0; i < skillButtons.size(); ++i) {
        const bool isShown = i < skills.size();
        skillButtons[i]->SetInteractable(isShown);
        skillButtons[i]->GetNode().Get<host::Image>()->SetSprite(
            isShown ? Def::GetSkillIcon(skills[i]) : Def::GetSkillIcon(nullptr));
    }
}

RuvoSelectHUD* Def::PushRuvoSelectHUD(const std::vector<std::string>& list,
                                      std::string_view currentRuvo,
                                      RuvoSelectHUD::DisplayMode displayMode,
                                      const RuvoSelectHUD::DisplayModes& tabs, bool isIncludeTeam,
                                      RuvoSelectHUD::Tutorial tutorial) {
    Dictionary data{{RuvoSelectHUD::kDisplayMode, displayMode},
                    {RuvoSelectHUD::kTotalDisplayMode, tabs},
                    {RuvoSelectHUD::kRuvoIncludeTeam, isIncludeTeam},
                    {RuvoSelectHUD::kTutorial, tutorial}};
    if (!list.empty()) data.Set(RuvoSelectHUD::kCurrentRuvoList, list);
    if (!currentRuvo.empty()) data.Set(RuvoSelectHUD::kCurrentRuvo, currentRuvo);
    return OpenPopup<RuvoSelectHUD>(data);
}

}  // namespace ruvo
