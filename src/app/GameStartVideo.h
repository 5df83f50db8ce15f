#pragma once

#include "host/ui/VideoPlayer.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// What lies over the film: a sign that it is being opened, and a button that ends it, which comes
/// when the picture is touched and soon goes again.
class UiGameStartVideo final : public UIBaseView {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    void ActiveLoading(bool value) { loading->SetActive(value); }

    Event<> OnSkip;

private:
    void OfferSkip();
    void SetSkippable(bool value);

    host::Part<host::Node> loading{this, "LoadingLogo"};
    host::Part<UIButton> btnShow{this, "btnShow"};
    host::Part<UIButton> btnSkip{this, "Skip/btnSkip"};
    host::Part<host::CanvasGroup> skipGroup{this, "Skip"};
    host::TweenHandle fading;
};

/// Shows the film of the game in landscape, and then leads home.
class GameStartVideoScene final : public WufScene {
public:
    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    void OnPrepared();
    void End();

    host::Part<host::VideoPlayer> video{this, "Film/Picture"};
    host::Ref<UiGameStartVideo> ui;
    bool isVideoPlayed = false;
};

}  // namespace ruvo
