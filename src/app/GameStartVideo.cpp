#include "app/GameStartVideo.h"

#include "base/Log.h"
#include "host/device/Screen.h"
#include "host/ui/Tweens.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void UiGameStartVideo::OnCreated() {
    UIBaseView::OnCreated();
    SetSkippable(false);
    skipGroup->SetAlpha(0);
    Listen(btnShow->Clicked, [this] { OfferSkip(); });
    Listen(btnSkip->Clicked, [this] { OnSkip(); });
}

void UiGameStartVideo::OnDestroyed() {
    fading.Stop();
    UIBaseView::OnDestroyed();
}

void UiGameStartVideo::OfferSkip() {
    if (skipGroup->IsInteractable()) return;
    constexpr float fadeTime = 0.2f, offered = 3;
    SetSkippable(true);
    fading =
        host::Play(host::FadeTo(*skipGroup, 1, fadeTime), host::Pause(*skipGroup, offered),
                   host::FadeTo(*skipGroup, 0, fadeTime).Then([this] { SetSkippable(false); }));
}

void UiGameStartVideo::SetSkippable(bool value) {
    skipGroup->SetInteractable(value);
    skipGroup->SetBlocksRaycasts(value);
}

void GameStartVideoScene::OnCreated() {
    WufScene::OnCreated();
    GetUIHolder().SetDesignResoluation({1254, 704});
    Service<host::Screen>().SetLandscape(true);
    Listen(video->Prepared, [this] { OnPrepared(); });
    Listen(video->Ended, [this] { End(); });
    Listen(video->Failed,
           [](const std::string& problem) { Log::Info("VideoPlayer_errorReceived:" + problem); });
}

void GameStartVideoScene::OnStarted() {
    SoundManager::Instance().PlayBgm("Title_loop");
    GetUIHolder().Push("UiGameStartVideo", {}, UIManagerTransition::kAniNone);
    ui = dynamic_cast<UiGameStartVideo*>(GetUIHolder().Current());
    if (!ui) throw std::logic_error("The film has no screen.");
    Listen(ui->OnSkip, [this] {
        video->Stop();
        End();
    });
    video->Prepare("Films/Intro.ivf");
    ui->ActiveLoading(true);
}

void GameStartVideoScene::OnDestroyed() {
    // Also when the line was lost.
    Service<host::Screen>().SetLandscape(false);
}

void GameStartVideoScene::OnPrepared() {
    ui->ActiveLoading(false);
    if (std::exchange(isVideoPlayed, true)) return;
    video->Play();
}

void GameStartVideoScene::End() {
    Service<host::Screen>().SetLandscape(false);
    SceneManager::Instance().replaceScene("Home");
}

}  // namespace ruvo
