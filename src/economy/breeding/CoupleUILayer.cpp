#include "economy/breeding/CoupleUILayer.h"

#include "app/model/AnalyticsRecords.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/Attributes.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/CoupleCostCalculator.h"
#include "definitions/Formulas.h"
#include "definitions/Icons.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Creatures.h"
#include "economy/Purchases.h"
#include "economy/breeding/GameCoupleCutScene.h"
#include "economy/breeding/RerollEggUILayer.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

bool IsPartner(const Ruvo& ruvo) {
    return Me().OnceRuvos().hasRuvo(ruvo.UID());
}

/// Returns the creature's attribute shifts in the order of `AttributeOrder::List`.
std::array<int32_t, 5> GetAttributeShifts(const Ruvo& ruvo) {
    std::array<int32_t, 5> shifts{};
    std::ranges::transform(AttributeOrder::List, shifts.begin(),
                           [&](Def::RuvoAttributeType type) { return ruvo.GetUVvalue(type); });
    return shifts;
}

constexpr auto breedingTutorial = PopupTutorialMgr::PopupTutorialType::CoupleTutorial;

bool IsInBreedingTutorial() {
    return !Service<PopupTutorialMgr>().IsFinish(breedingTutorial);
}

/// True while a breeding request is pending. The loading indicator isn't enough to block input,
/// since any message from the server closes it.
bool IsBreeding() {
    const auto& pendingRequests = Service<ServerLink>().pendingRequests;
    return pendingRequests.Contains(C2SCouple::TYPE) ||
           pendingRequests.Contains(C2SPetAdvCoupleTutorialRequest::TYPE);
}

template <std::size_t Count>
int32_t CountLocked(const std::array<bool, Count>& locks) {
    return static_cast<int32_t>(std::ranges::count(locks, true));
}

}  // namespace

void CoupleUILayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(parentDial->Button().Clicked, [this] { OnClickChangeDna(); });
    for (int32_t i = 0; i < 2; ++i) {
        Listen(parentGroup[static_cast<std::size_t>(i)]->Button().Clicked,
               [this, i] { OnClickIcon(i); });
    }
    for (std::size_t i = 0; i < eggPanel->Attributes().size(); ++i) {
        Listen(eggPanel->Attributes()[i]->Button()->Clicked, [this, i] { OnClickLockAttr(i); });
    }
    for (std::size_t i = 0; i < eggPanel->Skills().size(); ++i) {
        Listen(eggPanel->Skills()[i]->Button().Clicked, [this, i] { OnClickSkill(i); });
    }
    Listen(costGroup->BtnConfirm().Clicked, [this] { OnConfirm(); });
    Listen(costGroup->BtnCancel().Clicked, [this] {
        Clear();
        RefreshView();
    });
    eggPanel->EggImage().SetSprite(Def::GetEggIcon(1));

    // Listens even while the screen is hidden, so that every egg that was paid for is shown.
    Keep(NotificationHelper::Instance().On(
        NotificationDef::kEventOnCoupleSuccess,
        [this](const std::string& uid) { OnCoupleSuccess(uid); }));
}

void CoupleUILayer::OnEnabled() {
    ListenWhileEnabled(Me().Ruvos().OnRuvoChanged,
                       [this](const RuvoList&) { RefreshParentGroup(); });
}

void CoupleUILayer::Show() {
    UIBaseView::Show();
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetBreedingAnalytics>();
    const bool goesOn = std::exchange(isViewingRuvoDetails, false);
    if (!goesOn) Clear();
    RefreshView();
    if (goesOn) OnClickIcon(editingParentIdx);
    Service<PopupTutorialMgr>().StartLesson(breedingTutorial);
}

void CoupleUILayer::OnViewDidHide() {
    EngineAnalyticsManager::Instance().PushRecordingEvent<PetBreedingAnalytics>();
}

void CoupleUILayer::Clear() {
    currentParent = {};
    editingParentIdx = 0;
    trend = Trend::None;
    ClearLocks();
}

void CoupleUILayer::ClearLocks() {
    skillLocks = {};
    attributeLocks = {};
}

