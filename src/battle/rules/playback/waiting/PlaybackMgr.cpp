#include "battle/rules/playback/waiting/PlaybackMgr.h"

#include <algorithm>

#include "core/ShortCut.h"
#include "definitions/rows/Skills.h"
#include "host/time/CoroutineScheduler.h"

namespace ruvo {

void PlaybackMgr::Init(Battle& value) {
    battle = &value;
    rotation.emplace(value);
}

PlaybackMgr::Commands PlaybackMgr::MergeCommands(const std::vector<ComboInput>& playerInputs,
                                                 const std::vector<ComboInput>& opponentInputs) {
    Commands commands;
    const auto insert = [&](const std::vector<ComboInput>& inputs, Def::TeamSide side) {
        for (const ComboInput& input : inputs) {
            ShortCut::InsertInOrdered(commands, {side, input.value, input.timestamp},
                                      [](const auto& one, const auto& other) {
                                          return one.timeStamp <=> other.timeStamp;
                                      });
        }
    };
    insert(opponentInputs, Def::TeamSide::Enemy);
    insert(playerInputs, Def::TeamSide::Player);
    return commands;
}

void PlaybackMgr::PlayQueuePlayback() {
    currentPlayback.reset();
    if (battle->selfTeam.IsAllDead() || battle->enemyTeam.IsAllDead()) commandsQueue.clear();
    while (!commandsQueue.empty() && !currentPlayback) {
        currentPlayback = GetNextPlayback();
        commandsQueue.pop_front();
    }
}

std::optional<MainGamePlayback> PlaybackMgr::GetNextPlayback() {
    const BattleRoundPlayBack& command = commandsQueue.front();
    ZeqCharacter* const character = rotation->SelectNextCharacter(
        command.side, command.commandID, CommandRotation::Purpose::Playback);
    if (!character) return std::nullopt;
    // Picks the skill with the lowest ID, regardless of its position in the creature's list.
    int32_t skillID = 0;
    for (const RuvoSkillData* skill : character->GetSkills()) {
        if (skill->commandId != command.commandID) continue;
        skillID = skillID == 0 ? skill->id : std::min(skillID, skill->id);
    }
    return MainGamePlayback{character, skillID, 1, 0};
}

void PlaybackMgr::OnBuffCamEnd() {
    if (currentPlaybackState == PlaybackState::AnimStartBuff) {
        currentPlaybackState = PlaybackState::AnimStart;
    } else if (currentPlaybackState == PlaybackState::AnimEndBuff) {
        currentPlaybackState = PlaybackState::AnimEnd;
        Start([](PlaybackMgr& mgr) -> host::Coroutine {
            co_await host::Seconds(1);
            mgr.PlayQueuePlayback();
        }(*this));
    }
}

}  // namespace ruvo
