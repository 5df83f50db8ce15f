#include "economy/breeding/RerollEggUILayer.h"

#include <algorithm>

#include "base/Log.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/Attributes.h"
#include "creatures/SkillDetailHUD.h"
#include "creatures/items/GotItemHUD.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/CoupleCostCalculator.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"
#include "economy/model/UnfinishedEgg.h"
#include "host/device/Input.h"
#include "host/time/Clock.h"
#include "host/time/Tween.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

constexpr auto rerollTutorial = PopupTutorialMgr::PopupTutorialType::RerollTutorail;
constexpr float initialInputLock = 0.5f, longestInputLock = 1;

}  // namespace

void RerollEggUILayer::PushRerollEggUILayer(
    bool isRevealed, int32_t trend, const Def::InheritedAttributes& parentAttributes,
    const std::string& ruvoUID, int32_t rerollCount, const std::vector<int32_t>& skillLocks,
    const std::vector<Def::RuvoAttributeType>& attributeLocks, UIHolder& holder, bool setActive) {
    holder.PushWhenIdle(Def::GameRerollEggLayer, {{kParentAttr, parentAttributes},
                                                  {kShowDetail, isRevealed},
                                                  {kCurrentRuvo, ruvoUID},
                                                  {kRerollCount, rerollCount},
                                                  {kSkillLock, skillLocks},
                                                  {kAttrLock, attributeLocks},
                                                  {kTrend, trend},
                                                  {kSetActive, setActive}});
}

void RerollEggUILayer::DiscardMissingEgg() {
    Player& me = Me();
    const auto& egg = me.LastCoupleRecord();
    if (!egg || me.Ruvos().hasRuvo(egg->uid)) return;
    Log::Warning("Discarding the unfinished egg, because its creature is missing");
    me.SetLastCoupleRecord({});
}

void RerollEggUILayer::OpenForUnfinishedEgg(UIHolder& holder, bool setActive) {
    DiscardMissingEgg();
    const auto& egg = Me().LastCoupleRecord();
    if (!egg) return;
    PushRerollEggUILayer(egg->showDetail, egg->trend, egg->inheritedAttributes, egg->uid,
                         egg->rerollCount, egg->keepSkills, egg->keepUVs, holder, setActive);
}

bool RerollEggUILayer::ShowResumePrompt(UIHolder& holder) {
    if (!Me().LastCoupleRecord()) return false;
    ShowMessage("popup/reroll/resume/title", LanguageMgr::getText("popup/reroll/resume/text"),
                [screens = host::Ref(&holder)] {
                    if (screens) OpenForUnfinishedEgg(*screens, true);
                });
    return true;
}

void RerollEggUILayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(rerollButton->Clicked, [this] { OnClickReroll(); });
    Listen(revealButton->Clicked, [this] { OnClickShowDetail(); });
    Listen(btnConfirm->Clicked, [this] { OnClickConfirm(); });
    for (std::size_t i = 0; i < eggPanel->Skills().size(); ++i) {
        Listen(eggPanel->Skills()[i]->Button().Clicked, [this, i] { OnClickSkill(i); });
    }
    auto& bus = NotificationHelper::Instance();
    Keep(bus.On(NotificationDef::kEventOnCoupleAttributeConfirm, [this] { OnAttributeConfirm(); }));
    Keep(bus.On(NotificationDef::kEventOnCoupleCutSceneEnd, [this] {
        setActive = true;
        if (GetNode().IsActiveInHierarchy()) StartRerollTutorial();
    }));
}

void RerollEggUILayer::OnEnabled() {
    KeepWhileEnabled(NotificationHelper::Instance().On(
        NotificationDef::kEventOnAdsEnd, [this](AdsResult result) { OnAdsEnd(result); }));
    ListenWhileEnabled(Me().Ruvos().OnRuvoChanged,
                       [this](const RuvoList& list) { OnRuvoChanged(list); });
    ListenWhileEnabled(Me().OnPlayerPropertyChanged, [this](PlayerProperty, int32_t) {
        if (currentRuvo) RefreshCost();
    });
}

void RerollEggUILayer::SetData(const Dictionary& data) {
    currentRuvo = Me().Ruvos().getRuvo(data.Get(kCurrentRuvo).value_or(""));
    inheritedAttributes = data.Get(kParentAttr).value_or(Def::InheritedAttributes());
    showDetail = data.Get(kShowDetail).value_or(false) &&
                 Service<PopupTutorialMgr>().IsFinish(rerollTutorial);
    rerollCount = data.Get(kRerollCount).value_or(Def::maxRerolls);
    trend = data.Get(kTrend).value_or(0);
    lockedSkills = data.Get(kSkillLock).value_or(std::vector<int32_t>());
    lockedAttributes = data.Get(kAttrLock).value_or(std::vector<Def::RuvoAttributeType>());
    const bool hasCutscene = !data.Get(kSetActive).value_or(true);
    // The cutscene may have ended before this screen opened.
    setActive = !hasCutscene || !SceneManager::Instance().IsCutSceneOpen();
    inputLockSeconds = hasCutscene ? initialInputLock : 0;
    maxInputLockSeconds = longestInputLock;
}