void CoupleUILayer::RefreshView() {
    constexpr float middle = 50;
    parentDial->SetDNA(middle + static_cast<float>(TrendValue()));
    parentDial->ActiveAnimation(trend == Trend::None && IsParentFill());
    RefreshParentGroup();
    RefreshEgg();
    RefreshSkillGroup();
    RefreshCostGroup();
}

void CoupleUILayer::RefreshParentGroup() {
    using Top = std::optional<Def::RuvoAttributeType>;
    const bool isFull = IsParentFill();
    parentGroup[0]->SetRuvo(currentParent[0].get(), isFull ? Top(topAttr.left) : Top());
    parentGroup[1]->SetRuvo(currentParent[1].get(), isFull ? Top(topAttr.right) : Top());
}

void CoupleUILayer::RefreshEgg() {
    eggPanel->EggImage().GetNode().SetActive(IsParentFill());
    for (std::size_t i = 0; i < eggPanel->Attributes().size(); ++i) {
        const Def::RuvoAttributeType type = AttributeOrder::List[i];
        const auto showFrom = [&](const Ruvo& parent, CoupleMode side) {
            eggPanel->Attributes()[i]->ShowCrown(side, parent.GetUVvalue(type),
                                                 parent.RuvoData().GetRankAttr(type));
        };
        if (IsParentFill() && type == topAttr.left) {
            showFrom(*currentParent[0], CoupleMode::Left);
        } else if (IsParentFill() && type == topAttr.right) {
            showFrom(*currentParent[1], CoupleMode::Right);
        } else if (attributeLocks[i]) {
            // A locked attribute gets the best possible shift.
            eggPanel->Attributes()[i]->ShowCrown(CoupleMode::Locked, 100, 100);
        } else {
            eggPanel->Attributes()[i]->ShowUnknown();
        }
        eggPanel->Attributes()[i]->Button()->SetInteractable(!IsInherited(type));
    }
}

void CoupleUILayer::RefreshSkillGroup() {
    const Ruvo* const parent = TrendParent();
    const CoupleMode side = trend == Trend::Left ? CoupleMode::Left : CoupleMode::Right;
    for (std::size_t i = 0; i < eggPanel->Skills().size(); ++i) {
        if (!parent) {
            eggPanel->Skills()[i]->ShowUnknown();
        } else if (i < parent->SkillList().size()) {
            eggPanel->Skills()[i]->ShowSkill(skillLocks[i] ? CoupleMode::Locked : side,
                                             parent->SkillList()[i]);
        } else {
            eggPanel->Skills()[i]->ShowEmpty();
        }
    }
}

void CoupleUILayer::RefreshCostGroup() {
    const CoupleCost cost = GetCost();
    costGroup->SetCurrency(cost);
    costGroup->BtnConfirm().SetInteractable(IsParentFill());
}

void CoupleUILayer::OnClickIcon(int32_t idx) {
    if (IsBreeding()) return;
    using enum RuvoSelectHUD::DisplayMode;
    editingParentIdx = idx;
    std::vector<std::string> chosen;
    for (const auto& parent : currentParent) {
        if (parent) chosen.push_back(parent->UID());
    }
    const auto& current = currentParent[static_cast<std::size_t>(idx)];
    const bool isPartner = current && IsPartner(*current);
    const auto first = isPartner ? Jail : RuvoSelectHUD::DisplayMode::Ruvo;
    const auto second = isPartner ? RuvoSelectHUD::DisplayMode::Ruvo : Jail;
    const std::string uid = current ? current->UID() : "";
    auto* const picker = IsInBreedingTutorial()
                             ? Def::PushRuvoSelectHUD(chosen, uid, RuvoSelectHUD::DisplayMode::Ruvo,
                                                      {RuvoSelectHUD::DisplayMode::Ruvo}, true,
                                                      RuvoSelectHUD::Tutorial::Couple)
                             : Def::PushRuvoSelectHUD(chosen, uid, first, {first, second});
    if (picker) picker->OnRuvoSelectChangedCallback = this;
}

