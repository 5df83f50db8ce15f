#pragma once

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// How an advert ended.
enum class ShowResult : int32_t { Failed = 0, Skipped = 1, Finished = 2 };

/// An advert of the game's own, which takes the place of those of a network. It has to be watched
/// for some seconds.
class AdvertHUD : public HUD {
public:
    static constexpr std::string_view kTemplate = "AdvertHUD";

    using OnEnd = std::function<void(ShowResult)>;

    /// Whether there are adverts now; the settings can rule them out.
    static bool IsAvailable();
    /// Shows one, or answers at once what the settings say.
    static void Play(OnEnd onEnd);

    void OnCreated() override;
    void OnStarted() override;

private:
    static constexpr int duration = 5;

    host::Routine CountDown();

    OnEnd end;
    bool isWatched = false;
    host::Part<UIText> txtTime{this, "Bg/Content/Time"};
    host::Part<host::Image> imgTime{this, "Bg/Content/Bar/Mask"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnConfirm"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
};

}  // namespace ruvo
