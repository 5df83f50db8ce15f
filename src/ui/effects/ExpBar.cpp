#include "ui/effects/ExpBar.h"

#include "definitions/StaticDataContainer.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

void ExpBar::OnCreated() {
    effect->SetActive(false);
}

void ExpBar::SetData(int32_t currentExp, int32_t finalExp, Def::ExpType type,
                     Def::AllianceSkillType skill, ExpBarReachEnd callback) {
    Stop();
    reachEndCallback = std::move(callback);
    genData = GenData(currentExp, finalExp, type, skill);
    SetFill(genData.start);
}

ExpBar::GeneratedData ExpBar::GenData(int32_t currentExp, int32_t finalExp, Def::ExpType type,
                                      Def::AllianceSkillType skill) {
    const auto& tables = Service<StaticDataContainer>();
    const bool isSkill = type == Def::ExpType::AllianceSkill;
    const auto getLevel = [&](int32_t exp) {
        return isSkill ? tables.GetAllianceSkillLevel(exp, skill) : tables.GetLevel(exp, type);
    };
    const auto getLevelStart = [&](int32_t level) {
        return isSkill ? tables.GetAllianceSkillExp(level, skill)
                       : tables.GetRequiredExp(level, type);
    };
    const auto getLevelLength = [&](int32_t level) {
        return getLevelStart(level + 1) - getLevelStart(level);
    };
    const auto getProgress = [&](int32_t exp, int32_t level) {
        const int32_t length = getLevelLength(level);
        return length == 0
                   ? 1.0f
                   : static_cast<float>(exp - getLevelStart(level)) / static_cast<float>(length);
    };
    const int32_t first = getLevel(currentExp), last = getLevel(finalExp);
    return {getProgress(currentExp, first), getProgress(finalExp, last), last - first};
}

void ExpBar::PlayAnimation() {
    Stop();
    isAnimating = true;
    lastLoopSoundTime = 0;
    loopCount = 0;
    DoAnimate();
}

void ExpBar::DoAnimate() {
    if (loopCount < genData.totalLoop) {
        AnimateFillTo(1, [this] {
            ++loopCount;
            effect->SetActive(true);
            WaitLoop();
            InvokeReachEndCallback(false);
        });
    } else if (GetDuration(imgMain->FillAmount(), genData.end) == 0) {
        AnimateEnd();
    } else {
        AnimateFillTo(genData.end, [this] { AnimateEnd(); });
    }
}

void ExpBar::AnimateFillTo(float targetFill, std::function<void()> onComplete) {
    const auto setFill = [this](float fill) {
        SetFill(fill);
        if (OnBarUpdate) OnBarUpdate(fill);
    };
    const float fill = imgMain->FillAmount();
    tween = host::Play(
        host::Change(
            *this, [=] { return fill; }, setFill, targetFill, GetDuration(fill, targetFill))
            .OnUpdate([this](float) { PlayLoopSound(); })
            .Then(std::move(onComplete)));
}

void ExpBar::WaitLoop() {
    tween = host::Play(host::Pause(*this, waitBetweenLoop).Then([this] {
        effect->SetActive(false);
        SetFill(0);
        DoAnimate();
    }));
}

void ExpBar::PlayLoopSound() {
    const float elapsed = tween.Elapsed();
    if (!activeLoopSound || lastLoopSoundTime > elapsed) return;
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::EXP_fx, 0);
    lastLoopSoundTime = elapsed + loopSoundDuration;
}

void ExpBar::SkipToEnd() {
    Stop();
    SetFill(genData.end);
    loopCount = genData.totalLoop;
    AnimateEnd();
}

void ExpBar::AnimateEnd() {
    isAnimating = false;
    InvokeReachEndCallback(true);
}

void ExpBar::Stop() {
    tween.Stop();
    effect->SetActive(false);
    isAnimating = false;
}

void ExpBar::SetFill(float fill) {
    imgMain->SetFillAmount(fill);
    if (followContainer) followContainer->SetAnchors({0, 0}, {fill, 1});
}

void ExpBar::InvokeReachEndCallback(bool isAnimationEnd) {
    // Copied, because the callback may call `SetData`, which replaces `reachEndCallback`.
    const ExpBarReachEnd callback = reachEndCallback;
    if (callback) callback(isAnimationEnd);
}

}  // namespace ruvo