void RerollEggUILayer::Show() {
    UIBaseView::Show();
    isPlayingAd = isRerolling = false;
    rerollCost = CoupleCostCalculator::GetRerollCostGem(
        trend != 0, static_cast<int32_t>(lockedSkills.size()),
        static_cast<int32_t>(lockedAttributes.size()));
    RefreshView();
    StartRerollTutorial();
}

void RerollEggUILayer::OnFrame() {
    if (!setActive || inputLockSeconds <= 0) return;
    // Players who tapped through the cutscene may continue tapping for a moment. Ignores these taps
    // until they stop, but for no longer than `longestInputLock`.
    const bool isStillTapping =
        std::ranges::count(Service<host::Input>().Touches(), host::Touch::Phase::Began,
                           &host::Touch::phase) > 0;
    const float seconds = Service<host::Clock>().DeltaTime();
    maxInputLockSeconds -= seconds;
    inputLockSeconds = std::min(isStillTapping ? initialInputLock : inputLockSeconds - seconds,
                                maxInputLockSeconds);
}

void RerollEggUILayer::StartRerollTutorial() {
    if (setActive && currentRuvo) Service<PopupTutorialMgr>().StartLesson(rerollTutorial);
}

void RerollEggUILayer::RefreshView() {
    if (!currentRuvo) return;
    RefreshEgg();
    RefreshSkill();
    RefreshCost();
}

TraitOrigin RerollEggUILayer::GetAttributeOrigin(Def::RuvoAttributeType type) const {
    if (type == inheritedAttributes.left) return TraitOrigin::Left;
    if (type == inheritedAttributes.right) return TraitOrigin::Right;
    return std::ranges::count(lockedAttributes, type) > 0 ? TraitOrigin::Locked
                                                          : TraitOrigin::Unknown;
}

void RerollEggUILayer::RefreshEgg() {
    const RuvoData& species = currentRuvo->RuvoData();
    eggPanel->EggImage().SetSprite(Def::GetEggIcon(currentRuvo->FindEggRate()));
    for (std::size_t i = 0; i < eggPanel->AttributeViews().size(); ++i) {
        const Def::RuvoAttributeType type = AttributeOrder::List[i];
        const int32_t shift = currentRuvo->GetUVvalue(type);
        const TraitOrigin mode = GetAttributeOrigin(type);
        if (showDetail) {
            eggPanel->AttributeViews()[i]->ShowValue(mode, species.GetMaxAttr(type, shift));
        } else if (mode == TraitOrigin::Unknown) {
            eggPanel->AttributeViews()[i]->ShowUnknown();
        } else {
            eggPanel->AttributeViews()[i]->ShowCrown(mode, shift, species.GetRankAttr(type));
        }
    }
    attributeChart->SetActive(showDetail);
    ShowAttributeChart(*standValue, *outstandValue, species, [&](Def::RuvoAttributeType type) {
        return species.GetMaxAttr(type, currentRuvo->GetUVvalue(type));
    });
}

bool RerollEggUILayer::IsSkillLocked(int32_t skill) const {
    return std::ranges::count(lockedSkills, skill) > 0;
}

void RerollEggUILayer::SaveProgress() const {
    Player& me = Me();
    std::optional<UnfinishedEgg> egg = me.LastCoupleRecord();
    if (!egg) return;
    egg->rerollCount = rerollCount;
    egg->showDetail = showDetail;
    me.SetLastCoupleRecord(std::move(egg));
}

void RerollEggUILayer::RefreshSkill() {
    const auto& skills = currentRuvo->SkillList();
    for (std::size_t i = 0; i < eggPanel->Skills().size(); ++i) {
        if (i < skills.size() && (showDetail || IsSkillLocked(skills[i]))) {
            eggPanel->Skills()[i]->ShowSkill(
                IsSkillLocked(skills[i]) ? TraitOrigin::Locked : TraitOrigin::Unknown, skills[i]);
        } else if (showDetail) {
            eggPanel->Skills()[i]->ShowEmpty();
        } else {
            eggPanel->Skills()[i]->ShowUnknown();
        }
    }
}

void RerollEggUILayer::RefreshCost() {
    txtCost->SetText(rerollCost ? std::to_string(*rerollCost) : "-");
    rerollCountText->SetText(Format("{0} {1}/{2}", LanguageMgr::getText("reroll/label/reroll"),
                                    rerollCount, Def::maxRerolls));
    const bool canPay =
        rerollCost && Me().CanPay(static_cast<float>(*rerollCost), Def::CurrencyType::Gem);
    txtCost->SetColor(GetPriceColor(canPay));
    rerollButton->SetInteractable(rerollCount > 0 && canPay);
    revealButton->SetInteractable(!showDetail);
}

