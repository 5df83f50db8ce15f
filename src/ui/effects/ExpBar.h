#pragma once

#include <functional>

#include "definitions/def/Creatures.h"
#include "definitions/def/Social.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// An experience bar that fills up once for every level that was gained.
class ExpBar : public host::Component {
public:
    /// False for every full bar, true at the end.
    using ExpBarReachEnd = std::function<void(bool isAnimationEnd)>;

    void OnCreated() override;

    /// Shows the first total, ready to play to the final one. `skill` tells the table of
    /// `Def::ExpType::AllianceSkill`.
    void SetData(int32_t currentExp, int32_t finalExp, Def::ExpType type,
                 Def::AllianceSkillType skill = {}, ExpBarReachEnd callback = {});
    void PlayAnimation();
    /// Full bars that have not been shown yet are not told.
    void SkipToEnd();
    /// The seconds that a part of the bar takes.
    float GetDuration(float start, float end) const { return (end - start) * defaultDuration; }

    bool IsAnimating() const { return isAnimating; }

    /// Hears the fill at every step.
    std::function<void(float fill)> OnBarUpdate;

private:
    struct GeneratedData {
        float start = 0, end = 0;
        int32_t totalLoop = 0;
    };

    static GeneratedData GenData(int32_t currentExp, int32_t finalExp, Def::ExpType type,
                                 Def::AllianceSkillType skill);
    void DoAnimate();
    void FillTo(float end, std::function<void()> then);
    void WaitLoop();
    void AnimateEnd();
    void PlayLoopSound();
    void SetFill(float fill);
    void Stop();
    void Report(bool isAnimationEnd);

    host::Part<host::Image> imgMain{this, "Image"};
    /// Celebrates a new level.
    host::Part<host::Node> effect{this, "Effect"};

    float defaultDuration = 0.5f;
    float waitBetweenLoop = 0.5f;
    /// The shortest time between two ticks.
    float loopSoundDuration = 0.1f;
    bool activeLoopSound = true;
    /// Grows along with the fill.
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
