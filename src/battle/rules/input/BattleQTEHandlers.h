#pragma once

#include <array>
#include <memory>
#include <vector>

#include "battle/rules/skills/BattleSkillDetectMgr.h"
#include "definitions/rows/Battles.h"

/// Classes that score quick-time events (QTEs), one per QTE type.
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
    /// Returns the final score. In duels, it includes a time bonus if the requirement of a timed
    /// QTE was met.
    int32_t GetFinalScore(bool isDuel) const;

    /// Returns the progress towards each condition.
    const std::vector<BattleQTEDataConditiion>& GetCurrentProgress() const { return progress; }
    /// Returns the ball colours that the player should tap next. The list is empty if any colour
    /// counts or no more balls are needed.
    virtual std::vector<int32_t> GetNextRequirementBall() const { return {}; }

protected:
    virtual void Count(int32_t ballId) = 0;

    const BattleQTEData& data;
    std::vector<BattleQTEDataConditiion> progress;

private:
    /// The time bonus: the time left when the requirement was met, in milliseconds.
    int32_t meetRequirementTimeScore = 0;
    bool isRequirementMet = false;
};

/// Scores a QTE in which every tap counts.
class BattleQTETotalHitHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;

private:
    void Count(int32_t ballId) override;
};

/// Scores a QTE in which only balls of certain colours count. In the `Time` category, each colour
/// counts only up to the required amount.
class BattleQTEBallHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;
    std::vector<int32_t> GetNextRequirementBall() const override;

private:
    void Count(int32_t ballId) override;
    bool AcceptsMoreBalls(std::size_t condition) const;
};

/// Base class for QTE handlers that evaluate taps in groups of four.
class BattleQTEGroupHandler : public BattleQTEBaseHandler {
public:
    using BattleQTEBaseHandler::BattleQTEBaseHandler;
    /// Returns the balls tapped so far in the current group.
    const std::vector<int32_t>& BallInputList() const { return ballInputList; }

private:
    void Count(int32_t ballId) final;
    virtual void ScoreGroup() = 0;

protected:
    static constexpr std::size_t groupSize = 4;

    std::vector<int32_t> ballInputList;
};

/// Scores a QTE in which the player must enter certain commands. Only the first command is shown.
class BattleQTECommandHandler : public BattleQTEGroupHandler {
public:
    BattleQTECommandHandler(const BattleQTEData& data, const RowTable<CommandData>& commands);
    std::vector<int32_t> GetNextRequirementBall() const override;
    /// Returns whether each tap in the current group matches the shown command.
    std::array<bool, groupSize> GetTapMatches() const;

private:
    void ScoreGroup() override;

    /// The ball sequence that each condition requires.
    std::vector<std::vector<int32_t>> commands;
};

/// Scores a QTE by the number of skills that the player triggers.
class BattleQTEComboHandler : public BattleQTEGroupHandler {
public:
    BattleQTEComboHandler(const BattleQTEData& data, const BattleSkillDetectMgr& skillDetectMgr)
        : BattleQTEGroupHandler(data), skillDetectMgr(skillDetectMgr) {}

private:
    void ScoreGroup() override;

    const BattleSkillDetectMgr& skillDetectMgr;
};

}  // namespace ruvo
