#pragma once

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The result of showing an ad.
enum class ShowResult : int32_t { Failed = 0, Skipped = 1, Finished = 2 };

/// A popup that displays a built-in ad. Closing the popup before the countdown ends skips the ad.
class AdvertHUD : public HUD {
public:
    static constexpr std::string_view kTemplate = "AdvertHUD";

    using ResultCallback = std::function<void(ShowResult)>;

    /// Returns true if ads are enabled in the settings.
    static bool AreAdsEnabled();
    /// Shows an ad and calls `onEnd` with the result, unless the scene closes first. If the
    /// settings specify a fixed result, shows no ad and calls `onEnd` immediately.
    static void Play(ResultCallback onEnd);

    void OnCreated() override;
    void OnStarted() override;

private:
    static constexpr int duration = 5;

    host::Coroutine RunCountdown();

    ResultCallback onEnd;
    bool hasFinished = false;
    host::Part<UIText> txtTime{this, "Bg/Content/Time"};
    host::Part<host::Image> countdownBar{this, "Bg/Content/Bar/Mask"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnConfirm"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
};

}  // namespace ruvo
