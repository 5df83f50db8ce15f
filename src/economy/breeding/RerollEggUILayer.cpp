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
#include "ui/model/PopupLink.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

constexpr auto eggLesson = PopupTutorialMgr::PopupTutorialType::RerollTutorail;
constexpr float shortestLook = 0.5f, longestLook = 1;

}  // namespace

void RerollEggUILayer::PushRerollEggUILayer(bool isDetail, int32_t trend,
                                            const Def::InheritedAttributes& parentAttr,
                                            const std::string& ruvoUID, int32_t rerollCount,
                                            const std::vector<int32_t>& skillLock,
                                            const std::vector<Def::RuvoAttributeType>& attrLock,
                                            UIHolder& holder, bool setActive) {
    holder.PushWhenIdle(Def::GameRerollEggLayer, {{kParentAttr, parentAttr},
                                                  {kShowDetail, isDetail},
                                                  {kCurrentRuvo, ruvoUID},
                                                  {kRerollCount, rerollCount},
                                                  {kSkillLock, skillLock},
                                                  {kAttrLock, attrLock},
                                                  {kTrend, trend},
                                                  {kSetActive, setActive}});
}

void RerollEggUILayer::ForgetMissingEgg() {
    Player& me = Me();
    const auto& egg = me.LastCoupleRecord();
    if (!egg || me.Ruvos().hasRuvo(egg->uid)) return;
    Log::Warning("The unfinished egg is missing.");
    me.SetLastCoupleRecord({});
}

void RerollEggUILayer::PushLastEgg(UIHolder& holder, bool setActive) {
    ForgetMissingEgg();
    const auto& egg = Me().LastCoupleRecord();
    if (!egg) return;
    PushRerollEggUILayer(egg->showDetail, egg->trend, egg->inherited, egg->uid, egg->rerollCount,
                         egg->keepSkills, egg->keepUVs, holder, setActive);
}

bool RerollEggUILayer::OfferUnfinishedEgg(UIHolder& holder) {
    if (!Me().LastCoupleRecord()) return false;
    Tell("popup/reroll/resume/title", LanguageMgr::getText("popup/reroll/resume/text"),
         [screens = host::Ref(&holder)] {
             if (screens) PushLastEgg(*screens, true);
         });
    return true;
}

void RerollEggUILayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnReroll->Clicked, [this] { OnClickReroll(); });
    Listen(btnShowDetail->Clicked, [this] { OnClickShowDetail(); });
    Listen(btnConfirm->Clicked, [this] { OnClickConfirm(); });
    for (std::size_t i = 0; i < eggPanel->Skills().size(); ++i) {
        Listen(eggPanel->Skills()[i]->Button().Clicked, [this, i] { OnClickSkill(i); });
    }
    auto& bus = NotificationHelper::Instance();
    Keep(bus.On(NotificationDef::kEventOnCoupleAttributeConfirm, [this] { OnAttributeConfirm(); }));
    Keep(bus.On(NotificationDef::kEventOnCoupleCutSceneEnd, [this] {
        setActive = true;
        if (GetNode().IsActiveInHierarchy()) Teach();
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
    parentAttr = data.Get(kParentAttr).value_or(Def::InheritedAttributes());
    showDetail =
        data.Get(kShowDetail).value_or(false) && Service<PopupTutorialMgr>().IsFinish(eggLesson);
    rerollCount = data.Get(kRerollCount).value_or(Def::rerolls);
    trend = data.Get(kTrend).value_or(0);
    skillLock = data.Get(kSkillLock).value_or(std::vector<int32_t>());
    attrLock = data.Get(kAttrLock).value_or(std::vector<Def::RuvoAttributeType>());
    const bool hasFilm = !data.Get(kSetActive).value_or(true);
    // It may be over before this screen is there.
    setActive = !hasFilm || !SceneManager::Instance().HasCutScene();
    unseen = hasFilm ? shortestLook : 0;
    patience = longestLook;
}

void RerollEggUILayer::Show() {
    UIBaseView::Show();
    isPlayAds = rerolling = false;
    rerollCost = CoupleCostCalculator::GetRerollCostGem(
        trend != 0, static_cast<int32_t>(skillLock.size()), static_cast<int32_t>(attrLock.size()));
    RefreshView();
    Teach();
}

void RerollEggUILayer::OnFrame() {
    if (!setActive || unseen <= 0) return;
    // Whoever tapped through the film goes on for a moment. Who doesn't stop then means the egg.
    const bool isTappingOn = std::ranges::count(Service<host::Input>().Touches(),
                                                host::Touch::Phase::Began, &host::Touch::phase) > 0;
    const float seconds = Service<host::Clock>().DeltaTime();
    patience -= seconds;
    unseen = std::min(isTappingOn ? shortestLook : unseen - seconds, patience);
}

void RerollEggUILayer::Teach() {
    if (setActive && currentRuvo) Service<PopupTutorialMgr>().Teach(eggLesson);
}

void RerollEggUILayer::RefreshView() {
    if (!currentRuvo) return;
    RefreshEgg();
    RefreshSkill();
    RefreshCost();
}

CoupleMode RerollEggUILayer::ModeOf(Def::RuvoAttributeType type) const {
    if (type == parentAttr.left) return CoupleMode::Left;
    if (type == parentAttr.right) return CoupleMode::Right;
    return std::ranges::count(attrLock, type) > 0 ? CoupleMode::Locked : CoupleMode::Unknown;
}

void RerollEggUILayer::RefreshEgg() {
    const RuvoData& species = currentRuvo->RuvoData();
    eggPanel->Picture().SetSprite(Def::GetEggIcon(currentRuvo->FindEggRate()));
    for (std::size_t i = 0; i < eggPanel->Attributes().size(); ++i) {
        const Def::RuvoAttributeType type = AttributeOrder::List[i];
        const int32_t shift = currentRuvo->GetUVvalue(type);
        const CoupleMode mode = ModeOf(type);
        if (showDetail) {
            eggPanel->Attributes()[i]->ShowValue(mode, species.GetMaxAttr(type, shift));
        } else if (mode == CoupleMode::Unknown) {
            eggPanel->Attributes()[i]->ShowUnknown();
        } else {
            eggPanel->Attributes()[i]->ShowCrown(mode, shift, species.GetRankAttr(type));
        }
    }
    chart->SetActive(showDetail);
    ShowAttributeChart(*standValue, *outstandValue, species, [&](Def::RuvoAttributeType type) {
        return species.GetMaxAttr(type, currentRuvo->GetUVvalue(type));
    });
}

bool RerollEggUILayer::IsKeptSkill(int32_t skill) const {
    return std::ranges::count(skillLock, skill) > 0;
}

void RerollEggUILayer::KeepChoice() const {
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
        if (i < skills.size() && (showDetail || IsKeptSkill(skills[i]))) {
            eggPanel->Skills()[i]->ShowSkill(
                IsKeptSkill(skills[i]) ? CoupleMode::Locked : CoupleMode::Unknown, skills[i]);
        } else if (showDetail) {
            eggPanel->Skills()[i]->ShowEmpty();
        } else {
            eggPanel->Skills()[i]->ShowUnknown();
        }
    }
}

void RerollEggUILayer::RefreshCost() {
    txtCost->SetText(rerollCost ? std::to_string(*rerollCost) : "-");
    txtRerollCount->SetText(Format("{0} {1}/{2}", LanguageMgr::getText("reroll/label/reroll"),
                                   rerollCount, Def::rerolls));
    const bool canPay =
        rerollCost && Me().CanPay(static_cast<float>(*rerollCost), Def::CurrencyType::Gem);
    txtCost->SetColor(PriceColor(canPay));
    btnReroll->SetInteractable(rerollCount > 0 && canPay);
    btnShowDetail->SetInteractable(!showDetail);
}

bool RerollEggUILayer::IsBusy() const {
    return !currentRuvo || !setActive || unseen > 0 || isPlayAds || rerolling ||
           Service<ServerLink>().underWay.Contains(C2SCoupleAttributeConfirmRequest::TYPE);
}

void RerollEggUILayer::OnClickReroll() {
    if (IsBusy() || rerollCount < 1) return;
    Ask(*this, "popup/reroll/confirm/title", LanguageMgr::getText("popup/reroll/confirm/text"),
        [this] {
            if (IsBusy()) return;
            rerolling = Service<ServerLink>().send(
                C2SCoupleRegenerateAttributeRequest::Build(currentRuvo->UID()), *this,
                [this] { rerolling = false; });
        });
}

void RerollEggUILayer::OnClickShowDetail() {
    if (IsBusy()) return;
    if (!Service<PopupTutorialMgr>().IsFinish(eggLesson)) {
        showDetail = true;
        return RefreshView();
    }
    isPlayAds = true;
    GlobalAdsManager::Instance().ShowAds();
}

void RerollEggUILayer::OnAdsEnd(AdsResult result) {
    // After a failure the other network may still have a video.
    isPlayAds = false;
    if (result != AdsResult::Finish || !currentRuvo || showDetail) return;
    showDetail = true;
    KeepChoice();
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
    if (std::exchange(rerolling, false)) {
        --rerollCount;
        KeepChoice();
        ShowChange();
    }
    RefreshView();
}

void RerollEggUILayer::ShowChange() {
    host::Node& egg = eggPanel->Picture().GetNode();
    host::StopTweens(egg);
    egg.transform.SetScale(Vector3(0.7f));
    host::Play(host::ScaleTo(egg, Vector3(1), 0.5f).Ease(host::Ease::OutBack));
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::Use_Item);
}

void RerollEggUILayer::OnClickConfirm() {
    if (IsBusy()) return;
    Service<ServerLink>().send(C2SCoupleAttributeConfirmRequest::Build(currentRuvo->UID()), *this,
                               [this] { OnConfirmRefused(); });
}

void RerollEggUILayer::OnAttributeConfirm() {
    // It may be told twice.
    const bool isNews = Me().LastCoupleRecord().has_value();
    Me().SetLastCoupleRecord({});
    if (!isNews || !currentRuvo || !GetNode().IsActiveInHierarchy()) return;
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
    const auto leave = [this](std::string_view screen) { Holder()->PushWhenIdle(screen); };
    if (!hud) return leave(Def::GameCoupleLayer);
    Listen(hud->OnAlertButtonDidClickEvent, [leave](HUD&, int32_t button) {
        leave(button == HUD::kBtnTrue ? Def::GameHatchLayer : Def::GameCoupleLayer);
    });
}

void RerollEggUILayer::OnConfirmRefused() {
    // The server takes the egg for accepted, or offers it again at the next start.
    Me().SetLastCoupleRecord({});
    Holder()->PushWhenIdle(Def::GameCoupleLayer);
}

}  // namespace ruvo
