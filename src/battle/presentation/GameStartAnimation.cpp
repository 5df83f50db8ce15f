#include "battle/presentation/GameStartAnimation.h"

#include "battle/presentation/ScreenTap.h"
#include "host/ui/Tweens.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

void GameStartAnimation::OnCreated() {
    reset();
}

void GameStartAnimation::reset() {
    isPlaying = false;
    host::StopTweens(*canvasgp);
    canvasgp->SetAlpha(0);
    canvasgp->SetBlocksRaycasts(false);
    for (const auto& banner : animObj) banner->SetActive(false);
    animator->SetParameter("Index", -1);
    animator->Play("Still");
}

void GameStartAnimation::PlayAnimation(AnimType type, int32_t round,
                                       std::function<void()> callback) {
    endCallback = std::move(callback);
    canvasgp->SetBlocksRaycasts(true);
    animator->SetParameter("Index", static_cast<float>(type));
    BG->SetColor({0, 0, 0, type == AnimType::Start ? 0.4f : 0.8f});
    if (type == AnimType::Start) txtRound->SetText(std::to_string(round));
    host::StopTweens(*canvasgp);
    host::Play(host::FadeTo(*canvasgp, 1, 0.3f).Ease(host::Ease::InExpo).Then([this, type] {
        for (std::size_t i = 0; i < animObj.size(); ++i) {
            animObj[i]->SetActive(i == static_cast<std::size_t>(type));
        }
        PlaySoundEffect(type);
        animator->SetTrigger("Play");
        isPlaying = true;
    }));
}

void GameStartAnimation::PlaySoundEffect(AnimType type) {
    if (type == AnimType::Start) return;
    SoundManager::Instance().PlaySoundEffect(type == AnimType::Victory ? Def::SoundID::Victory
                                                                       : Def::SoundID::Defeat);
}

void GameStartAnimation::OnMessage(std::string_view message, const std::any& argument) {
    if (message == "OnAnimationEvent") OnAnimationEvent(std::any_cast<int32_t>(argument));
}

void GameStartAnimation::OnFrame() {
    if (!isPlaying || !WasScreenTapped()) return;
    const bool isStartBanner = animObj[static_cast<std::size_t>(AnimType::Start)]->IsActive();
    OnAnimationEvent(isStartBanner ? 0 : 1);
}

void GameStartAnimation::OnAnimationEvent(int32_t eventId) {
    isPlaying = false;
    const auto callback = std::exchange(endCallback, nullptr);
    // Must come before the callback, which may start the next banner immediately.
    if (eventId == 0) reset();
    if (callback) callback();
}

}  // namespace ruvo
