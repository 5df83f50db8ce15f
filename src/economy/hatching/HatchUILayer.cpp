#include "economy/hatching/HatchUILayer.h"

#include <algorithm>

#include "app/model/AnalyticsRecords.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "core/DateTimeHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Items.h"
#include "economy/hatching/GameHatchScene.h"
#include "economy/hatching/HatchBoostHUD.h"
#include "host/device/Preferences.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

std::string NestKey(std::size_t nest) {
    return Format("HatchingEggPos{0}", nest);
}

RuvoList GetEggsWithStatus(RuvoStatus place) {
    return Me().Ruvos().GetAllRuvo([=](const Ruvo& ruvo) { return ruvo.Status() == place; });
}

TimeSpan TimeUntilHatching(const Ruvo& egg) {
    const auto& tutorial = Service<TutorialMgr>();
    if (tutorial.IsBeforeFirstHatching()) {
        return tutorial.GetCurrentStep() > TutorialMgr::SkipHatchTime
                   ? TimeSpan()
                   : TutorialMgr::GetHatchEggTime;
    }
    return DateTimeHelper::FromUnixTime(egg.HatchTimeStamp()) - Service<ServerTime>().Now();
}

std::optional<int32_t> BoostPrice(const Ruvo& egg) {
    return Def::FindBoostCost(TimeUntilHatching(egg).ticks / TimeSpan::ticksPerSecond);
}

}  // namespace

void HatchUILayer::OnCreated() {
    UIBaseView::OnCreated();
    for (std::size_t i = 0; i < Def::nestCount; ++i) {
        host::Node* const place = GetNode().Find(Format("Container/Locator{0}", i));
        eggSlotList[i] = host::CreateFromTemplate(HatchEggSlot::path, place).Get<HatchEggSlot>();
        eggSlotList[i]->Init(static_cast<int32_t>(i), [this](int32_t idx) { OnClickEgg(idx); });
    }
}

void HatchUILayer::OnEnabled() {
    KeepWhileEnabled(NotificationHelper::Instance().On(
        NotificationDef::kEventOnAdsEnd, [this](AdsResult result) { OnAdsEnd(result); }));
    ListenWhileEnabled(Me().Ruvos().OnRuvoChanged,
                       [this](const RuvoList& list) { OnRuvoListChanged(list); });
}

void HatchUILayer::Show() {
    UIBaseView::Show();
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetHatchAnalytics>();
    currentAction = {};
    videoEggUid.clear();
    LoadHatchingEgg();
    RefreshView();
    UpdateData();
}

void HatchUILayer::Hide() {
    UIBaseView::Hide();
    EngineAnalyticsManager::Instance().PushRecordingEvent<PetHatchAnalytics>();
}

void HatchUILayer::LoadHatchingEgg() {
    const auto& stored = Service<host::Preferences>();
    for (std::size_t i = 0; i < Def::nestCount; ++i) hatchingEgg[i] = stored.GetString(NestKey(i));

    const RuvoList eggs = GetEggsWithStatus(RuvoStatus::kLocateHatch);
    const auto places =
        std::ranges::count_if(hatchingEgg, [](const auto& uid) { return !uid.empty(); });
    const bool isInSync = places == std::ssize(eggs) && std::ranges::all_of(eggs, [&](auto& egg) {
                              return std::ranges::count(hatchingEgg, egg->UID()) == 1;
                          });
    if (isInSync) return;
    for (std::size_t i = 0; i < Def::nestCount; ++i) {
        hatchingEgg[i] = i < eggs.size() ? eggs[i]->UID() : "";
    }
    SaveHatchingEgg();
}

void HatchUILayer::SaveHatchingEgg() const {
    auto& stored = Service<host::Preferences>();
    for (std::size_t i = 0; i < Def::nestCount; ++i) stored.SetString(NestKey(i), hatchingEgg[i]);
    stored.Save();
}

void HatchUILayer::RefreshView() {
    for (std::size_t i = 0; i < Def::nestCount; ++i) {
        eggSlotList[i]->SetData(Me().Ruvos().getRuvo(hatchingEgg[i]).get(),
                                Def::HatchNestType::Self);
    }
}

