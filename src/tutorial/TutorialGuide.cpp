#include "tutorial/TutorialGuide.h"

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "host/Random.h"
#include "host/time/Clock.h"

namespace ruvo {

void TutorialHand::PlayAnimation(PlayMode mode) {
    animator->SetParameter("Idx", static_cast<float>(mode));
}

void TutorialHand::RotateToFit(const Rect& area, Vector2 target) {
    const bool isLow = target.y - length < area.min.y;
    const bool isAtLeft = target.x - width < area.min.x;
    const bool isAtRight = target.x + width > area.max.x;
    const float fromAbove = isAtLeft ? 135 : 180, fromBelow = isAtRight ? -45 : 0;
    GetNode().transform.SetEulerAngles({0, 0, isLow ? fromAbove : fromBelow});
}

void TutorialBubble::SetContent(std::string_view text) {
    txtContent->SetText(text);
    imgBubble->SetSize({imgBubble->Width(), txtContent->PreferredHeight() + verticalPadding});
}

void TutorialRuvo::PlayAnimation(int32_t animSet) {
    currentAnimSet = animSet;
    targetTime = Service<host::Random>().Range(5.0f, 8.0f);
    currentTime = 0;
    isPlaying = true;
    ChangeRuvoImgIdx(1);
}

void TutorialRuvo::OnFrame() {
    if (!isPlaying) return;
    const float deltaTime = Service<host::Clock>().DeltaTime();
    currentTime += deltaTime;
    if (currentTime >= targetTime) {
        isPlaying = false;
        return ChangeRuvoImgIdx(1);
    }
    switchTime -= deltaTime;
    if (switchTime > 0) return;
    switchTime = SwitchCountdown;
    NextFrame();
}

void TutorialRuvo::ChangeRuvoImgIdx(int32_t index) {
    ruvoIdx = index;
    imgRuvo->SetSprite(Service<CCSpriteController>().getSpriteByName(
        Format("UI_Tutorial_Ruvo_{0:00}_{1}", currentAnimSet, ruvoIdx)));
}

}  // namespace ruvo
