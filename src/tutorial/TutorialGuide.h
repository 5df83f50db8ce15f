#pragma once

#include "host/motion/Animator.h"
#include "host/objects/Part.h"
#include "host/ui/Canvas.h"
#include "host/ui/Image.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// Shows what to do with the finger. It comes from below or, near an edge of the screen, from where
/// there is room for all of it.
class TutorialHand : public host::Component {
public:
    /// `Nod` taps without a ring, which would cover what one is reading.
    enum class PlayMode : int32_t { none = 0, Click = 1, Hold = 2, Nod = 3 };

    void PlayAnimation(PlayMode mode);
    void SetVisible(bool value) { canvasGroup->SetAlpha(value ? 1 : 0); }
    /// `tip` is where its finger points, within the room that it may use.
    void ComeFromInside(const Rect& room, Vector2 tip);

    /// From the tip of its finger.
    static constexpr float length = 120;

private:
    /// To the right of the tip, when it comes from below.
    static constexpr float width = 84;

    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::Animator> animator{this, ""};

public:
    static constexpr auto fields = Fields();
};

/// What the guide says. It is as high as its text.
class TutorialBubble : public host::Component {
public:
    void SetContent(std::string_view text);
    host::Button& BtnBubble() const { return *btnBubble; }

private:
    static constexpr float margins = 90;

    host::Part<UIText> txtContent{this, "txtContent"};
    host::Part<host::RectTransform> imgBubble{this, ""};
    host::Part<host::Button> btnBubble{this, ""};

public:
    static constexpr auto fields = Fields();
};

/// The guide, who moves for some seconds whenever it has something to say.
class TutorialRuvo : public host::Component {
public:
    void OnFrame() override;

    void PlayAnimation(int32_t animSet);

private:
    static constexpr float SwitchCountdown = 0.3f;

    void ChangeRuvoImgIdx(int32_t idx);
    void NextFrame() { ChangeRuvoImgIdx(ruvoIdx % 2 + 1); }

    float switchTime = SwitchCountdown, currentTime = 0, targetTime = 0;
    int32_t currentAnimSet = 1, ruvoIdx = 1;
    bool isPlaying = false;
    host::Part<host::Image> imgRuvo{this, ""};

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo
