#pragma once

#include "ui/adverts/GoogleAdsManager.h"

namespace ruvo {

/// What came of an advert.
enum class AdsResult : int32_t { none = -1, Finish = 0, Failed = 1, Skipped = 2, Cancel = 3 };

/// Shows adverts for which players get something:
///
///     GlobalAdsManager::Instance().ShowAds();
///
/// What came of it is posted with "event/ads/end"; only `Finish` earns the reward. After a `Failed`
/// an advert of the other network may follow, whose result is posted, too.
class GlobalAdsManager : public SingletonBehaviour<GlobalAdsManager>, public IGoogleAdsEnd {
public:
    enum class AdsType : int32_t { Engine = 0, Google = 1, Total = 2 };
    using AdsResult = ruvo::AdsResult;

    void OnInstanceCreated() override { GetNode().SurviveSceneChanges(); }
    void Initialize();

    /// Both networks take turns. Who has bought the adverts off gets the reward at once.
    void ShowAds();
    void ShowAds(AdsType type);

    void OnAdsLoaded() override;
    void OnAdsFinish() override;
    void OnAdsFail(const std::string& msg) override;
    void OnAdsCancel() override;

private:
    /// An advert of `AdsType::Engine` has ended.
    void HandleShowResult(ShowResult result);

    AdsType lastPlayAds = AdsType::Engine;
    int32_t tryLoadAdsCount = 0;
    /// The player waits for the next advert that is loaded.
    bool IsShowGoogleOnLoad = false;
};

}  // namespace ruvo