void HatchUILayer::UpdateData() const {
    auto& tutorial = Service<TutorialMgr>();
    if (tutorial.GetCurrentStep() <= TutorialMgr::DragEgg && !hatchingEgg[0].empty()) {
        tutorial.PushSpecificUi(TutorialMgr::IntroHatchTimeSkip);
    }
}

void HatchUILayer::OnClickEgg(int32_t idx) {
    if (currentAction.type != ActionType::none) return;
    const auto egg = Me().Ruvos().getRuvo(hatchingEgg[static_cast<std::size_t>(idx)]);
    if (!egg) {
        currentSelectEggSlotIdx = idx;
        OpenEggPicker();
    } else if (TimeUntilHatching(*egg).ticks > 0) {
        OpenBoostPopup(*egg);
    } else {
        SendRequest({ActionType::GetRuvo, egg->UID(), {}, egg->FindEggRate()},
                    C2SRuvoStatusUpdate::Build(egg->UID()));
    }
}

void HatchUILayer::OpenEggPicker() {
    if (GetEggsWithStatus(RuvoStatus::kLocateEgg).empty()) {
        return ShowMessage("popup/hatch/noEgg/title", LanguageMgr::getText("popup/hatch/noEgg"));
    }
    using enum RuvoSelectHUD::DisplayMode;
    auto* const picker = Def::PushRuvoSelectHUD({}, "", Egg, {Egg});
    if (picker) picker->OnRuvoSelectChangedCallback = this;
}

void HatchUILayer::OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& egg) {
    const auto nest = static_cast<std::size_t>(currentSelectEggSlotIdx);
    if (!egg || !hatchingEgg[nest].empty() || currentAction.type != ActionType::none) return;
    const bool isSent = SendRequest({ActionType::HatchEgg, egg->UID()},
                                    C2SHatchEgg::Build(egg->UID(), Def::HatchNestType::Self));
    if (!isSent) return;
    hatchingEgg[nest] = egg->UID();
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetHatchAnalytics>().AddHatchEgg(*egg);
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::EggIcubate);
}

void HatchUILayer::OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    Def::PushCharacterInfoLayer(*Holder(), ruvo, {}, false);
}

void HatchUILayer::OpenBoostPopup(const Ruvo& egg) {
    Dictionary data{
        {HatchBoostHUD::kItemId,
         Service<StaticDataContainer>().GetItemData(Def::ItemCategory::Egg, egg.FindEggRate()).id},
        {HatchBoostHUD::kGemBtnSound, Def::SoundID::InstantComplete}};
    if (const auto gems = BoostPrice(egg)) data.Set(HatchBoostHUD::kBoostGem, *gems);
    auto* const hud = OpenPopup<HatchBoostHUD>(data);
    if (!hud) return;
    hud->boostCallback = [this, uid = egg.UID()](Def::HatchBoostType type) {
        BoostHUDCallback(uid, type);
    };
}

void HatchUILayer::BoostHUDCallback(const std::string& eggUid, Def::HatchBoostType type) {
    const auto egg = Me().Ruvos().getRuvo(eggUid);
    // The egg may have become ready in the meantime.
    if (!egg || TimeUntilHatching(*egg).ticks <= 0) return;
    if (type == Def::HatchBoostType::Video) {
        videoEggUid = eggUid;
        return GlobalAdsManager::Instance().ShowAds();
    }
    const auto boost = [&](Def::HatchBoostType paidWith) {
        return SendRequest({ActionType::Boost, eggUid, paidWith},
                           C2SHatchBoost::Build(eggUid, paidWith));
    };
    if (!Service<TutorialMgr>().IsFinish()) {
        boost(Def::HatchBoostType::Tutorial);
        return;
    }
    const auto gems = BoostPrice(*egg);
    if (!gems) return;
    if (!Me().CanPay(static_cast<float>(*gems), Def::CurrencyType::Gem)) {
        return Def::PushNotEnoughGem(*gems - Me().Gems());
    }
    if (boost(Def::HatchBoostType::Gem)) {
        EngineAnalyticsManager::Instance().GetRecordingEvent<PetHatchAnalytics>().AddBoostData(
            Def::HatchBoostType::Gem, *gems, eggUid);
    }
}

