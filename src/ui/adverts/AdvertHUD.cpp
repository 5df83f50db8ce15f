#include "ui/adverts/AdvertHUD.h"

#include "app/model/Settings.h"
#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "host/time/Clock.h"
#include "host/time/Routines.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

bool AdvertHUD::IsAvailable() {
    return Service<Settings>().adverts != AdvertSetting::none;
}

void AdvertHUD::Play(OnEnd onEnd) {
    switch (Service<Settings>().adverts) {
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
                std::exchange(onEnd, {})(isWatched ? ShowResult::Finished : ShowResult::Skipped);
        });
    }
}

void AdvertHUD::OnStarted() {
    Start(CountDown());
}

host::Routine AdvertHUD::CountDown() {
    const auto& clock = Service<host::Clock>();
    const double start = clock.RealTime();
    for (double passed = 0; passed < duration; passed = clock.RealTime() - start) {
        imgTime->SetFillAmount(static_cast<float>(passed / duration));
        txtTime->SetText(
            Format(LanguageMgr::getText("advert/wait"), duration - static_cast<int32_t>(passed)));
        co_await host::NextFrame();
    }
    isWatched = true;
    imgTime->SetFillAmount(1);
    txtTime->SetText(LanguageMgr::getText("advert/thanks"));
    btnConfirm->SetInteractable(true);
    btnClose->GetNode().SetActive(false);
}

}  // namespace ruvo
