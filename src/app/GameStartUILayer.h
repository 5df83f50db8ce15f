#pragma once

#include "host/motion/Animator.h"
#include "host/ui/Image.h"
#include "ui/effects/CurveScaler.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The title screen. It shows a progress bar during downloads, then the login buttons.
class GameStartUILayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnStarted() override;
    void OnMessage(std::string_view name, const std::any& argument) override;

    /// `f` ranges from 0 to 1.
    void SetDownloadBarValue(float f);
    void ActiveDownloadBar(bool b);
    void ActiveCheckingTip(bool b);
    void SetCheckingTipContent(std::string_view text);
    void ActiveStartContent(bool b);

    /// Raised when the logo's animation has finished.
    Event<> OnStartAnimationEnd;

private:
    void OnButtonClick(UIButton& button);
    void ShowClearCacheConfirmation();

    host::Part<host::Image> loadingFill{this, "LoadingBar/Bar/Mask"};
    host::Part<UIText> txtPercentage{this, "LoadingBar/Status/Percentage/TxtValue"};
    host::Part<UIText> txtCheckingTip{this, "LoadingBar/Status/Label"};
    host::Part<CurveScaler> particleGroup{this, "LoadingBar/ParticleGroup"};
    host::Part<host::CanvasGroup> startContent{this, "Content"};
    host::Part<host::Image> imgStartGame{this, "Content/imgStartGame"};
    host::Part<UIButton> btnStartGame{this, "Content/BtnStartGame"};
    host::Part<UIButton> btnLoadProfile{this, "Content/BtnLoadProfile"};
    host::Part<UIButton> btnDelCache{this, "Content/BtnDelCache"};
    host::Part<UIText> txtPlayerId{this, "Content/Text"};
    host::Part<host::Node> logoEn{this, "Bg/Logo/EN"}, logoCn{this, "Bg/Logo/CN"};
    host::Part<host::Animator> animator{this, ""};
    /// True while connecting to the server.
    bool isSendLogin = false;
};

}  // namespace ruvo
