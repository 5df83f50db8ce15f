#pragma once

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The result of showing an advert.
enum class ShowResult : int32_t { Failed = 0, Skipped = 1, Finished = 2 };

/// A popup that shows a built-in advert instead of one from an ad network. Closing it before the
/// countdown ends counts as skipping the advert.
class AdvertHUD : public HUD {
public:
    static constexpr std::string_view kTemplate = "AdvertHUD";

    using OnEnd = std::function<void(ShowResult)>;

    /// Returns false if adverts are disabled in the settings.
    static bool IsAvailable();
    /// Shows an advert, then calls `onEnd` with the result. If the settings specify a fixed result,
    /// reports it immediately without showing an advert.
    static void Play(OnEnd onEnd);

    void OnCreated() override;
    void OnStarted() override;

private:
    static constexpr int duration = 5;

    host::Routine CountDown();

    OnEnd onEnd;
    bool isWatched = false;
    host::Part<UIText> txtTime{this, "Bg/Content/Time"};
    host::Part<host::Image> imgTime{this, "Bg/Content/Bar/Mask"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnConfirm"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
};

}  // namespace ruvo