void CoupleUILayer::OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selected) {
    const auto index = static_cast<std::size_t>(editingParentIdx);
    // Keeps the locks if the selection hasn't changed.
    if (selected == currentParent[index]) return;
    auto& other = currentParent[1 - index];
    if (other == selected) other = nullptr;
    currentParent[index] = selected;
    ClearLocks();
    if (IsParentFill()) {
        topAttr = Def::FindInheritedAttributes(GetAttributeShifts(*currentParent[0]),
                                               GetAttributeShifts(*currentParent[1]));
    } else {
        trend = Trend::None;
    }
    RefreshView();
}

void CoupleUILayer::OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    isViewingRuvoDetails = true;
    Def::PushCharacterInfoLayer(*Holder(), ruvo, {}, false);
}

void CoupleUILayer::OnClickChangeDna() {
    if (!IsParentFill()) return;
    constexpr int32_t choices = 3;
    trend = Trend{(static_cast<int32_t>(trend) + 1) % choices};
    ClearLocks();
    RefreshView();
}

void CoupleUILayer::OnClickLockAttr(std::size_t idx) {
    if (!CanLock()) return;
    attributeLocks[idx] = !attributeLocks[idx];
    RefreshEgg();
    RefreshCostGroup();
}

void CoupleUILayer::OnClickSkill(std::size_t idx) {
    if (!CanLock()) return;
    skillLocks[idx] = !skillLocks[idx];
    RefreshSkillGroup();
    RefreshCostGroup();
}

bool CoupleUILayer::CanLock() const {
    if (TrendParent()) return true;
    ShowMessage("common/warning",
                LanguageMgr::getText(IsParentFill() ? "popup/couple/lock/dnaWarning"
                                                    : "popup/couple/lock/parentWarning"));
    return false;
}

void CoupleUILayer::OnConfirm() {
    const bool isTutorial = IsInBreedingTutorial();
    if (IsBreeding() || !IsParentFill() || (!isTutorial && !CanBreed())) return;
    const auto isPartner = [](const auto& parent) { return IsPartner(*parent); };
    std::string question = LanguageMgr::getText("couple/confirm");
    if (!isTutorial && !std::ranges::all_of(currentParent, isPartner)) {
        question += "\n" + LanguageMgr::getText("couple/costsLife");
    }
    if (std::ranges::any_of(currentParent, isPartner)) {
        question += "\n" + LanguageMgr::getText("couple/partnerLeaves");
    }
    ShowConfirmation(*this, "couple/title", question,
                     [this, isTutorial] { SendBreedingRequest(isTutorial); });
}

bool CoupleUILayer::CanBreed() const {
    for (const auto& parent : currentParent) {
        // Breeding permanently costs a parent one life point, unless it is a partner.
        if (IsPartner(*parent) || parent->MaxLP() >= 2) continue;
        ShowMessage("common/warning", LanguageMgr::getText("popup/couple/LP/zero"));
        return false;
    }
    const CoupleCost cost = GetCost();
    if (Def::IsInventoryFull(Def::InventoryType::Ruvo, true) ||
        !Def::CanPay(Def::CurrencyType::Gem, cost.gems)) {
        return false;
    }
    const std::pair<int32_t, int32_t> stones[] = {{Def::SkillStone, cost.skillStones},
                                                  {Def::DNAStone, cost.dnaStones},
                                                  {Def::AttrStone, cost.attrStones}};
    for (const auto& [item, count] : stones) {
        if (Me().CheckItemQuantity(item, count)) continue;
        Def::PushNotEnoughItem(item, count);
        return false;
    }
    return Def::CanPay(Def::CurrencyType::Coins, cost.coins);
}

void CoupleUILayer::SendBreedingRequest(bool isTutorial) {
    if (!IsParentFill()) return;
    const Ruvo &left = *currentParent[0], &right = *currentParent[1];
    Breeding next{{left.PID(), right.PID()}, {}};
    next.egg.inheritedAttributes = topAttr;
    next.egg.keepSkills = GetSkillIDs();
    next.egg.keepUVs = GetAttr();
    next.egg.trend = TrendValue();
    if (isTutorial ? SendTutorialBreeding() : SendRegularBreeding(next.egg))
        pendingBreeding = std::move(next);
}

