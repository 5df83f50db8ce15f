#pragma once

#include "battle/rules/flow/HeadlessPartners.h"
#include "host/objects/Component.h"

namespace ruvo {

/// A battlefield without pictures: the next frame comes at once.
class PlainStage : public host::Component, public HeadlessStage {
public:
    PlainStage() : HeadlessStage(ticks) {}
    void OnFrame() override { ticks.Run(); }

private:
    Ticks ticks{false};
};

/// Shows nothing of a battle but its end.
class PlainInterface : public host::Component, public HeadlessInterface {
public:
    PlainInterface() : HeadlessInterface(ticks) {}
    void OnFrame() override { ticks.Run(); }
    /// From there the way leads home.
    void ShowResult(const BattleResultData& result) override;

private:
    Ticks ticks{false};
};

}  // namespace ruvo
