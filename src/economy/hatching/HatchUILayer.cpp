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

std::string GetNestKey(std::size_t nest) {
    return Format("HatchingEggPos{0}", nest);
}

RuvoList GetEggsWithStatus(RuvoStatus status) {
    return Me().Ruvos().GetAllRuvo([=](const Ruvo& ruvo) { return ruvo.Status() == status; });
}

TimeSpan GetTimeUntilHatching(const Ruvo& egg) {
    const auto& tutorial = Service<TutorialMgr>();
    if (tutorial.IsBeforeFirstHatching()) {
        return tutorial.GetCurrentStep() > TutorialMgr::SkipHatchTime
                   ? TimeSpan()
                   : TutorialMgr::GetHatchEggTime;
    }
    return DateTimeHelper::FromUnixTime(egg.HatchTimeStamp()) - Service<ServerTime>().Now();
}

std::optional<int32_t> GetBoostPrice(const Ruvo& egg) {
    return Def::FindBoostCost(GetTimeUntilHatching(egg).ticks / TimeSpan::ticksPerSecond);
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
    videoBoostEggUid.clear();
    LoadHatchingEgg();
    RefreshView();
    UpdateData();
}

void HatchUILayer::Hide() {
    UIBaseView::Hide();
    EngineAnalyticsManager::Instance().PushRecordingEvent<PetHatchAnalytics>();
}

void HatchUILayer::LoadHatchingEgg() {
    const auto& preferences = Service<host::Preferences>();
    for (std::size_t i = 0; i < Def::nestCount; ++i)
        hatchingEgg[i] = preferences.GetString(GetNestKey(i));

    const RuvoList eggs = GetEggsWithStatus(RuvoStatus::kLocateHatch);
    const auto occupiedNests =
        std::ranges::count_if(hatchingEgg, [](const auto& uid) { return !uid.empty(); });
    const bool isInSync =
        occupiedNests == std::ssize(eggs) && std::ranges::all_of(eggs, [&](auto& egg) {
            return std::ranges::count(hatchingEgg, egg->UID()) == 1;
        });
    if (isInSync) return;
    for (std::size_t i = 0; i < Def::nestCount; ++i) {
        hatchingEgg[i] = i < eggs.size() ? eggs[i]->UID() : "";
    }
    SaveHatchingEgg();
}

void HatchUILayer::SaveHatchingEgg() const {
    auto& preferences = Service<host::Preferences>();
    for (std::size_t i = 0; i < Def::nestCount; ++i)
        preferences.SetString(GetNestKey(i), hatchingEgg[i]);
    preferences.Save();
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
    } else if (GetTimeUntilHatching(*egg).ticks > 0) {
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
    if (const auto gems = GetBoostPrice(egg)) data.Set(HatchBoostHUD::kBoostGem, *gems);
    auto* const hud = OpenPopup<HatchBoostHUD>(data);
    if (!hud) return;
    hud->boostCallback = [this, uid = egg.UID()](Def::HatchBoostType type) {
        BoostHUDCallback(uid, type);
    };
}

void HatchUILayer::BoostHUDCallback(const std::string& eggUid, Def::HatchBoostType type) {
    const auto egg = Me().Ruvos().getRuvo(eggUid);
    // The egg may have become ready in the meantime.
    if (!egg || GetTimeUntilHatching(*egg).ticks <= 0) return;
    if (type == Def::HatchBoostType::Video) {
        videoBoostEggUid = eggUid;
        return GlobalAdsManager::Instance().ShowAds();
    }
    const auto sendBoost = [&](Def::HatchBoostType boostType) {
        return SendRequest({ActionType::Boost, eggUid, boostType},
                           C2SHatchBoost::Build(eggUid, boostType));
    };
    if (!Service<TutorialMgr>().IsFinish()) {
        sendBoost(Def::HatchBoostType::Tutorial);
        return;
    }
    const auto gems = GetBoostPrice(*egg);
    if (!gems) return;
    if (!Me().CanPay(static_cast<float>(*gems), Def::CurrencyType::Gem)) {
        return Def::PushNotEnoughGem(*gems - Me().Gems());
    }
    if (sendBoost(Def::HatchBoostType::Gem)) {
        EngineAnalyticsManager::Instance().GetRecordingEvent<PetHatchAnalytics>().AddBoostData(
            Def::HatchBoostType::Gem, *gems, eggUid);
    }
}

void HatchUILayer::OnAdsEnd(AdsResult result) {
    // If one ad network fails, the other may still show a video.
    if (result == AdsResult::Failed) return;
    const auto egg = Me().Ruvos().getRuvo(std::exchange(videoBoostEggUid, ""));
    if (!egg || result != AdsResult::Finish || GetTimeUntilHatching(*egg).ticks <= 0) return;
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
    const bool isExpectedChange = ruvo && std::ranges::any_of(list, [&](const auto& changed) {
                                      return changed->UID() == ruvo->UID();
                                  });
    if (!isExpectedChange) return;
    if (currentAction.type == ActionType::GetRuvo && ruvo->Status() == RuvoStatus::kLocateHatch) {
        // If the request has completed but the egg is still in its nest, the egg isn't ready yet by
        // the server's clock.
        if (!Service<ServerLink>().pendingRequests.Contains(C2SRuvoStatusUpdate::TYPE))
            OnRequestFailed();
        return;
    }

    const Action completedAction = std::exchange(currentAction, {});
    if (completedAction.type == ActionType::GetRuvo) {
        std::ranges::replace(hatchingEgg, completedAction.eggUid, "");
        PlayHatchingCutscene(ruvo, completedAction.eggGrade);
    }
    SaveHatchingEgg();
    RefreshView();
    if (completedAction.type != ActionType::GetRuvo) {
        auto& tutorial = Service<TutorialMgr>();
        tutorial.ResumeTutorial(tutorial.GetCurrentStep());
    }
    if (completedAction.type == ActionType::Boost &&
        completedAction.boostType == Def::HatchBoostType::Video) {
        const float seconds = Service<StaticDataContainer>().GetGMSetting("HatchVideoSkipTime");
        ShowMessage("common/success",
                    Format(LanguageMgr::getText("hatch/boostVideo/done"), seconds / 60));
    }
}

void HatchUILayer::OnRequestFailed() {
    const Action failedAction = std::exchange(currentAction, {});
    if (failedAction.type == ActionType::HatchEgg)
        std::ranges::replace(hatchingEgg, failedAction.eggUid, "");
    RefreshView();
    Service<TutorialMgr>().RetryStep();
}

void HatchUILayer::PlayHatchingCutscene(const std::shared_ptr<Ruvo>& ruvo, int32_t eggGrade) const {
    const Dictionary data{{NewCreature::kRuvo, ruvo},
                          {NewCreature::kEggGrade, eggGrade},
                          {NewCreature::kIsNew, Me().Ruvos().IsNew(ruvo->SpeciesId())}};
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
