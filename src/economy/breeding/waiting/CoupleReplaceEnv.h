#pragma once

#include <array>
#include <span>

#include "creatures/teams/TeamEditReplaceEnv.h"
#include "host/ui/Image.h"
#include "ui/effects/CurveScaler.h"

namespace ruvo {

/// Displays ten hearts for each of two creatures, with a highlight on the last full one.
class CoupleEnvUIHandler final : public host::Component {
public:
    /// Fills the hearts up to and including `idx`. A negative index empties all of them.
    void SetHeartL(int32_t idx) { SetHeart(*heartsL, idx); }
    void SetHeartR(int32_t idx) { SetHeart(*heartsR, idx); }

private:
    static void SetHeart(const host::Node& hearts, int32_t idx);

    host::Part<host::Node> heartsL{this, "CharBgL/HeartGroup"};
    host::Part<host::Node> heartsR{this, "CharBgR/HeartGroup"};
};

/// An environment where two creatures get to know each other.
class CoupleReplaceEnv final : public ReplaceableEnvObject {
public:
    void OnCreated() override;

    void Init(std::span<const std::shared_ptr<Ruvo>> ruvos);
    /// Replaces the creature on the left (0) or the right (1). If `ruvo` is null, only removes the
    /// current one.
    void ChangeRuvo(std::size_t pos, const Ruvo* ruvo);
    void ChangeRimValue(std::size_t pos, float f);

    CoupleEnvUIHandler& EnvUI() const { return *envUi; }

private:
    CreatureModelPool models;
    std::array<host::Ref<TeamEditChar3D>, 2> currentChars;
    host::Part<host::Camera> cam{this, "Camera"};
    host::Part<CoupleEnvUIHandler> envUi{this, "Camera/Canvas"};
    std::array<host::Part<host::Node>, 2> charLocator{
        {{this, "CharLocatorL"}, {this, "CharLocatorR"}}};
};

}  // namespace ruvo
