#pragma once

#include "host/motion/Animator.h"
#include "host/ui/Image.h"
#include "ui/effects/CurveScaler.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The title screen. Shows a progress bar during downloads, then the login buttons.
class GameStartUILayer : public UIBaseView {
public:
    void OnCreated() override;
    void OnStarted() override;
    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Sets the download progress, from 0 to 1.
    void SetDownloadBarValue(float fraction);
    void ActiveDownloadBar(bool isActive);
    void ActiveCheckingTip(bool isActive);
    void SetCheckingTipContent(std::string_view text);
    void ActiveStartContent(bool isActive);

    /// Raised when the logo animation finishes.
    Event<> OnStartAnimationEnd;

private:
    void OnButtonClick(UIButton& button);
    void ShowClearCacheConfirmation();

    host::Part<host::Image> progressBarFill{this, "LoadingBar/Bar/Mask"};
    host::Part<UIText> percentageText{this, "LoadingBar/Status/Percentage/TxtValue"};
    host::Part<UIText> statusText{this, "LoadingBar/Status/Label"};
    host::Part<CurveScaler> particleGroup{this, "LoadingBar/ParticleGroup"};
    host::Part<host::CanvasGroup> loginGroup{this, "Content"};
    host::Part<host::Image> startGameImage{this, "Content/imgStartGame"};
    host::Part<UIButton> startGameButton{this, "Content/BtnStartGame"};
    host::Part<UIButton> loadProfileButton{this, "Content/BtnLoadProfile"};
    host::Part<UIButton> clearCacheButton{this, "Content/BtnDelCache"};
    host::Part<UIText> playerIdText{this, "Content/Text"};
    host::Part<host::Node> englishLogo{this, "Bg/Logo/EN"}, chineseLogo{this, "Bg/Logo/CN"};
    host::Part<host::Animator> animator{this, ""};
    /// True while the game is connecting to the server.
    bool isSendLogin = false;
};

}  // namespace ruvo
