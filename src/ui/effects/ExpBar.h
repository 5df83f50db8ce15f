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
    /// A callback invoked with false each time the bar fills up, and with true when the animation
    /// ends.
    using ExpBarReachEnd = std::function<void(bool isAnimationEnd)>;

    void OnCreated() override;

    /// Displays `currentExp`. Call `PlayAnimation` to animate the bar to `finalExp`. `skill` is
    /// only used if `type` is `Def::ExpType::AllianceSkill`.
    void SetData(int32_t currentExp, int32_t finalExp, Def::ExpType type,
                 Def::AllianceSkillType skill = {}, ExpBarReachEnd callback = {});
    void PlayAnimation();
    /// Skips to the end of the animation. The callback is invoked only for the end, not for the
    /// skipped levels.
    void SkipToEnd();
    /// Returns how long the bar takes to fill from `start` to `end`, in seconds. `start` and `end`
    /// range from 0 to 1.
    float GetDuration(float start, float end) const { return (end - start) * defaultDuration; }

    bool IsAnimating() const { return isAnimating; }

    /// Called on each animation step with the bar's fill amount, from 0 to 1.
    std::function<void(float fill)> OnBarUpdate;

private:
    struct GeneratedData {
        float start = 0, end = 0;
        int32_t totalLoop = 0;
    };

    static GeneratedData GenData(int32_t currentExp, int32_t finalExp, Def::ExpType type,
                                 Def::AllianceSkillType skill);
    void DoAnimate();
    void AnimateFillTo(float targetFill, std::function<void()> onComplete);
    void WaitLoop();
    void AnimateEnd();
    void PlayLoopSound();
    void SetFill(float fill);
    void Stop();
    void InvokeReachEndCallback(bool isAnimationEnd);

    host::Part<host::Image> imgMain{this, "Image"};
    /// The particle effect that plays when the bar fills up.
    host::Part<host::Node> effect{this, "Effect"};

    float defaultDuration = 0.5f;
    float waitBetweenLoop = 0.5f;
    /// The minimum interval between tick sounds, in seconds.
    float loopSoundDuration = 0.1f;
    bool activeLoopSound = true;
    /// Optional rectangle whose width matches the filled part of the bar.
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
