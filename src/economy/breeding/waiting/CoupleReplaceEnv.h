#pragma once

#include <array>
#include <span>

#include "creatures/teams/TeamEditReplaceEnv.h"
#include "host/ui/Image.h"
#include "ui/effects/CurveScaler.h"

namespace ruvo {

/// Displays a row of ten hearts for each of two creatures.
class CoupleEnvUIHandler final : public host::Component {
public:
    /// Fills the hearts up to and including index `idx`. A negative index empties all hearts.
    void SetHeartL(int32_t idx) { FillHearts(*leftHearts, idx); }
    void SetHeartR(int32_t idx) { FillHearts(*rightHearts, idx); }

private:
    static void FillHearts(const host::Node& hearts, int32_t idx);

    host::Part<host::Node> leftHearts{this, "CharBgL/HeartGroup"};
    host::Part<host::Node> rightHearts{this, "CharBgR/HeartGroup"};
};

/// A 3D environment that shows two creatures side by side, each with its own row of hearts.
class CoupleReplaceEnv final : public ReplaceableEnvObject {
public:
    void OnCreated() override;

    void Init(std::span<const std::shared_ptr<Ruvo>> ruvos);
    /// Replaces the left (0) or right (1) creature. Pass null to remove it.
    void ChangeRuvo(std::size_t pos, const Ruvo* ruvo);
    void ChangeRimValue(std::size_t pos, float rimPower);

    CoupleEnvUIHandler& EnvUI() const { return *envUi; }

private:
    CreatureModelPool modelPool;
    std::array<host::Ref<TeamEditChar3D>, 2> currentChars;
    host::Part<host::Camera> camera{this, "Camera"};
    host::Part<CoupleEnvUIHandler> envUi{this, "Camera/Canvas"};
    std::array<host::Part<host::Node>, 2> charLocator{
        {{this, "CharLocatorL"}, {this, "CharLocatorR"}}};
};

}  // namespace ruvo
