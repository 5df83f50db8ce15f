#pragma once

#include <array>
#include <span>

#include "creatures/teams/TeamEditReplaceEnv.h"
#include "host/ui/Image.h"
#include "ui/effects/CurveScaler.h"

namespace ruvo {

/// Ten hearts for each of two creatures, with a mark on the last one that is full.
class CoupleEnvUIHandler final : public host::Component {
public:
    /// The number of the last full heart; below 0 there is none.
    void SetHeartL(int32_t idx) { SetHeart(*heartsL, idx); }
    void SetHeartR(int32_t idx) { SetHeart(*heartsR, idx); }

private:
    static void SetHeart(const host::Node& hearts, int32_t idx);

    host::Part<host::Node> heartsL{this, "CharBgL/HeartGroup"};
    host::Part<host::Node> heartsR{this, "CharBgR/HeartGroup"};
};

/// A stage on which two creatures get to know each other.
class CoupleReplaceEnv final : public ReplaceableEnvObject {
public:
    void OnCreated() override;

    void Init(std::span<const std::shared_ptr<Ruvo>> ruvos);
    /// 0 is the left place. None makes it empty.
    void ChangeRuvo(std::size_t pos, const Ruvo* ruvo);
    void ChangeRimValue(std::size_t pos, float f);

    CoupleEnvUIHandler& EnvUI() const { return *envUi; }

private:
    StageModels models;
    std::array<host::Ref<TeamEditChar3D>, 2> currentChars;
    host::Part<host::Camera> cam{this, "Camera"};
    host::Part<CoupleEnvUIHandler> envUi{this, "Camera/Canvas"};
    std::array<host::Part<host::Node>, 2> charLocator{
        {{this, "CharLocatorL"}, {this, "CharLocatorR"}}};
};

}  // namespace ruvo
