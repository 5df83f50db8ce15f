#pragma once

#include "ui/adverts/GoogleAdsManager.h"

namespace ruvo {

/// The result of `GlobalAdsManager::ShowAds`.
enum class AdsResult : int32_t { none = -1, Finish = 0, Failed = 1, Skipped = 2, Cancel = 3 };

/// Shows rewarded adverts:
///
///     GlobalAdsManager::Instance().ShowAds();
///
/// The result is posted as `NotificationDef::kEventOnAdsEnd`. Only `Finish` earns the reward. After
/// `Failed`, an advert from the other network may follow, with its own result.
class GlobalAdsManager : public SingletonBehaviour<GlobalAdsManager>, public IGoogleAdsEnd {
public:
    enum class AdsType : int32_t { Engine = 0, Google = 1, Total = 2 };
    using AdsResult = ruvo::AdsResult;

    void OnInstanceCreated() override { GetNode().PersistAcrossScenes(); }
    void Initialize();

    /// Shows an advert, alternating between the two networks. Players who have paid to remove
    /// adverts get the reward immediately.
    void ShowAds();
    void ShowAds(AdsType type);

    void OnAdsLoaded() override;
    void OnAdsFinish() override;
    void OnAdsFail(const std::string& msg) override;
    void OnAdsCancel() override;

private:
    /// Handles the result of an `AdsType::Engine` advert.
    void HandleShowResult(ShowResult result);

    AdsType lastPlayAds = AdsType::Engine;
    int32_t tryLoadAdsCount = 0;
    /// True while the player is waiting for an advert to load.
    bool IsShowGoogleOnLoad = false;
};

}  // namespace ruvo
