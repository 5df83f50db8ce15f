#pragma once

#include <functional>
#include <string>

#include "battle/hud/waiting/BallUIHandler.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"

namespace ruvo {

class BattleUIParticleMgr;

/// Base class for effects drawn above the battle panels.
class BattleUIParticleBase : public host::Component {
public:
    virtual void SetImage(const host::Image&) {}
    virtual void Play() { isPlaying = true; }
    virtual void Stop() { isPlaying = false; }

protected:
    void ReturnPool();
    void StopAfter(float seconds);

    bool isPlaying = false;
    host::Ref<BattleUIParticleMgr> manager;

private:
    friend class BattleUIParticleMgr;

    std::string templatePath;
};

/// An effect that enlarges and fades out a tapped command's icon.
class BattleUIClickCommand final : public BattleUIParticleBase {
public:
    void OnFrame() override;
    void SetImage(const host::Image& image) override { imgCommand->SetSprite(image.GetSprite()); }
    void Stop() override;

private:
    void SetProgress(float value);

    float currentTime = 0;
    host::Part<host::Image> imgCommand{this, ""};
};

/// A coloured spark effect.
class BattleUISkillCommand final : public BattleUIParticleBase {
public:
    void SetColor(host::Color color) { emitterUI->SetStartColor(color); }
    void Play() override;
    void Stop() override;

private:
    host::Part<host::Particles> emitterUI{this, ""};
};

/// An effect in which a copy of one ball flies to another.
class BattleUITransportCommand final : public BattleUIParticleBase {
public:
    void OnFrame() override;
    void SetImage(const host::Image& image) override { imgCommand->SetSprite(image.GetSprite()); }
    /// Sets the destination ball, which the effect follows if it moves. Must be called before
    /// `Play`.
    void SetTarget(const BallUIHandler& targetBall) { target = &targetBall.GetImage(); }
    void Play() override;
    void Stop() override;

    std::function<void()> OnArrived;

private:
    struct Pose {
        Vector2 position{0}, pivot{0}, size{0};
    };
    Pose GetTargetPose() const;

    host::Ref<host::Image> target;
    Pose start;
    float arcHeight = 0, currentTime = 0;
    bool isArrive = false;

    host::Part<host::RectTransform> rectThis{this, ""};
    host::Part<host::RectTransform> rectGroup{this, "Group"};
    host::Part<host::Image> imgCommand{this, "Group/Command"};
};

}  // namespace ruvo
