#pragma once

#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// The animated hand that demonstrates gestures.
class TutorialHand : public host::Component {
public:
    /// The hand's animations. `Nod` is `Click` without the ring.
    enum class PlayMode : int32_t { none = 0, Click = 1, Hold = 2, Nod = 3 };

    void PlayAnimation(PlayMode mode);
    void SetVisible(bool value) { canvasGroup->SetAlpha(value ? 1 : 0); }
    /// Rotates the hand so that it stays within `area` while its fingertip is at `target`.
    void RotateToFit(const Rect& area, Vector2 target);

    /// The distance from the fingertip to the opposite end of the hand.
    static constexpr float length = 120;

private:
    /// How far the hand extends to the right of the fingertip when pointing up.
    static constexpr float width = 84;

    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::Animator> animator{this, ""};

public:
    static constexpr auto fields = Fields();
};

/// The guide character's speech bubble. Grows to fit its text.
class TutorialBubble : public host::Component {
public:
    void SetContent(std::string_view text);
    host::Button& BtnBubble() const { return *btnBubble; }

private:
    static constexpr float verticalPadding = 90;

    host::Part<UIText> txtContent{this, "txtContent"};
    host::Part<host::RectTransform> imgBubble{this, ""};
    host::Part<host::Button> btnBubble{this, ""};

public:
    static constexpr auto fields = Fields();
};

/// The animated guide character.
class TutorialRuvo : public host::Component {
public:
    void OnFrame() override;

    void PlayAnimation(int32_t animSet);

private:
    static constexpr float SwitchCountdown = 0.3f;

    void ChangeRuvoImgIdx(int32_t index);
    void NextFrame() { ChangeRuvoImgIdx(ruvoIdx % 2 + 1); }

    float switchTime = SwitchCountdown, currentTime = 0, targetTime = 0;
    int32_t currentAnimSet = 1, ruvoIdx = 1;
    bool isPlaying = false;
    host::Part<host::Image> imgRuvo{this, ""};

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
