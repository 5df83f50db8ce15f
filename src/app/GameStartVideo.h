#pragma once

#include "host/ui/VideoPlayer.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The controls overlaid on the intro video: a loading indicator and a skip button.
class UiGameStartVideo final : public UIBaseView {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    void SetLoadingVisible(bool value) { loadingIndicator->SetActive(value); }

    Event<> OnSkip;

private:
    void ShowSkipButton();
    void SetSkipButtonEnabled(bool value);

    host::Part<host::Node> loadingIndicator{this, "LoadingLogo"};
    host::Part<UIButton> tapArea{this, "btnShow"};
    host::Part<UIButton> btnSkip{this, "Skip/btnSkip"};
    host::Part<host::CanvasGroup> skipGroup{this, "Skip"};
    host::TweenHandle fadeTween;
};

/// The intro video scene. Plays the video in landscape, then opens the home scene.
class GameStartVideoScene final : public WufScene {
public:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void OnVideoPrepared();
    void OpenHomeScene();

    host::Part<host::VideoPlayer> videoPlayer{this, "Film/Picture"};
    host::Ref<UiGameStartVideo> ui;
    bool isVideoPlayed = false;
};

}  // namespace ruvo