void HatchUILayer::OnAdsEnd(AdsResult result) {
    // If one ad network fails, the other may still show a video.
    if (result == AdsResult::Failed) return;
    const auto egg = Me().Ruvos().getRuvo(std::exchange(videoEggUid, ""));
    if (!egg || result != AdsResult::Finish || TimeUntilHatching(*egg).ticks <= 0) return;
    constexpr auto video = Def::HatchBoostType::Video;
    if (SendRequest({ActionType::Boost, egg->UID(), video},
                    C2SHatchBoost::Build(egg->UID(), video))) {
        EngineAnalyticsManager::Instance().GetRecordingEvent<PetHatchAnalytics>().AddBoostData(
            video, 0, egg->UID());
    }
}

template <class Request>
bool HatchUILayer::SendRequest(Action action, const Request& request) {
    if (!Service<ServerLink>().send(request, *this, [this] { OnRequestFailed(); })) return false;
    auto& tutorial = Service<TutorialMgr>();
    // Pauses the tutorial, since its next step depends on the server's response.
    if (!tutorial.IsFinish() && action.type != ActionType::GetRuvo) tutorial.PauseTutorial();
    currentAction = std::move(action);
    return true;
}

void HatchUILayer::OnRuvoListChanged(const RuvoList& list) {
    if (currentAction.type == ActionType::none) {
        LoadHatchingEgg();
        return RefreshView();
    }
    const auto ruvo = Me().Ruvos().getRuvo(currentAction.eggUid);
    const bool isAnswer = ruvo && std::ranges::any_of(list, [&](const auto& changed) {
                              return changed->UID() == ruvo->UID();
                          });
    if (!isAnswer) return;
    if (currentAction.type == ActionType::GetRuvo && ruvo->Status() == RuvoStatus::kLocateHatch) {
        // If the request has completed but the egg is still in its nest, the egg isn't ready yet by
        // the server's clock.
        if (!Service<ServerLink>().pendingRequests.Contains(C2SRuvoStatusUpdate::TYPE))
            OnRequestFailed();
        return;
    }

    const Action done = std::exchange(currentAction, {});
    if (done.type == ActionType::GetRuvo) {
        std::ranges::replace(hatchingEgg, done.eggUid, "");
        ShowHatching(ruvo, done.eggRarity);
    }
    SaveHatchingEgg();
    RefreshView();
    if (done.type != ActionType::GetRuvo) {
        auto& tutorial = Service<TutorialMgr>();
        tutorial.ResumeTutorial(tutorial.GetCurrentStep());
    }
    if (done.type == ActionType::Boost && done.boost == Def::HatchBoostType::Video) {
        const float seconds = Service<StaticDataContainer>().GetGMSetting("HatchVideoSkipTime");
        ShowMessage("common/success",
                    Format(LanguageMgr::getText("hatch/boostVideo/done"), seconds / 60));
    }
}

void HatchUILayer::OnRequestFailed() {
    const Action refused = std::exchange(currentAction, {});
    if (refused.type == ActionType::HatchEgg) std::ranges::replace(hatchingEgg, refused.eggUid, "");
    RefreshView();
    Service<TutorialMgr>().RepeatStep();
}

void HatchUILayer::ShowHatching(const std::shared_ptr<Ruvo>& ruvo, int32_t eggRarity) const {
    const Dictionary data{{NewCreature::kRuvo, ruvo},
                          {NewCreature::kEggRarity, eggRarity},
                          {NewCreature::kIsNew, Me().Ruvos().IsNew(ruvo->PID())}};
    SceneManager::Instance().pushCutScene(Def::GameEggHatchScene, data, [data](bool isOpen) {
        // If the hatching cutscene couldn't be opened, introduces the creature immediately.
        if (isOpen) return;
        SceneManager::Instance().pushCutScene(
            Def::GameGetNewCharacterCutScene, data, [](bool isShown) {
                if (!isShown) Service<TutorialMgr>().ResumeTutorial(TutorialMgr::FinishGetEgg);
            });
    });
}

}  // namespace ruvo