bool RerollEggUILayer::IsBusy() const {
    return !currentRuvo || !setActive || inputLockSeconds > 0 || isPlayingAd || isRerolling ||
           Service<ServerLink>().pendingRequests.Contains(C2SCoupleAttributeConfirmRequest::TYPE);
}

void RerollEggUILayer::OnClickReroll() {
    if (IsBusy() || rerollCount < 1) return;
    ShowConfirmation(*this, "popup/reroll/confirm/title",
                     LanguageMgr::getText("popup/reroll/confirm/text"), [this] {
                         if (IsBusy()) return;
                         isRerolling = Service<ServerLink>().send(
                             C2SCoupleRegenerateAttributeRequest::Build(currentRuvo->UID()), *this,
                             [this] { isRerolling = false; });
                     });
}

void RerollEggUILayer::OnClickShowDetail() {
    if (IsBusy()) return;
    if (!Service<PopupTutorialMgr>().IsFinish(rerollTutorial)) {
        showDetail = true;
        return RefreshView();
    }
    isPlayingAd = true;
    GlobalAdsManager::Instance().ShowAds();
}

void RerollEggUILayer::OnAdsEnd(AdsResult result) {
    // If one ad network fails, the other may still show a video.
    isPlayingAd = false;
    if (result != AdsResult::Finish || !currentRuvo || showDetail) return;
    showDetail = true;
    SaveProgress();
    Service<ServerLink>().send(C2SCoupleViewAttribueRequest::Build(currentRuvo->UID()));
    RefreshView();
}

void RerollEggUILayer::OnClickSkill(std::size_t idx) {
    if (!currentRuvo) return;
    const auto& skills = currentRuvo->SkillList();
    if (idx >= skills.size()) return;
    const host::RectTransform& cell = *host::RectTransform::Of(&eggPanel->Skills()[idx]->GetNode());
    Def::PushSkillDetailHud(cell.GetCamera(), cell.GetNode().transform.WorldPosition(),
                            SkillDetailHUD::SkillDetailType::RuvoSkill, skills[idx]);
}

void RerollEggUILayer::OnRuvoChanged(const RuvoList& list) {
    const bool isAboutEgg = currentRuvo && std::ranges::any_of(list, [&](const auto& changed) {
                                return changed->UID() == currentRuvo->UID();
                            });
    if (!isAboutEgg) return;
    if (std::exchange(isRerolling, false)) {
        --rerollCount;
        SaveProgress();
        PlayRerollAnimation();
    }
    RefreshView();
}

void RerollEggUILayer::PlayRerollAnimation() {
    host::Node& egg = eggPanel->EggImage().GetNode();
    host::StopTweens(egg);
    egg.transform.SetScale(Vector3(0.7f));
    host::Play(host::ScaleTo(egg, Vector3(1), 0.5f).Ease(host::Ease::OutBack));
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::Use_Item);
}

void RerollEggUILayer::OnClickConfirm() {
    if (IsBusy()) return;
    Service<ServerLink>().send(C2SCoupleAttributeConfirmRequest::Build(currentRuvo->UID()), *this,
                               [this] { OnConfirmFailed(); });
}

void RerollEggUILayer::OnAttributeConfirm() {
    // The server may send this twice.
    const bool isFirstResponse = Me().LastCoupleRecord().has_value();
    Me().SetLastCoupleRecord({});
    if (!isFirstResponse || !currentRuvo || !GetNode().IsActiveInHierarchy()) return;
    ItemInstance egg;
    egg.id = Service<StaticDataContainer>()
                 .GetItemData(Def::ItemCategory::Egg, currentRuvo->FindEggRate())
                 .id;
    egg.quantity = 1;
    egg.extra = currentRuvo;
    egg.category = Def::ItemCategory::Egg;
    auto* const hud = Def::PushGotItemHUD(
        {egg},
        {{GotItemHUD::kLeftBtn, LanguageMgr::getText("popup/GetEgg/hatchnow")},
         {GotItemHUD::kRightBtn, LanguageMgr::getText("popup/GetEgg/keepcouple")}},
        "popup/reroll/created/title");
    const auto openScreen = [this](std::string_view screen) { Holder()->PushWhenIdle(screen); };
    if (!hud) return openScreen(Def::GameCoupleLayer);
    Listen(hud->OnAlertButtonDidClickEvent, [openScreen](HUD&, int32_t button) {
        openScreen(button == HUD::kBtnTrue ? Def::GameHatchLayer : Def::GameCoupleLayer);
    });
}

void RerollEggUILayer::OnConfirmFailed() {
    // The server has accepted the egg, or will offer it again at the next login.
    Me().SetLastCoupleRecord({});
    Holder()->PushWhenIdle(Def::GameCoupleLayer);
}

}  // namespace ruvo
