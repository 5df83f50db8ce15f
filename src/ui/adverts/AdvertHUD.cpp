#include "ui/adverts/AdvertHUD.h"

#include "app/model/Settings.h"
#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "host/time/Clock.h"
#include "host/time/CoroutineScheduler.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

bool AdvertHUD::AreAdsEnabled() {
    return Service<Settings>().advertSetting != AdvertSetting::none;
}

void AdvertHUD::Play(ResultCallback onEnd) {
    switch (Service<Settings>().advertSetting) {
        case AdvertSetting::none:
            return onEnd(ShowResult::Failed);
        case AdvertSetting::skipped:
            return onEnd(ShowResult::Skipped);
        case AdvertSetting::watched:
            return onEnd(ShowResult::Finished);
        case AdvertSetting::panel:
            break;
    }
    auto* const hud = OpenPopup<AdvertHUD>();
    if (!hud) return onEnd(ShowResult::Failed);
    HUDController::DismissLoadingHUD();
    hud->onEnd = std::move(onEnd);
}

void AdvertHUD::OnCreated() {
    HUD::OnCreated();
    btnConfirm->SetInteractable(false);
    for (UIButton* const button : {btnConfirm.Get(), btnClose.Get()}) {
        Listen(button->Clicked, [this] {
            Dismiss();
            if (onEnd)
                std::exchange(onEnd, {})(hasFinished ? ShowResult::Finished : ShowResult::Skipped);
        });
    }
}

void AdvertHUD::OnStarted() {
    Start(RunCountdown());
}

host::Coroutine AdvertHUD::RunCountdown() {
    const auto& clock = Service<host::Clock>();
    const double start = clock.RealTime();
    for (double elapsed = 0; elapsed < duration; elapsed = clock.RealTime() - start) {
        countdownBar->SetFillAmount(static_cast<float>(elapsed / duration));
        txtTime->SetText(
            Format(LanguageMgr::getText("advert/wait"), duration - static_cast<int32_t>(elapsed)));
        co_await host::NextFrame();
    }
    hasFinished = true;
    countdownBar->SetFillAmount(1);
    txtTime->SetText(LanguageMgr::getText("advert/thanks"));
    btnConfirm->SetInteractable(true);
    btnClose->GetNode().SetActive(false);
}

}  // namespace ruvo
