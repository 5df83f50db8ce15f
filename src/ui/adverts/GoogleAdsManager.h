#pragma once

#include "core/SingletonBehaviour.h"
#include "ui/adverts/AdvertHUD.h"

namespace ruvo {

/// Interface for receiving ad network callbacks.
class IGoogleAdsEnd {
public:
    virtual ~IGoogleAdsEnd() = default;
    virtual void OnAdsLoaded() = 0;
    virtual void OnAdsFinish() = 0;
    virtual void OnAdsFail(const std::string& message) = 0;
    virtual void OnAdsCancel() = 0;
};

/// A client for the mobile ad network. It alternates between rewarded videos and interstitials.
class GoogleAdsManager : public SingletonBehaviour<GoogleAdsManager> {
public:
    void OnInstanceCreated() override { GetNode().PersistAcrossScenes(); }
    /// Starts loading the first ad. Subsequent calls have no effect.
    void Initialize();

    /// Returns true if the next ad has finished loading.
    bool IsVideoLoaded() const { return rewardMode ? hasRewardedVideo : hasInterstitial; }
    /// Shows the next ad if it has loaded. Each call switches between rewarded videos and
    /// interstitials, even if no ad is shown.
    void ShowAds();
    void LoadAdsVideo();
    void ChangeAdsMode() { rewardMode = !rewardMode; }

    // Callbacks from the ad network, which may run on any thread. The listener is notified on the
    // main thread.

    void HandleRewardBasedVideoLoaded();
    void HandleRewardBasedVideoFailedToLoad(const std::string& message);
    void HandleRewardBasedVideoRewarded();
    void HandleRewardBasedVideoClosed();
    void HandleOnInterstitialLoaded();
    void HandleOnInterstitialFailedToLoad(const std::string& message);
    void HandleOnInterstitialClosed();

    host::Ref<IGoogleAdsEnd> OnAdsEnd;

private:
    host::Coroutine Load(bool isRewardedVideo);
    /// Logs a callback from the ad network, then runs `effect` on the main thread if `OnAdsEnd` is
    /// set.
    void HandleCallback(std::string_view logMessage, std::function<void(GoogleAdsManager&)> effect);

    bool isInitialized = false;
    bool rewardMode = true;
    bool hasRewardedVideo = false, hasInterstitial = false;
    /// Whether the player has earned the reward for the current video.
    bool rewardedVideoEnd = false;
};

}  // namespace ruvo
