#pragma once

#include "host/ui/VideoPlayer.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The overlay on the intro video, with a loading indicator and a skip button. The skip button
/// appears for a few seconds when the player taps the video.
class UiGameStartVideo final : public UIBaseView {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    void SetLoadingVisible(bool value) { loading->SetActive(value); }

    Event<> OnSkip;

private:
    void ShowSkipButton();
    void SetSkipButtonEnabled(bool value);

    host::Part<host::Node> loading{this, "LoadingLogo"};
    host::Part<UIButton> btnShow{this, "btnShow"};
    host::Part<UIButton> btnSkip{this, "Skip/btnSkip"};
    host::Part<host::CanvasGroup> skipGroup{this, "Skip"};
    host::TweenHandle fadeTween;
};

/// Plays the intro video in landscape, then opens the home scene.
class GameStartVideoScene final : public WufScene {
public:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void OnPrepared();
    void OpenHomeScene();

    host::Part<host::VideoPlayer> video{this, "Film/Picture"};
    host::Ref<UiGameStartVideo> ui;
    bool isVideoPlayed = false;
};

}  // namespace ruvo
