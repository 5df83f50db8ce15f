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

/// A tappable ball.
struct BattleBallData {
    int32_t uid = 0;
    /// The ball's colour, as a `Def::Command` value.
    int32_t ballId = 0;
    /// Whether this is a bonus ball added by a skill. Bonus balls aren't replaced when tapped.
    bool isBonusBall = false;

    bool IsFever() const { return ballId == static_cast<int32_t>(Def::Command::Fever); }
};

using BattleBalls = std::vector<BattleBallData>;

/// Manages the board of tappable balls and the pool that refills it. The board persists between
/// rounds.
class BallPoolMgr {
public:
    enum class BallChangeType { add = 0, remove = 1, change = 2 };
    /// Returns the ball colours for a new pool, or `std::nullopt` to pick them at random.
    using TutorialBallProvider = std::function<std::optional<std::vector<int32_t>>()>;

    /// Sets the relative frequency of each ball colour.
    void SetBallRatio(std::vector<float> ratio) { ballRatio = std::move(ratio); }
    const std::vector<float>& BallRatio() const { return ballRatio; }
    /// Fills the board. `provider` can override the ball colours during the tutorial.
    void Init(TutorialBallProvider provider = {});

    const BattleBalls& GetCurrentBallsList() const { return currentBalls; }
    /// Returns the queue of balls used to refill the board.
    const std::deque<BattleBallData>& GetPoolList() const { return pool; }
    /// Returns the ball with the given UID, or null if it isn't on the board.
    const BattleBallData* GetCurrentBall(int32_t uid) const;
    const BattleBallData* GetFeverBall() const;

    /// Removes a tapped ball from the board. The ball is replaced unless it is a fever ball or a
    /// bonus ball.
    void OnBallClick(int32_t uid);
    void CreateFeverBall();
    /// Applies a skill to the board. Returns false if the skill doesn't affect the board.
    bool OnActiveSkill(const RuvoSkillData& skill);

    /// Raised when the board changes. Passes the affected balls, or all balls after a refill.
    Event<BallChangeType, const BattleBalls&> OnBallChanged;

private:
    static constexpr int32_t currentBallLimit = 18;

    void GenerateNewPool();
    BattleBallData CreateBall(int32_t ballId);
    /// Moves up to `refillAmount` balls from the pool to the board.
    void RefillCurrentBalls(int32_t refillAmount, bool shouldAddFeverBall = false);
    void ChangeCurrentBallsNature(int32_t from, int32_t to);
    void ChangeCurrentBallsAmount(int32_t ballId, int32_t amount);
    void ChangeCurrentBallsAmount(int32_t amount);
    void RemoveAllCurrentBalls();
    /// Removes up to `count` balls from the board, calling `choose` to select each one.
    template <class Choose>
    void RemoveBalls(int32_t count, Choose choose);

    std::vector<float> ballRatio;
    TutorialBallProvider tutorialBallProvider;
    BattleBalls currentBalls;
    std::deque<BattleBallData> pool;
    int32_t generatedPoolCount = 0, createdBallCount = 0, nextUid = 1;
};

/// Returns about 36 ball colours in the proportions given by `ratio`, sorted by colour.
std::vector<int32_t> GenerateBallSequence(const std::vector<float>& ratio);

}  // namespace ruvo
