#pragma once

#include <functional>
#include <string>

#include "battle/hud/waiting/BallUIHandler.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"

namespace ruvo {

class BattleUIParticleMgr;

/// A short effect over the battle's panels.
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

/// A tapped command that swells and bursts.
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

/// Sparks in a colour.
class BattleUISkillCommand final : public BattleUIParticleBase {
public:
    void SetColor(host::Color col) { emitterUI->SetStartColor(col); }
    void Play() override;
    void Stop() override;

private:
    host::Part<host::Particles> emitterUI{this, ""};
};

/// A copy of a ball that flies to another ball and rests there for a moment.
class BattleUITransportCommand final : public BattleUIParticleBase {
public:
    void OnFrame() override;
    void SetImage(const host::Image& image) override { imgCommand->SetSprite(image.GetSprite()); }
    /// Before `Play`. It may move during the flight.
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
