#include "creatures/developer/PreviewUI.h"

namespace ruvo {

void PreviewUI::OnCreated() {
    animSelect->SetOptions({"Attack01", "Attack02", "Attack03", "Attack04", "Attack05", "Attack06",
                            "Attack07", "Attack08", "Attack09", "Attack10", "Idle",     "Move",
                            "Sick",     "Hit",      "Dead",     "Backward", "Dash",     "Guard",
                            "Ready",    "Win",      "Jump"});
    const auto playAnimation = [this] { mgr->PlayCharAnimation(animSelect->Value()); };
    Listen(animPlay->Clicked, playAnimation);
    Listen(psPlay->Clicked, [this] { mgr->PlayParticle(); });
    Listen(playAll->Clicked, [=, this] {
        playAnimation();
        mgr->PlayParticle();
    });
    Listen(charClean->Clicked, [this] { mgr->CreatePreviewChar(""); });
    Listen(pause->Clicked, [this] {
        mgr->PauseOrResume();
        RefreshPauseUI();
    });
    Listen(animMode->ValueChanged, [this](bool isOn) { mgr->ChangeAnimationMode(isOn); });
    Listen(bgOn->ValueChanged, [this](bool isOn) { mgr->SetSkyVisible(isOn); });
    Listen(autoSpeed->ValueChanged, [this](float speed) { mgr->ChangeAutoRotateSpeed(speed); });
    Listen(mgr->OnProgress, [this](const std::string& text) { progress->SetText(text); });
    Listen(mgr->OnListsLoaded, [this] {
        charSelect->SetOptions(mgr->Characters());
        psSelect->SetOptions(mgr->Effects());
    });
    Listen(charSelect->ValueChanged, [this](int32_t index) {
        mgr->CreatePreviewChar(mgr->Characters().at(static_cast<std::size_t>(index)));
    });
    Listen(psSelect->ValueChanged, [this](int32_t index) {
        mgr->CreateParticle(mgr->Effects().at(static_cast<std::size_t>(index)));
    });
    RefreshPauseUI();
}

void PreviewUI::RefreshPauseUI() {
    pause->setText(mgr->IsPause() ? "Resume" : "Pause");
}

}  // namespace ruvo
