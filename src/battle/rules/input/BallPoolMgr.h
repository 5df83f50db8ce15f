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
    /// The ball's colour, a `Def::Command`.
    int32_t ballId = 0;
    /// True for extra balls added by a colour-specific skill. They aren't replaced when tapped.
    bool isExtra = false;

    bool IsFever() const { return ballId == static_cast<int32_t>(Def::Command::Fever); }
};

using BattleBalls = std::vector<BattleBallData>;

/// The board of balls that the player can tap, and the pool that refills it. The board persists
/// between rounds.
class BallPoolMgr {
public:
    enum class BallChangeType { add = 0, remove = 1, change = 2 };
    /// Returns the balls that the tutorial specifies for a new pool, or `std::nullopt` to pick them
    /// at random.
    using TutorialBalls = std::function<std::optional<std::vector<int32_t>>()>;

    /// Sets the relative frequency of each colour.
    void SetBallRatio(std::vector<float> ratio) { ballRatio = std::move(ratio); }
    const std::vector<float>& BallRatio() const { return ballRatio; }
    /// Fills the board.
    void Init(TutorialBalls tutorial = {});

    const BattleBalls& GetCurrentBallsList() const { return currentBalls; }
    /// Returns the queue of balls that refill the board.
    const std::deque<BattleBallData>& GetPoolList() const { return pool; }
    /// Returns null if the ball isn't on the board.
    const BattleBallData* GetCurrentBall(int32_t uid) const;
    const BattleBallData* GetFeverBall() const;

    /// Removes a tapped ball from the board. Replaces it unless it is a fever ball or `isExtra`.
    void OnBallClick(int32_t uid);
    void CreateFeverBall();
    /// Applies a skill to the board. Returns false if the skill has no effect on it.
    bool OnActiveSkill(const RuvoSkillData& skill);

    /// Raised when the board changes, with the affected balls. After a refill, these are all balls
    /// on the board.
    Event<BallChangeType, const BattleBalls&> OnBallChanged;

private:
    static constexpr int32_t currentBallLimit = 18;

    void GenerateNewPool();
    BattleBallData CreateBall(int32_t ballId);
    /// Moves up to `refillAmount` balls from the pool to the board.
    void RefillCurrentBalls(int32_t refillAmount, bool refillFeverBall = false);
    void ChangeCurrentBallsNature(int32_t from, int32_t to);
    void ChangeCurrentBallsAmount(int32_t ballId, int32_t amount);
    void ChangeCurrentBallsAmount(int32_t amount);
    void RemoveAllCurrentBalls();
    /// Removes up to `count` balls. `choose` selects the next ball to remove.
    template <class Choose>
    void RemoveBalls(int32_t count, Choose choose);

    std::vector<float> ballRatio;
    TutorialBalls tutorialBalls;
    BattleBalls currentBalls;
    std::deque<BattleBallData> pool;
    int32_t poolCount = 0, createdCount = 0, nextUid = 1;
};

/// Returns about 36 balls, sorted by colour and distributed according to `ratio`.
std::vector<int32_t> GenerateBallSequence(const std::vector<float>& ratio);

}  // namespace ruvo
