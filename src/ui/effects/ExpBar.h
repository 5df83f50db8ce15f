#pragma once

#include <functional>

#include "definitions/def/Creatures.h"
#include "definitions/def/Social.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// An experience bar that fills up once for each level gained.
class ExpBar : public host::Component {
public:
    /// Called with false each time the bar is full, and with true when the animation ends.
    using ExpBarReachEnd = std::function<void(bool isAnimationEnd)>;

    void OnCreated() override;

    /// Shows `currentExp` and prepares the animation to `finalExp`. `skill` is only used for
    /// `Def::ExpType::AllianceSkill`.
    void SetData(int32_t currentExp, int32_t finalExp, Def::ExpType type,
                 Def::AllianceSkillType skill = {}, ExpBarReachEnd callback = {});
    void PlayAnimation();
    /// Skips to the end of the animation. The callback isn't called for the levels in between.
    void SkipToEnd();
    /// Returns the time it takes to fill the bar from `start` to `end` (0 to 1), in seconds.
    float GetDuration(float start, float end) const { return (end - start) * defaultDuration; }

    bool IsAnimating() const { return isAnimating; }

    /// Called with the fill amount at every step of the animation.
    std::function<void(float fill)> OnBarUpdate;

private:
    struct GeneratedData {
        float start = 0, end = 0;
        int32_t totalLoop = 0;
    };

    static GeneratedData GenData(int32_t currentExp, int32_t finalExp, Def::ExpType type,
                                 Def::AllianceSkillType skill);
    void DoAnimate();
    void AnimateFillTo(float end, std::function<void()> then);
    void WaitLoop();
    void AnimateEnd();
    void PlayLoopSound();
    void SetFill(float fill);
    void Stop();
    void NotifyReachEnd(bool isAnimationEnd);

    host::Part<host::Image> imgMain{this, "Image"};
    /// The level-up effect.
    host::Part<host::Node> effect{this, "Effect"};

    float defaultDuration = 0.5f;
    float waitBetweenLoop = 0.5f;
    /// The minimum interval between two tick sounds, in seconds.
    float loopSoundDuration = 0.1f;
    bool activeLoopSound = true;
    /// An optional rectangle that grows with the bar.
    host::Ref<host::RectTransform> followContainer;

    GeneratedData genData;
    ExpBarReachEnd reachEndCallback;
    host::TweenHandle tween;
    int32_t loopCount = 0;
    float lastLoopSoundTime = 0;
    bool isAnimating = false;

public:
    static constexpr auto fields = Fields(Field("defaultDuration", &ExpBar::defaultDuration),
                                          Field("waitBetweenLoop", &ExpBar::waitBetweenLoop),
                                          Field("loopSoundDuration", &ExpBar::loopSoundDuration),
                                          Field("activeLoopSound", &ExpBar::activeLoopSound),
                                          Field("followContainer", &ExpBar::followContainer));
};

}  // namespace ruvo
