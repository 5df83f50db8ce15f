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

/// The adverts of the mobile network, which takes turns between videos with a reward and full
/// pages.
class GoogleAdsManager : public SingletonBehaviour<GoogleAdsManager> {
public:
    void OnInstanceCreated() override { GetNode().SurviveSceneChanges(); }
    /// Loads the first video; later calls do nothing.
    void Initialize();

    /// Whether there is an advert of the kind whose turn it is.
    bool IsVideoLoaded() const { return rewardMode ? hasRewardedVideo : hasInterstitial; }
    /// Shows it, if there is one. Then it is the other kind's turn.
    void ShowAds();
    void LoadAdsVideo();
    void ChangeAdsMode() { rewardMode = !rewardMode; }

    // What the network reports, on any thread. The listener hears of it on the main thread.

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
    /// Notes a line in the log, and does the rest on the main thread.
    void Receive(std::string_view line, std::function<void(GoogleAdsManager&)> effect);

    bool isInitialized = false;
    bool rewardMode = true;
    bool hasRewardedVideo = false, hasInterstitial = false;
    /// The video has been watched long enough.
    bool rewardedVideoEnd = false;
};

}  // namespace ruvo
