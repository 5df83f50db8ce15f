#pragma once

#include <array>
#include <memory>
#include <vector>

#include "battle/rules/skills/BattleSkillDetectMgr.h"
#include "definitions/rows/Battles.h"

/// What counts in a QTE, one class for each type.
namespace ruvo {

class BattleQTEBaseHandler {
public:
    enum class Category { Time = 0, Quantity = 1 };

    explicit BattleQTEBaseHandler(const BattleQTEData& data);
    virtual ~BattleQTEBaseHandler() = default;

    void OnBallClick(int32_t ballId, float timeLeft);

    int32_t CalculateScore() const;
    int32_t MeetRequirementScore() const;
    bool MeetAllRequirement() const { return CalculateScore() >= MeetRequirementScore(); }
    /// Between two players, who is done sooner gets more.
    int32_t GetFinalScore(bool isVersus) const;

    /// How much there is of each condition, in their order.
    const std::vector<BattleQTEDataConditiion>& GetCurrentProgress() const { return progress; }
    /// The colours that help next; none when any does, or nothing is missing.
    virtual std::vector<int32_t> GetNextRequirementBall() const { return {}; }

protected:
    virtual void Count(int32_t ballId) = 0;

    const BattleQTEData& data;
    std::vector<BattleQTEDataConditiion> progress;

private:
    /// What was left when the requirement was met, in milliseconds.
    int32_t meetRequirementTimeScore = 0;
    bool isMet = false;
};

/// Every tap.
class BattleQTETotalHitHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;

private:
    void Count(int32_t ballId) override;
};

/// Balls of some colours. Against time, more than are asked for don't help.
class BattleQTEBallHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;
    std::vector<int32_t> GetNextRequirementBall() const override;

private:
    void Count(int32_t ballId) override;
    bool IsWanted(std::size_t condition) const;
};

/// Taps that count four at a time.
class BattleQTEGroupHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;
    /// The present group.
    const std::vector<int32_t>& BallInputList() const { return ballInputList; }

private:
    void Count(int32_t ballId) final;
    virtual void CountGroup() = 0;

protected:
    static constexpr std::size_t groupSize = 4;

    std::vector<int32_t> ballInputList;
};

/// Commands. The first one is shown.
class BattleQTECommandHandler : public BattleQTEGroupHandler {
public:
    BattleQTECommandHandler(const BattleQTEData& data, const RowTable<CommandData>& commands);
    std::vector<int32_t> GetNextRequirementBall() const override;
    /// Which taps of the group fit the shown command.
    std::array<bool, groupSize> RequireBallRight() const;

private:
    void CountGroup() override;

    /// The balls of each condition's command.
    std::vector<std::vector<int32_t>> commands;
};

/// Skills of the player's team.
class BattleQTEComboHandler : public BattleQTEGroupHandler {
public:
    BattleQTEComboHandler(const BattleQTEData& data, const BattleSkillDetectMgr& detection)
        : BattleQTEGroupHandler(data), detection(detection) {}

private:
    void CountGroup() override;

    const BattleSkillDetectMgr& detection;
};

}  // namespace ruvo
