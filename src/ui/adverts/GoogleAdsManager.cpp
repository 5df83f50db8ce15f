#include "ui/adverts/GoogleAdsManager.h"

#include "core/ThreadHelper.h"
#include "host/time/CoroutineScheduler.h"

namespace ruvo {

void GoogleAdsManager::Initialize() {
    if (std::exchange(isInitialized, true)) return;
    ThreadHelper::InitThreadHandler();
    LoadAdsVideo();
}

void GoogleAdsManager::ShowAds() {
    const bool isRewardedVideo = rewardMode;
    ChangeAdsMode();
    if (!std::exchange(isRewardedVideo ? hasRewardedVideo : hasInterstitial, false)) return;
    rewardedVideoEnd = false;
    AdvertHUD::Play([self = host::Ref(this), isRewardedVideo](ShowResult result) {
        if (!self) return;
        if (!isRewardedVideo) return self->HandleOnInterstitialClosed();
        if (result == ShowResult::Finished) self->HandleRewardBasedVideoRewarded();
        self->HandleRewardBasedVideoClosed();
    });
}

void GoogleAdsManager::LoadAdsVideo() {
    Start(Load(rewardMode));
}

host::Coroutine GoogleAdsManager::Load(bool isRewardedVideo) {
    co_await host::NextFrame();
    if (AdvertHUD::AreAdsEnabled()) {
        isRewardedVideo ? HandleRewardBasedVideoLoaded() : HandleOnInterstitialLoaded();
    } else {
        const std::string errorMessage = "no adverts available";
        isRewardedVideo ? HandleRewardBasedVideoFailedToLoad(errorMessage)
                        : HandleOnInterstitialFailedToLoad(errorMessage);
    }
}

void GoogleAdsManager::HandleCallback(std::string_view logMessage,
                                      std::function<void(GoogleAdsManager&)> effect) {
    Log::Info(std::string(logMessage));
    ThreadHelper::RunInMainThread([self = host::Ref(this), effect = std::move(effect)] {
        if (self && self->OnAdsEnd) effect(*self);
    });
}

void GoogleAdsManager::HandleRewardBasedVideoLoaded() {
    HandleCallback("HandleRewardBasedVideoLoaded event received", [](GoogleAdsManager& ads) {
        ads.hasRewardedVideo = true;
        ads.OnAdsEnd->OnAdsLoaded();
    });
}

void GoogleAdsManager::HandleRewardBasedVideoFailedToLoad(const std::string& message) {
    HandleCallback("HandleRewardBasedVideoFailedToLoad event received with message: " + message,
                   [message](GoogleAdsManager& ads) { ads.OnAdsEnd->OnAdsFail(message); });
}

void GoogleAdsManager::HandleRewardBasedVideoRewarded() {
    HandleCallback("HandleRewardBasedVideoRewarded event received", [](GoogleAdsManager& ads) {
        ads.rewardedVideoEnd = true;
        ads.OnAdsEnd->OnAdsFinish();
    });
}

void GoogleAdsManager::HandleRewardBasedVideoClosed() {
    HandleCallback("HandleRewardBasedVideoClosed event received", [](GoogleAdsManager& ads) {
        if (!ads.rewardedVideoEnd) ads.OnAdsEnd->OnAdsCancel();
    });
}

void GoogleAdsManager::HandleOnInterstitialLoaded() {
    HandleCallback("HandleAdLoaded event received", [](GoogleAdsManager& ads) {
        ads.hasInterstitial = true;
        ads.OnAdsEnd->OnAdsLoaded();
    });
}

void GoogleAdsManager::HandleOnInterstitialFailedToLoad(const std::string& message) {
    HandleCallback("HandleFailedToReceiveAd event received with message: " + message,
                   [message](GoogleAdsManager& ads) { ads.OnAdsEnd->OnAdsFail(message); });
}

void GoogleAdsManager::HandleOnInterstitialClosed() {
    HandleCallback("HandleAdClosed event received",
                   [](GoogleAdsManager& ads) { ads.OnAdsEnd->OnAdsFinish(); });
}

}  // namespace ruvo
