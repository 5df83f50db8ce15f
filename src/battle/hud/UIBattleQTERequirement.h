#pragma once

#include <vector>

#include "battle/hud/UIBattleQTEBallIcon.h"
#include "battle/rules/input/BattleQTEHandlers.h"
#include "core/NodePool.h"
#include "definitions/rows/Battles.h"
#include "host/ui/LayoutGroup.h"
#include "host/ui/Text.h"

// Displays for the remaining requirements of a QTE (quick-time event).

namespace ruvo {

class UIBattleQTERequirement_BallCountCell final : public host::Component {
public:
    void Refresh(int32_t ballID, int32_t count);

private:
    host::Part<UIBattleQTEBallIcon> icon{this, "icon"};
    host::Part<host::Text> txtCount{this, "Count/UIText"};
};

/// Shows how many balls are still required, either per colour or in total.
class UIBattleQTERequirement_BallCount final : public host::Component {
public:
    void InitView(const BattleQTEData& data);
    /// Updates the remaining ball counts. `progress` contains the number of balls tapped per
    /// condition, in the order of `condition`.
    void RefreshProgress(const std::vector<BattleQTEDataConditiion>& progress);

private:
    void Clear();

    host::Ref<UIBattleQTERequirement_BallCountCell> cellTemplate;
    NodePool<UIBattleQTERequirement_BallCountCell> cellPool;
    /// The visible cells, one per condition.
    std::vector<UIBattleQTERequirement_BallCountCell*> list;
    std::vector<BattleQTEDataConditiion> condition;
    host::Part<host::HorizontalGroup> containner{this, "Containner"};

public:
    static constexpr auto fields =
        Fields(Field("cellTemplate", &UIBattleQTERequirement_BallCount::cellTemplate));
};

class UIBattleQTERequirement_CommandCountCell final : public host::Component {
public:
    void SetBall(int32_t ballID, bool isGray, bool activeCross);

private:
    host::Part<UIBattleQTEBallIcon> icon{this, ""};
    host::Part<host::Node> imgCross{this, "Cross"};
};

/// Shows the required command and the balls tapped so far.
class UIBattleQTERequirement_CommandCount final : public host::Component {
public:
    void InitView(const BattleQTEData& data);
    void RefreshProgress(const std::vector<int32_t>& tappedBalls);

private:
    static constexpr int32_t anyBallId = -1;

    std::vector<int32_t> command;
};

class UIBattleQTERequirement final : public host::Component {
public:
    void InitQTE(int32_t qteID);
    void InitQTE(const BattleQTEData& qteData);
    void RefreshProgress(const BattleQTEBaseHandler& qte);

private:
    host::Part<UIBattleQTERequirement_BallCount> ballCountGroup{this, "BallCountGroup"};
    host::Part<UIBattleQTERequirement_CommandCount> commandCountGroup{this, "CommandCountGroup"};
};

}  // namespace ruvo
