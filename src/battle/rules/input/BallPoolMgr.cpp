#include "battle/rules/input/BallPoolMgr.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "battle/rules/SkillHandlers.h"
#include "definitions/rows/Skills.h"
#include "host/Random.h"

namespace ruvo {

namespace {

constexpr int32_t ballsPerPool = 36;

/// Returns a random index. Doesn't use the battle's random number generator, because only this
/// client simulates the board.
int32_t PickRandomIndex(std::size_t count) {
    return Service<host::Random>().Index(static_cast<int32_t>(count));
}

/// Returns the rate, or 0 if it is negative or not finite.
float SanitizeRate(float rate) {
    return rate > 0 && std::isfinite(rate) ? rate : 0;
}

}  // namespace

std::vector<int32_t> GenerateBallSequence(const std::vector<float>& ratio) {
    float sum = 0;
    for (const float rate : ratio) sum += SanitizeRate(rate);
    std::vector<int32_t> sequence;
    for (std::size_t i = 0; i < ratio.size(); ++i) {
        const auto count =
            RoundHalfEven(static_cast<double>(SanitizeRate(ratio[i]) / sum * ballsPerPool));
        for (int32_t n = 0; n < count; ++n) sequence.push_back(static_cast<int32_t>(i) + 1);
    }
    return sequence;
}

void BallPoolMgr::Init(TutorialBallProvider provider) {
    tutorialBallProvider = std::move(provider);
    RefillCurrentBalls(currentBallLimit);
}

void BallPoolMgr::GenerateNewPool() {
    nextUid = std::max(nextUid, createdBallCount + ballsPerPool * generatedPoolCount++ + 1);
    const auto tutorialBallIds = tutorialBallProvider ? tutorialBallProvider() : std::nullopt;
    for (const int32_t ballId :
         tutorialBallIds ? *tutorialBallIds : GenerateBallSequence(ballRatio)) {
        pool.push_back({nextUid++, ballId});
    }
    for (BattleBallData& ball : pool) {
        std::swap(ball, pool[static_cast<std::size_t>(PickRandomIndex(pool.size()))]);
    }
}

BattleBallData BallPoolMgr::CreateBall(int32_t ballId) {
    ++createdBallCount;
    return {nextUid++, ballId};
}

void BallPoolMgr::RefillCurrentBalls(int32_t refillAmount, bool shouldAddFeverBall) {
    for (int32_t i = 0; i < refillAmount; ++i) {
        if (pool.empty()) GenerateNewPool();
        if (pool.empty()) break;
        currentBalls.push_back(pool.front());
        pool.pop_front();
    }
    if (shouldAddFeverBall) CreateFeverBall();
    OnBallChanged(BallChangeType::add, currentBalls);
}

const BattleBallData* BallPoolMgr::GetCurrentBall(int32_t uid) const {
    const auto ball = std::ranges::find(currentBalls, uid, &BattleBallData::uid);
    return ball == currentBalls.end() ? nullptr : &*ball;
}

const BattleBallData* BallPoolMgr::GetFeverBall() const {
    const auto ball = std::ranges::find_if(currentBalls, &BattleBallData::IsFever);
    return ball == currentBalls.end() ? nullptr : &*ball;
}

void BallPoolMgr::OnBallClick(int32_t uid) {
    const auto position = std::ranges::find(currentBalls, uid, &BattleBallData::uid);
    if (position == currentBalls.end()) return;
    const BattleBallData ball = *position;
    currentBalls.erase(position);
    OnBallChanged(BallChangeType::remove, {ball});
    if (!ball.IsFever() && !ball.isBonusBall) RefillCurrentBalls(1);
}

void BallPoolMgr::CreateFeverBall() {
    currentBalls.push_back(CreateBall(static_cast<int32_t>(Def::Command::Fever)));
    OnBallChanged(BallChangeType::add, {currentBalls.back()});
}

// Skills

bool BallPoolMgr::OnActiveSkill(const RuvoSkillData& skill) {
    switch (skill.SkillType().group) {
        case Def::SkillTypeGroup::ChangeBallColor:
            ChangeCurrentBallsNature(ChangeBallColorSkillHandler::GetFromColor(skill),
                                     ChangeBallColorSkillHandler::GetToColor(skill));
            return true;
        case Def::SkillTypeGroup::ChangeBallColorOccurrenceRate:
            ChangeCurrentBallsAmount(ChangeBallColorOccurrenceRateSkillHandler::GetColor(skill),
                                     ChangeBallColorOccurrenceRateSkillHandler::GetAmount(skill));
            return true;
        case Def::SkillTypeGroup::ChangeBallAmount:
            if (currentBalls.size() < 10) return false;
            ChangeCurrentBallsAmount(ChangeBallAmountSkillHandler::GetAmount(skill));
            return true;
        case Def::SkillTypeGroup::ClearBall:
            RemoveAllCurrentBalls();
            return true;
        default:
            return false;
    }
}

void BallPoolMgr::ChangeCurrentBallsNature(int32_t from, int32_t to) {
    BattleBalls changed;
    for (BattleBallData& ball : currentBalls) {
        if (ball.ballId != from) continue;
        ball.ballId = to;
        changed.push_back(ball);
    }
    OnBallChanged(BallChangeType::change, changed);
}

template <class Choose>
void BallPoolMgr::RemoveBalls(int32_t count, Choose choose) {
    BattleBalls removed;
    for (int32_t i = 0; i < count; ++i) {
        const auto ball = choose();
        if (ball == currentBalls.end()) break;
        removed.push_back(*ball);
        currentBalls.erase(ball);
    }
    OnBallChanged(BallChangeType::remove, removed);
}

void BallPoolMgr::ChangeCurrentBallsAmount(int32_t ballId, int32_t amount) {
    if (amount < 1) {
        return RemoveBalls(-amount, [&] {
            return std::ranges::find(currentBalls, ballId, &BattleBallData::ballId);
        });
    }
    BattleBalls added;
    for (int32_t i = 0; i < amount; ++i) {
        added.push_back(CreateBall(ballId));
        added.back().isBonusBall = true;
    }
    currentBalls.insert(currentBalls.end(), added.begin(), added.end());
    OnBallChanged(BallChangeType::add, added);
}

void BallPoolMgr::ChangeCurrentBallsAmount(int32_t amount) {
    if (amount > 0) return RefillCurrentBalls(amount);
    RemoveBalls(-amount, [&] {
        const auto isFever = [](const BattleBallData& ball) { return ball.IsFever(); };
        if (std::ranges::all_of(currentBalls, isFever)) return currentBalls.end();
        auto ball = currentBalls.end();
        do {
            ball = currentBalls.begin() + PickRandomIndex(currentBalls.size());
        } while (ball->IsFever());
        return ball;
    });
}

void BallPoolMgr::RemoveAllCurrentBalls() {
    const bool hadFeverBall = GetFeverBall() != nullptr;
    OnBallChanged(BallChangeType::remove, std::exchange(currentBalls, {}));
    RefillCurrentBalls(currentBallLimit, hadFeverBall);
}

}  // namespace ruvo
