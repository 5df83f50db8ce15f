#pragma once

#include <array>
#include <memory>
#include <vector>

#include "battle/rules/skills/BattleSkillDetectMgr.h"
#include "definitions/rows/Battles.h"

/// Score counters for QTEs (quick-time events), with one class per QTE type.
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
    /// Returns the final score. In a battle between players, it may include a bonus for the
    /// remaining time.
    int32_t GetFinalScore(bool isVersus) const;

    /// Returns the current amount for each condition.
    const std::vector<BattleQTEDataConditiion>& GetCurrentProgress() const { return progress; }
    /// Returns the colours that the player should tap next. Empty if any colour counts or no more
    /// balls are needed.
    virtual std::vector<int32_t> GetNextRequirementBall() const { return {}; }

protected:
    virtual void Count(int32_t ballId) = 0;

    const BattleQTEData& data;
    std::vector<BattleQTEDataConditiion> progress;

private:
    /// The time left when the requirement was met, in milliseconds.
    int32_t meetRequirementTimeScore = 0;
    bool isRequirementMet = false;
};

/// A QTE in which every tap counts.
class BattleQTETotalHitHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;

private:
    void Count(int32_t ballId) override;
};

/// A QTE in which balls of certain colours count. In the `Time` category, each colour only counts
/// up to the required amount.
class BattleQTEBallHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;
    std::vector<int32_t> GetNextRequirementBall() const override;

private:
    void Count(int32_t ballId) override;
    bool CanCountMore(std::size_t condition) const;
};

/// Base class for QTEs that evaluate taps in groups of four.
class BattleQTEGroupHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;
    /// The taps of the current group.
    const std::vector<int32_t>& BallInputList() const { return ballInputList; }

private:
    void Count(int32_t ballId) final;
    virtual void CountGroup() = 0;

protected:
    static constexpr std::size_t groupSize = 4;

    std::vector<int32_t> ballInputList;
};

/// A QTE in which certain commands count. Only the first command is shown to the player.
class BattleQTECommandHandler : public BattleQTEGroupHandler {
public:
    BattleQTECommandHandler(const BattleQTEData& data, const RowTable<CommandData>& commands);
    std::vector<int32_t> GetNextRequirementBall() const override;
    /// Returns whether each tap in the current group matches the shown command.
    std::array<bool, groupSize> GetTapMatches() const;

private:
    void CountGroup() override;

    /// The balls of each condition's command.
    std::vector<std::vector<int32_t>> commands;
};

/// A QTE in which the triggered skills of the player's team count.
class BattleQTEComboHandler : public BattleQTEGroupHandler {
public:
    BattleQTEComboHandler(const BattleQTEData& data, const BattleSkillDetectMgr& detection)
        : BattleQTEGroupHandler(data), detection(detection) {}

private:
    void CountGroup() override;

    const BattleSkillDetectMgr& detection;
};

}  // namespace ruvo
