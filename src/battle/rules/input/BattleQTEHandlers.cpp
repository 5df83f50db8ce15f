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

int32_t BattleQTEBaseHandler::GetFinalScore(bool isDuel) const {
    const bool isTimed = data.category == static_cast<int32_t>(Category::Time);
    return isDuel && isTimed && MeetAllRequirement()
               ? MeetRequirementScore() + meetRequirementTimeScore
               : CalculateScore();
}

void BattleQTETotalHitHandler::Count(int32_t) {
    if (!progress.empty()) ++progress[0].amount;
}

bool BattleQTEBallHandler::AcceptsMoreBalls(std::size_t condition) const {
    return data.category == static_cast<int32_t>(Category::Quantity) ||
           progress[condition].amount < data.condition[condition].amount;
}

void BattleQTEBallHandler::Count(int32_t ballId) {
    for (std::size_t i = 0; i < progress.size(); ++i) {
        if (progress[i].key == ballId && AcceptsMoreBalls(i)) ++progress[i].amount;
    }
}

std::vector<int32_t> BattleQTEBallHandler::GetNextRequirementBall() const {
    std::vector<int32_t> balls;
    for (std::size_t i = 0; i < progress.size(); ++i) {
        if (AcceptsMoreBalls(i)) balls.push_back(progress[i].key);
    }
    return balls;
}

void BattleQTEGroupHandler::Count(int32_t ballId) {
    ballInputList.push_back(ballId);
    if (ballInputList.size() < groupSize) return;
    ScoreGroup();
    ballInputList.clear();
}

BattleQTECommandHandler::BattleQTECommandHandler(const BattleQTEData& data,
                                                 const RowTable<CommandData>& commandTable)
    : BattleQTEGroupHandler(data) {
    for (const BattleQTEDataConditiion& entry : data.condition) {
        const CommandData* row = commandTable.Find(entry.key);
        commands.push_back(row ? row->command : std::vector<int32_t>());
    }
    if (commands.empty()) commands.emplace_back();
}

void BattleQTECommandHandler::ScoreGroup() {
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
    const auto& shownCommand = commands.front();
    const std::size_t next = ballInputList.size();
    return next < shownCommand.size() ? std::vector{shownCommand[next]} : std::vector<int32_t>();
}

std::array<bool, BattleQTEGroupHandler::groupSize> BattleQTECommandHandler::GetTapMatches() const {
    const auto& shownCommand = commands.front();
    std::array<bool, groupSize> tapMatches{};
    for (std::size_t i = 0; i < std::min(ballInputList.size(), shownCommand.size()); ++i) {
        tapMatches[i] = ballInputList[i] == shownCommand[i];
    }
    return tapMatches;
}

void BattleQTEComboHandler::ScoreGroup() {
    if (progress.empty()) return;
    progress[0].amount += static_cast<int32_t>(skillDetectMgr.DetectSkill(ballInputList).size());
}

}  // namespace ruvo