bool CoupleUILayer::SendTutorialBreeding() {
    return Service<ServerLink>().send(
        C2SPetAdvCoupleTutorialRequest::Build(static_cast<int32_t>(breedingTutorial)), *this,
        [this] { AbortTutorial(); });
}

bool CoupleUILayer::SendRegularBreeding(const UnfinishedEgg& egg) const {
    const Ruvo &left = *currentParent[0], &right = *currentParent[1];
    std::vector<int32_t> serverAttrs;
    std::ranges::transform(egg.keepUVs, std::back_inserter(serverAttrs), Def::ConvertToServerAttr);
    const bool isSent = Service<ServerLink>().send(
        C2SCouple::Build(left.UID(), IsPartner(left), right.UID(), IsPartner(right), egg.trend,
                         egg.keepSkills, serverAttrs));
    if (!isSent) return false;
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetBreedingAnalytics>().AddData(
        left, right, static_cast<float>(egg.trend));
    return true;
}

void CoupleUILayer::AbortTutorial() {
    Service<PopupTutorialMgr>().AbortLesson();
    Clear();
    RefreshView();
}

void CoupleUILayer::OnCoupleSuccess(const std::string& eggUid) {
    // The response at the end of a tutorial may contain the egg again.
    if (!pendingBreeding) return;
    auto [species, egg] = *std::exchange(pendingBreeding, std::nullopt);
    egg.uid = eggUid;
    Me().SetLastCoupleRecord(std::move(egg));
    const Dictionary film{{GameCoupleCutScene::kLeft, species[0]},
                          {GameCoupleCutScene::kRight, species[1]},
                          {GameCoupleCutScene::kNewEgg, eggUid}};
    // The egg's screen opens behind the cutscene.
    const auto showEgg = [holder = host::Ref(Holder())](bool isOpen) {
        if (holder) RerollEggUILayer::PushUnfinishedEgg(*holder, !isOpen);
    };
    SceneManager::Instance().pushCutScene(Def::GameCoupleCutScene, film, showEgg);
}

bool CoupleUILayer::IsInherited(Def::RuvoAttributeType type) const {
    return IsParentFill() && (type == topAttr.left || type == topAttr.right);
}

const Ruvo* CoupleUILayer::TrendParent() const {
    if (trend == Trend::None || !IsParentFill()) return nullptr;
    return currentParent[trend == Trend::Left ? 0 : 1].get();
}

int32_t CoupleUILayer::TrendValue() const {
    constexpr int32_t values[] = {0, -50, 50};
    return values[static_cast<std::size_t>(trend)];
}

std::vector<int32_t> CoupleUILayer::GetSkillIDs() const {
    std::vector<int32_t> kept;
    const Ruvo* const parent = TrendParent();
    for (std::size_t i = 0; parent && i < skillLocks.size(); ++i) {
        if (skillLocks[i]) kept.push_back(parent->SkillList().at(i));
    }
    return kept;
}

std::vector<Def::RuvoAttributeType> CoupleUILayer::GetAttr() const {
    std::vector<Def::RuvoAttributeType> kept;
    for (std::size_t i = 0; i < attributeLocks.size(); ++i) {
        if (attributeLocks[i]) kept.push_back(AttributeOrder::List[i]);
    }
    return kept;
}

CoupleCost CoupleUILayer::GetCost() const {
    if (IsInBreedingTutorial()) return {0, 0};
    const int32_t skills = CountLocked(skillLocks), attrs = CountLocked(attributeLocks);
    const int32_t hasTrend = trend != Trend::None;
    return {CoupleCostCalculator::GetCoupleCostCoin(hasTrend, skills, attrs),
            CoupleCostCalculator::GetCoupleCostGem(0, skills, attrs), skills, attrs, hasTrend};
}

}  // namespace ruvo
