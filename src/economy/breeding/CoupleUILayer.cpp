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

/// Returns the creature's innate attribute bonuses in the order of `AttributeOrder::List`.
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
        Listen(parentSlots[static_cast<std::size_t>(i)]->Button().Clicked,
               [this, i] { OnClickIcon(i); });
    }
    for (std::size_t i = 0; i < eggPanel->AttributeViews().size(); ++i) {
        Listen(eggPanel->AttributeViews()[i]->Button()->Clicked, [this, i] { OnClickLockAttr(i); });
    }
    for (std::size_t i = 0; i < eggPanel->Skills().size(); ++i) {
        Listen(eggPanel->Skills()[i]->Button().Clicked, [this, i] { OnClickSkill(i); });
    }
    Listen(costGroup->BtnConfirm().Clicked, [this] { OnConfirm(); });
    Listen(costGroup->CancelButton().Clicked, [this] {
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
    const bool isReturning = std::exchange(isViewingRuvoDetails, false);
    if (!isReturning) Clear();
    RefreshView();
    if (isReturning) OnClickIcon(editedParentIndex);
    Service<PopupTutorialMgr>().StartLesson(breedingTutorial);
}

void CoupleUILayer::OnViewDidHide() {
    EngineAnalyticsManager::Instance().PushRecordingEvent<PetBreedingAnalytics>();
}

void CoupleUILayer::Clear() {
    currentParents = {};
    editedParentIndex = 0;
    trend = DominantParent::None;
    ClearLocks();
}

void CoupleUILayer::ClearLocks() {
    skillLocks = {};
    attributeLocks = {};
}

void CoupleUILayer::RefreshView() {
    constexpr float middle = 50;
    parentDial->SetDNA(middle + static_cast<float>(GetTrendValue()));
    parentDial->ActiveAnimation(trend == DominantParent::None && IsParentFill());
    RefreshParentGroup();
    RefreshEgg();
    RefreshSkillGroup();
    RefreshCostGroup();
}

void CoupleUILayer::RefreshParentGroup() {
    using OptionalAttribute = std::optional<Def::RuvoAttributeType>;
    const bool isFull = IsParentFill();
    parentSlots[0]->SetRuvo(
        currentParents[0].get(),
        isFull ? OptionalAttribute(inheritedAttributes.left) : OptionalAttribute());
    parentSlots[1]->SetRuvo(
        currentParents[1].get(),
        isFull ? OptionalAttribute(inheritedAttributes.right) : OptionalAttribute());
}

void CoupleUILayer::RefreshEgg() {
    eggPanel->EggImage().GetNode().SetActive(IsParentFill());
    for (std::size_t i = 0; i < eggPanel->AttributeViews().size(); ++i) {
        const Def::RuvoAttributeType type = AttributeOrder::List[i];
        const auto showInherited = [&](const Ruvo& parent, TraitOrigin side) {
            eggPanel->AttributeViews()[i]->ShowCrown(side, parent.GetUVvalue(type),
                                                     parent.RuvoData().GetRankAttr(type));
        };
        if (IsParentFill() && type == inheritedAttributes.left) {
            showInherited(*currentParents[0], TraitOrigin::Left);
        } else if (IsParentFill() && type == inheritedAttributes.right) {
            showInherited(*currentParents[1], TraitOrigin::Right);
        } else if (attributeLocks[i]) {
            // A locked attribute gets the best possible shift.
            eggPanel->AttributeViews()[i]->ShowCrown(TraitOrigin::Locked, 100, 100);
        } else {
            eggPanel->AttributeViews()[i]->ShowUnknown();
        }
        eggPanel->AttributeViews()[i]->Button()->SetInteractable(!IsInherited(type));
    }
}

void CoupleUILayer::RefreshSkillGroup() {
    const Ruvo* const parent = GetDominantParent();
    const TraitOrigin side = trend == DominantParent::Left ? TraitOrigin::Left : TraitOrigin::Right;
    for (std::size_t i = 0; i < eggPanel->Skills().size(); ++i) {
        if (!parent) {
            eggPanel->Skills()[i]->ShowUnknown();
        } else if (i < parent->SkillList().size()) {
            eggPanel->Skills()[i]->ShowSkill(skillLocks[i] ? TraitOrigin::Locked : side,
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
    editedParentIndex = idx;
    std::vector<std::string> parentUids;
    for (const auto& parent : currentParents) {
        if (parent) parentUids.push_back(parent->UID());
    }
    const auto& current = currentParents[static_cast<std::size_t>(idx)];
    const bool isPartner = current && IsPartner(*current);
    const auto firstTab = isPartner ? Jail : RuvoSelectHUD::DisplayMode::Ruvo;
    const auto secondTab = isPartner ? RuvoSelectHUD::DisplayMode::Ruvo : Jail;
    const std::string uid = current ? current->UID() : "";
    auto* const picker =
        IsInBreedingTutorial()
            ? Def::PushRuvoSelectHUD(parentUids, uid, RuvoSelectHUD::DisplayMode::Ruvo,
                                     {RuvoSelectHUD::DisplayMode::Ruvo}, true,
                                     RuvoSelectHUD::Tutorial::Couple)
            : Def::PushRuvoSelectHUD(parentUids, uid, firstTab, {firstTab, secondTab});
    if (picker) picker->OnRuvoSelectChangedCallback = this;
}

void CoupleUILayer::OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selected) {
    const auto index = static_cast<std::size_t>(editedParentIndex);
    // Keeps the locks if the selection hasn't changed.
    if (selected == currentParents[index]) return;
    auto& other = currentParents[1 - index];
    if (other == selected) other = nullptr;
    currentParents[index] = selected;
    ClearLocks();
    if (IsParentFill()) {
        inheritedAttributes = Def::FindInheritedAttributes(GetAttributeShifts(*currentParents[0]),
                                                           GetAttributeShifts(*currentParents[1]));
    } else {
        trend = DominantParent::None;
    }
    RefreshView();
}

void CoupleUILayer::OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    isViewingRuvoDetails = true;
    Def::PushCharacterInfoLayer(*Holder(), ruvo, {}, false);
}

void CoupleUILayer::OnClickChangeDna() {
    if (!IsParentFill()) return;
    constexpr int32_t trendCount = 3;
    trend = DominantParent{(static_cast<int32_t>(trend) + 1) % trendCount};
    ClearLocks();
    RefreshView();
}

void CoupleUILayer::OnClickLockAttr(std::size_t idx) {
    if (!EnsureCanLock()) return;
    attributeLocks[idx] = !attributeLocks[idx];
    RefreshEgg();
    RefreshCostGroup();
}

void CoupleUILayer::OnClickSkill(std::size_t idx) {
    if (!EnsureCanLock()) return;
    skillLocks[idx] = !skillLocks[idx];
    RefreshSkillGroup();
    RefreshCostGroup();
}

bool CoupleUILayer::EnsureCanLock() const {
    if (GetDominantParent()) return true;
    ShowMessage("common/warning",
                LanguageMgr::getText(IsParentFill() ? "popup/couple/lock/dnaWarning"
                                                    : "popup/couple/lock/parentWarning"));
    return false;
}

void CoupleUILayer::OnConfirm() {
    const bool isTutorial = IsInBreedingTutorial();
    if (IsBreeding() || !IsParentFill() || (!isTutorial && !EnsureCanBreed())) return;
    const auto isPartner = [](const auto& parent) { return IsPartner(*parent); };
    std::string question = LanguageMgr::getText("couple/confirm");
    if (!isTutorial && !std::ranges::all_of(currentParents, isPartner)) {
        question += "\n" + LanguageMgr::getText("couple/costsLife");
    }
    if (std::ranges::any_of(currentParents, isPartner)) {
        question += "\n" + LanguageMgr::getText("couple/partnerLeaves");
    }
    ShowConfirmation(*this, "couple/title", question,
                     [this, isTutorial] { SendBreedingRequest(isTutorial); });
}

bool CoupleUILayer::EnsureCanBreed() const {
    for (const auto& parent : currentParents) {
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
                                                  {Def::AttrStone, cost.attributeStones}};
    for (const auto& [item, count] : stones) {
        if (Me().CheckItemQuantity(item, count)) continue;
        Def::PushNotEnoughItem(item, count);
        return false;
    }
    return Def::CanPay(Def::CurrencyType::Coins, cost.coins);
}

void CoupleUILayer::SendBreedingRequest(bool isTutorial) {
    if (!IsParentFill()) return;
    const Ruvo &left = *currentParents[0], &right = *currentParents[1];
    Breeding next{{left.SpeciesId(), right.SpeciesId()}, {}};
    next.egg.inheritedAttributes = inheritedAttributes;
    next.egg.keepSkills = GetSkillIDs();
    next.egg.keepUVs = GetAttr();
    next.egg.trend = GetTrendValue();
    if (isTutorial ? SendTutorialBreedingRequest() : SendRegularBreedingRequest(next.egg))
        pendingBreeding = std::move(next);
}

bool CoupleUILayer::SendTutorialBreedingRequest() {
    return Service<ServerLink>().send(
        C2SPetAdvCoupleTutorialRequest::Build(static_cast<int32_t>(breedingTutorial)), *this,
        [this] { AbortTutorial(); });
}

bool CoupleUILayer::SendRegularBreedingRequest(const UnfinishedEgg& egg) const {
    const Ruvo &left = *currentParents[0], &right = *currentParents[1];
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
    const Dictionary cutsceneData{{GameCoupleCutScene::kLeft, species[0]},
                                  {GameCoupleCutScene::kRight, species[1]},
                                  {GameCoupleCutScene::kNewEgg, eggUid}};
    // The egg's screen opens behind the cutscene.
    const auto showEgg = [holder = host::Ref(Holder())](bool isOpen) {
        if (holder) RerollEggUILayer::OpenForUnfinishedEgg(*holder, !isOpen);
    };
    SceneManager::Instance().pushCutScene(Def::GameCoupleCutScene, cutsceneData, showEgg);
}

bool CoupleUILayer::IsInherited(Def::RuvoAttributeType type) const {
    return IsParentFill() &&
           (type == inheritedAttributes.left || type == inheritedAttributes.right);
}

const Ruvo* CoupleUILayer::GetDominantParent() const {
    if (trend == DominantParent::None || !IsParentFill()) return nullptr;
    return currentParents[trend == DominantParent::Left ? 0 : 1].get();
}

int32_t CoupleUILayer::GetTrendValue() const {
    constexpr int32_t values[] = {0, -50, 50};
    return values[static_cast<std::size_t>(trend)];
}

std::vector<int32_t> CoupleUILayer::GetSkillIDs() const {
    std::vector<int32_t> lockedSkills;
    const Ruvo* const parent = GetDominantParent();
    for (std::size_t i = 0; parent && i < skillLocks.size(); ++i) {
        if (skillLocks[i]) lockedSkills.push_back(parent->SkillList().at(i));
    }
    return lockedSkills;
}

std::vector<Def::RuvoAttributeType> CoupleUILayer::GetAttr() const {
    std::vector<Def::RuvoAttributeType> lockedAttributes;
    for (std::size_t i = 0; i < attributeLocks.size(); ++i) {
        if (attributeLocks[i]) lockedAttributes.push_back(AttributeOrder::List[i]);
    }
    return lockedAttributes;
}

CoupleCost CoupleUILayer::GetCost() const {
    if (IsInBreedingTutorial()) return {0, 0};
    const int32_t skills = CountLocked(skillLocks), attrs = CountLocked(attributeLocks);
    const int32_t hasTrend = trend != DominantParent::None;
    return {CoupleCostCalculator::GetCoupleCostCoin(hasTrend, skills, attrs),
            CoupleCostCalculator::GetCoupleCostGem(0, skills, attrs), skills, attrs, hasTrend};
}

}  // namespace ruvo
