#pragma once

#include "ui/adverts/GoogleAdsManager.h"

namespace ruvo {

/// The outcome of an ad shown by `GlobalAdsManager`.
enum class AdsResult : int32_t { none = -1, Finish = 0, Failed = 1, Skipped = 2, Cancel = 3 };

/// Shows rewarded ads:
///
///     GlobalAdsManager::Instance().ShowAds();
///
/// The result is posted as `NotificationDef::kEventOnAdsEnd`. Only `Finish` earns the reward. After
/// `Failed`, another ad may be shown. Its result is posted separately.
class GlobalAdsManager : public SingletonBehaviour<GlobalAdsManager>, public IGoogleAdsEnd {
public:
    enum class AdsType : int32_t { BuiltIn = 0, Google = 1, Total = 2 };
    using AdsResult = ruvo::AdsResult;

    void OnInstanceCreated() override { GetNode().PersistAcrossScenes(); }
    void Initialize();

    /// Shows an ad, alternating between built-in ads and ads from the ad network. Players who have
    /// paid to remove ads receive the reward immediately.
    void ShowAds();
    void ShowAds(AdsType type);

    void OnAdsLoaded() override;
    void OnAdsFinish() override;
    void OnAdsFail(const std::string& message) override;
    void OnAdsCancel() override;

private:
    /// Handles the result of a built-in ad.
    void HandleShowResult(ShowResult result);

    AdsType lastPlayAds = AdsType::BuiltIn;
    int32_t tryLoadAdsCount = 0;
    /// Whether to show the ad network's ad as soon as it has loaded.
    bool IsShowGoogleOnLoad = false;
};

}  // namespace ruvo
