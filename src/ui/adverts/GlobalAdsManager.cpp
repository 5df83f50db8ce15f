#include "ui/adverts/GlobalAdsManager.h"

#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/LanguageMgr.h"
#include "economy/model/AdsRemoval.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

constexpr int32_t maxLoadAttempts = 3;

void PostResult(GlobalAdsManager::AdsResult result) {
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, result);
}

}  // namespace

void GlobalAdsManager::Initialize() {
    auto& googleAds = GoogleAdsManager::Instance();
    googleAds.OnAdsEnd = this;
    googleAds.Initialize();
}

void GlobalAdsManager::ShowAds() {
    if (Service<AdsRemoval>().IsPurchased()) return PostResult(AdsResult::Finish);
    lastPlayAds = lastPlayAds == AdsType::BuiltIn ? AdsType::Google : AdsType::BuiltIn;
    ShowAds(lastPlayAds);
}

void GlobalAdsManager::ShowAds(AdsType type) {
    if (type == AdsType::BuiltIn) {
        HUDController::createLoadingHUD();
        AdvertHUD::Play([self = host::Ref(this)](ShowResult result) {
            if (self) self->HandleShowResult(result);
        });
    } else if (type == AdsType::Google) {
        auto& googleAds = GoogleAdsManager::Instance();
        if (googleAds.IsVideoLoaded()) return googleAds.ShowAds();
        HUDController::createLoadingHUD();
        IsShowGoogleOnLoad = true;
        googleAds.LoadAdsVideo();
    }
}

void GlobalAdsManager::HandleShowResult(ShowResult result) {
    constexpr std::string_view names[] = {"Failed", "Skipped", "Finished"};
    Log::Info(Format("On End Video:{0}", names[static_cast<std::size_t>(result)]));
    HUDController::DismissLoadingHUD();
    switch (result) {
        case ShowResult::Finished:
            return PostResult(AdsResult::Finish);
        case ShowResult::Skipped:
            return PostResult(AdsResult::Skipped);
        case ShowResult::Failed:
            PostResult(AdsResult::Failed);
            return ShowAds(AdsType::Google);
    }
}

void GlobalAdsManager::OnAdsLoaded() {
    if (!std::exchange(IsShowGoogleOnLoad, false)) return;
    HUDController::DismissLoadingHUD();
    GoogleAdsManager::Instance().ShowAds();
}

void GlobalAdsManager::OnAdsFinish() {
    PostResult(AdsResult::Finish);
}

void GlobalAdsManager::OnAdsFail(const std::string&) {
    auto& googleAds = GoogleAdsManager::Instance();
    if (!googleAds.IsVideoLoaded()) {
        if (++tryLoadAdsCount < maxLoadAttempts) {
            googleAds.ChangeAdsMode();
            return googleAds.LoadAdsVideo();
        }
        tryLoadAdsCount = 0;
    }
    // Closes the loading popup, because no other ad is loading.
    if (std::exchange(IsShowGoogleOnLoad, false)) HUDController::DismissLoadingHUD();
    PostResult(AdsResult::Failed);
}

void GlobalAdsManager::OnAdsCancel() {
    ShowMessage("common/videocancel", LanguageMgr::getText("common/googlevideo"));
    PostResult(AdsResult::Cancel);
}

}  // namespace ruvo
