#include "battle/rules/input/BattleQTEHandlers.h"

#include <algorithm>
#include <numeric>

#include "base/Numbers.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

namespace {

int32_t Sum(const std::vector<BattleQTEDataConditiion>& amounts) {
    return std::accumulate(amounts.begin(), amounts.end(), 0,
                           [](int32_t sum, const auto& entry) { return sum + entry.amount; });
}

}  // namespace

BattleQTEBaseHandler::BattleQTEBaseHandler(const BattleQTEData& data)
    : data(data), progress(data.condition) {
    for (BattleQTEDataConditiion& entry : progress) entry.amount = 0;
}

void BattleQTEBaseHandler::OnBallClick(int32_t ballId, float timeLeft) {
    Count(ballId);
    if (isRequirementMet || !MeetAllRequirement()) return;
    isRequirementMet = true;
    meetRequirementTimeScore = Truncate(timeLeft * 1000);
}

int32_t BattleQTEBaseHandler::CalculateScore() const {
    return Sum(progress);
}

int32_t BattleQTEBaseHandler::MeetRequirementScore() const {
    return Sum(data.condition);
}

int32_t BattleQTEBaseHandler::GetFinalScore(bool isVersus) const {
    const bool isTimed = data.category == static_cast<int32_t>(Category::Time);
    return isVersus && isTimed && MeetAllRequirement()
               ? MeetRequirementScore() + meetRequirementTimeScore
               : CalculateScore();
}

void BattleQTETotalHitHandler::Count(int32_t) {
    if (!progress.empty()) ++progress[0].amount;
}

bool BattleQTEBallHandler::CanCountMore(std::size_t condition) const {
    return data.category == static_cast<int32_t>(Category::Quantity) ||
           progress[condition].amount < data.condition[condition].amount;
}

void BattleQTEBallHandler::Count(int32_t ballId) {
    for (std::size_t i = 0; i < progress.size(); ++i) {
        if (progress[i].key == ballId && CanCountMore(i)) ++progress[i].amount;
    }
}

std::vector<int32_t> BattleQTEBallHandler::GetNextRequirementBall() const {
    std::vector<int32_t> balls;
    for (std::size_t i = 0; i < progress.size(); ++i) {
        if (CanCountMore(i)) balls.push_back(progress[i].key);
    }
    return balls;
}

void BattleQTEGroupHandler::Count(int32_t ballId) {
    ballInputList.push_back(ballId);
    if (ballInputList.size() < groupSize) return;
    CountGroup();
    ballInputList.clear();
}

BattleQTECommandHandler::BattleQTECommandHandler(const BattleQTEData& data,
                                                 const RowTable<CommandData>& rows)
    : BattleQTEGroupHandler(data) {
    for (const BattleQTEDataConditiion& entry : data.condition) {
        const CommandData* row = rows.Find(entry.key);
        commands.push_back(row ? row->command : std::vector<int32_t>());
    }
    if (commands.empty()) commands.emplace_back();
}

void BattleQTECommandHandler::CountGroup() {
    for (std::size_t i = 0; i < progress.size(); ++i) {
        const auto& command = commands[i];
        if (command.size() < 2) continue;
        for (std::size_t start = 0; start + command.size() <= groupSize; ++start) {
            const auto begin = ballInputList.begin() + static_cast<std::ptrdiff_t>(start);
            progress[i].amount += std::equal(command.begin(), command.end(), begin) ? 1 : 0;
        }
    }
}

std::vector<int32_t> BattleQTECommandHandler::GetNextRequirementBall() const {
    const auto& shown = commands.front();
    const std::size_t next = ballInputList.size();
    return next < shown.size() ? std::vector{shown[next]} : std::vector<int32_t>();
}

std::array<bool, BattleQTEGroupHandler::groupSize> BattleQTECommandHandler::GetTapMatches() const {
    const auto& shown = commands.front();
    std::array<bool, groupSize> isRight{};
    for (std::size_t i = 0; i < std::min(ballInputList.size(), shown.size()); ++i) {
        isRight[i] = ballInputList[i] == shown[i];
    }
    return isRight;
}

void BattleQTEComboHandler::CountGroup() {
    if (progress.empty()) return;
    progress[0].amount += static_cast<int32_t>(detection.DetectSkill(ballInputList).size());
}

}  // namespace ruvo
