#include "app/GameStartVideo.h"

#include "base/Log.h"
#include "host/device/Screen.h"
#include "host/ui/Tweens.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void UiGameStartVideo::OnCreated() {
    UIBaseView::OnCreated();
    SetSkipButtonEnabled(false);
    skipGroup->SetAlpha(0);
    Listen(tapArea->Clicked, [this] { ShowSkipButton(); });
    Listen(btnSkip->Clicked, [this] { OnSkip(); });
}

void UiGameStartVideo::OnDestroyed() {
    fadeTween.Stop();
    UIBaseView::OnDestroyed();
}

void UiGameStartVideo::ShowSkipButton() {
    if (skipGroup->IsInteractable()) return;
    constexpr float fadeTime = 0.2f, visibleTime = 3;
    SetSkipButtonEnabled(true);
    fadeTween = host::Play(
        host::FadeTo(*skipGroup, 1, fadeTime), host::Pause(*skipGroup, visibleTime),
        host::FadeTo(*skipGroup, 0, fadeTime).Then([this] { SetSkipButtonEnabled(false); }));
}

void UiGameStartVideo::SetSkipButtonEnabled(bool value) {
    skipGroup->SetInteractable(value);
    skipGroup->SetBlocksRaycasts(value);
}

void GameStartVideoScene::OnCreated() {
    WufScene::OnCreated();
    GetUIHolder().SetDesignResoluation({1254, 704});
    Service<host::Screen>().SetLandscape(true);
    Listen(videoPlayer->Prepared, [this] { OnVideoPrepared(); });
    Listen(videoPlayer->Ended, [this] { OpenHomeScene(); });
    Listen(videoPlayer->Failed,
           [](const std::string& error) { Log::Info("VideoPlayer_errorReceived:" + error); });
}

void GameStartVideoScene::OnStarted() {
    SoundManager::Instance().PlayBgm("Title_loop");
    GetUIHolder().Push("UiGameStartVideo", {}, UIManagerTransition::kAniNone);
    ui = dynamic_cast<UiGameStartVideo*>(GetUIHolder().Current());
    if (!ui) throw std::logic_error("Can't open the video screen");
    Listen(ui->OnSkip, [this] {
        videoPlayer->Stop();
        OpenHomeScene();
    });
    videoPlayer->Prepare("Films/Intro.ivf");
    ui->SetLoadingVisible(true);
}

void GameStartVideoScene::OnDestroyed() {
    // The scene may also be closed by a disconnect, before `OpenHomeScene` restores the
    // orientation.
    Service<host::Screen>().SetLandscape(false);
}

void GameStartVideoScene::OnVideoPrepared() {
    ui->SetLoadingVisible(false);
    if (std::exchange(isVideoPlayed, true)) return;
    videoPlayer->Play();
}

void GameStartVideoScene::OpenHomeScene() {
    Service<host::Screen>().SetLandscape(false);
    SceneManager::Instance().replaceScene("Home");
}

}  // namespace ruvo
