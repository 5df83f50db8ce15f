#pragma once

#include "core/SingletonBehaviour.h"
#include "ui/adverts/AdvertHUD.h"

namespace ruvo {

class IGoogleAdsEnd {
public:
    virtual ~IGoogleAdsEnd() = default;
    virtual void OnAdsLoaded() = 0;
    virtual void OnAdsFinish() = 0;
    virtual void OnAdsFail(const std::string& msg) = 0;
    virtual void OnAdsCancel() = 0;
};

/// A client for the mobile ad network. Alternates between rewarded videos and interstitials.
class GoogleAdsManager : public SingletonBehaviour<GoogleAdsManager> {
public:
    void OnInstanceCreated() override { GetNode().PersistAcrossScenes(); }
    /// Loads the first video. Later calls do nothing.
    void Initialize();

    /// Whether the next advert has been loaded.
    bool IsVideoLoaded() const { return rewardMode ? hasRewardedVideo : hasInterstitial; }
    /// Shows the next advert if it has been loaded, then switches between rewarded videos and
    /// interstitials.
    void ShowAds();
    void LoadAdsVideo();
    void ChangeAdsMode() { rewardMode = !rewardMode; }

    // Callbacks from the ad network. They may be called on any thread; the listener is notified on
    // the main thread.

    void HandleRewardBasedVideoLoaded();
    void HandleRewardBasedVideoFailedToLoad(const std::string& message);
    void HandleRewardBasedVideoRewarded();
    void HandleRewardBasedVideoClosed();
    void HandleOnInterstitialLoaded();
    void HandleOnInterstitialFailedToLoad(const std::string& message);
    void HandleOnInterstitialClosed();

    host::Ref<IGoogleAdsEnd> OnAdsEnd;

private:
    host::Routine Load(bool isRewardedVideo);
    /// Logs a callback from the ad network, then runs `effect` on the main thread if `OnAdsEnd` is
    /// set.
    void HandleCallback(std::string_view line, std::function<void(GoogleAdsManager&)> effect);

    bool isInitialized = false;
    bool rewardMode = true;
    bool hasRewardedVideo = false, hasInterstitial = false;
    /// True if the player has earned the video's reward.
    bool rewardedVideoEnd = false;
};

}  // namespace ruvo
