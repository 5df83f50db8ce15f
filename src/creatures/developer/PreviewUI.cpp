#include "creatures/developer/PreviewUI.h"

namespace ruvo {

void PreviewUI::OnCreated() {
    animationDropdown->SetOptions(
        {"Attack01", "Attack02", "Attack03", "Attack04", "Attack05", "Attack06", "Attack07",
         "Attack08", "Attack09", "Attack10", "Idle",     "Move",     "Sick",     "Hit",
         "Dead",     "Backward", "Dash",     "Guard",    "Ready",    "Win",      "Jump"});
    const auto playAnimation = [this] { preview->PlayCharAnimation(animationDropdown->Value()); };
    Listen(playAnimationButton->Clicked, playAnimation);
    Listen(playEffectButton->Clicked, [this] { preview->PlayParticle(); });
    Listen(playAllButton->Clicked, [=, this] {
        playAnimation();
        preview->PlayParticle();
    });
    Listen(clearCreatureButton->Clicked, [this] { preview->CreatePreviewChar(""); });
    Listen(pause->Clicked, [this] {
        preview->PauseOrResume();
        RefreshPauseUI();
    });
    Listen(battleModeToggle->ValueChanged,
           [this](bool isOn) { preview->ChangeAnimationMode(isOn); });
    Listen(skyToggle->ValueChanged, [this](bool isOn) { preview->SetSkyVisible(isOn); });
    Listen(rotationSpeedSlider->ValueChanged,
           [this](float speed) { preview->ChangeAutoRotateSpeed(speed); });
    Listen(preview->OnProgress, [this](const std::string& text) { progress->SetText(text); });
    Listen(preview->OnAssetListsLoaded, [this] {
        creatureDropdown->SetOptions(preview->CharacterNames());
        effectDropdown->SetOptions(preview->EffectNames());
    });
    Listen(creatureDropdown->ValueChanged, [this](int32_t index) {
        preview->CreatePreviewChar(preview->CharacterNames().at(static_cast<std::size_t>(index)));
    });
    Listen(effectDropdown->ValueChanged, [this](int32_t index) {
        preview->CreateParticle(preview->EffectNames().at(static_cast<std::size_t>(index)));
    });
    RefreshPauseUI();
}

void PreviewUI::RefreshPauseUI() {
    pause->setText(preview->IsPause() ? "Resume" : "Pause");
}

}  // namespace ruvo
