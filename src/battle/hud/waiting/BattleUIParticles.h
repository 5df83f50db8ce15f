#pragma once

#include <functional>
#include <string>

#include "battle/hud/waiting/BallUIHandler.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"

namespace ruvo {

class BattleUIParticleMgr;

/// The base class for effects above the battle panels.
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

    std::string key;
};

/// An effect in which the icon of a tapped command grows and fades out.
class BattleUIClickCommand final : public BattleUIParticleBase {
public:
    void OnFrame() override;
    void SetImage(const host::Image& image) override { imgCommand->SetSprite(image.GetSprite()); }
    void Stop() override;

private:
    void Distort(float value);

    float currentTime = 0;
    host::Part<host::Image> imgCommand{this, ""};
};

/// A coloured spark effect.
class BattleUISkillCommand final : public BattleUIParticleBase {
public:
    void SetColor(host::Color col) { emitterUI->SetStartColor(col); }
    void Play() override;
    void Stop() override;

private:
    host::Part<host::Particles> emitterUI{this, ""};
};

/// An effect in which a copy of a ball flies to another ball.
class BattleUITransportCommand final : public BattleUIParticleBase {
public:
    void OnFrame() override;
    void SetImage(const host::Image& image) override { imgCommand->SetSprite(image.GetSprite()); }
    /// Must be called before `Play`. The target may move during the flight.
    void SetTarget(const BallUIHandler& targetBall) { target = &targetBall.GetImage(); }
    void Play() override;
    void Stop() override;

    std::function<void()> OnArrived;

private:
    struct Pose {
        Vector2 position{0}, pivot{0}, size{0};
    };
    Pose TargetPose() const;

    host::Ref<host::Image> target;
    Pose start;
    float arcHeight = 0, currentTime = 0;
    bool isArrive = false;

    host::Part<host::RectTransform> rectThis{this, ""};
    host::Part<host::RectTransform> rectGroup{this, "Group"};
    host::Part<host::Image> imgCommand{this, "Group/Command"};
};

}  // namespace ruvo
