#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <vector>

#include "base/Event.h"
#include "definitions/def/Skills.h"

namespace ruvo {

class RuvoSkillData;

/// A ball that can be tapped.
struct BattleBallData {
    int32_t uid = 0;
    /// Its colour, a `Def::Command`.
    int32_t ballId = 0;
    /// A skill gave it on top of the others; it is not replaced.
    bool isAdded = false;

    bool IsFever() const { return ballId == static_cast<int32_t>(Def::Command::Fever); }
};

using BattleBalls = std::vector<BattleBallData>;

/// The balls that the player can tap, and the pool from which they come. The board stays as it is
/// from round to round.
class BallPoolMgr {
public:
    enum class BallChangeType { add = 0, remove = 1, change = 2 };
    /// The balls that the tutorial wants in a new pool; none when it leaves that to chance.
    using TutorialBalls = std::function<std::optional<std::vector<int32_t>>()>;

    /// The share of each colour.
    void SetBallRatio(std::vector<float> ratio) { ballRatio = std::move(ratio); }
    const std::vector<float>& BallRatio() const { return ballRatio; }
    /// Fills the board.
    void Init(TutorialBalls tutorial = {});

    const BattleBalls& GetCurrentBallsList() const { return currentBalls; }
    /// Those that come next.
    const std::deque<BattleBallData>& GetPoolList() const { return pool; }
    /// None when the ball is not on the board.
    const BattleBallData* GetCurrentBall(int32_t uid) const;
    const BattleBallData* GetFeverBall() const;

    /// Takes a ball off the board. Another one comes for a usual ball.
    void OnBallClick(int32_t uid);
    void CreateFeverBall();
    /// What a skill does to the board. False when that is nothing.
    bool OnActiveSkill(const RuvoSkillData& skill);

    /// `add` comes with the new balls or with the whole board, the others with what has changed.
    Event<BallChangeType, const BattleBalls&> OnBallChanged;

private:
    static constexpr int32_t currentBallLimit = 18;

    void GenerateNewPool();
    BattleBallData CreateBall(int32_t ballId);
    /// Takes up to so many from the pool.
    void RefillCurrentBalls(int32_t refillAmount, bool refillFeverBall = false);
    void ChangeCurrentBallsNature(int32_t from, int32_t to);
    void ChangeCurrentBallsAmount(int32_t ballId, int32_t amount);
    void ChangeCurrentBallsAmount(int32_t amount);
    void RemoveAllCurrentBalls();
    /// Takes off the balls that are chosen one after the other.
    template <class Choose>
    void RemoveBalls(int32_t count, Choose choose);

    std::vector<float> ballRatio;
    TutorialBalls tutorialBalls;
    BattleBalls currentBalls;
    std::deque<BattleBallData> pool;
    int32_t poolCount = 0, createdCount = 0, nextUid = 1;
};

/// The colours of a new pool, in their order. Each gets its share of 36, rounded.
std::vector<int32_t> GenerateBallSequence(const std::vector<float>& ratio);

}  // namespace ruvo
