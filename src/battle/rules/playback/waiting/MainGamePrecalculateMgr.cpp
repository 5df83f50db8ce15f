#include "battle/rules/playback/waiting/MainGamePrecalculateMgr.h"

#include <algorithm>

namespace ruvo {

void MainGamePrecalculateMgr::Reset() {
    actionQ.clear();
    tempKey = 0;
}

void MainGamePrecalculateMgr::PrecalculateAttackOrder(const std::vector<ComboInput>& commands,
                                                      Def::TeamSide side) {
    for (const ComboInput& command : commands) {
        ZeqCharacter* const character =
            rotation.SelectNextCharacter(side, command.value, CommandRotation::Purpose::Preview);
        if (character) actionQ.push_back({tempKey++, character, command});
    }
    std::ranges::stable_sort(actionQ, {},
                             [](const PreviewData& entry) { return entry.input.timestamp; });
    OnPreviewDataAdd(actionQ);
}

std::vector<MainGamePrecalculateMgr::PreviewData>::iterator MainGamePrecalculateMgr::Find(
    const ComboInput& command, Def::TeamSide side, std::size_t from) {
    return std::find_if(actionQ.begin() + static_cast<std::ptrdiff_t>(from), actionQ.end(),
                        [&](const PreviewData& entry) {
                            return entry.input.value == command.value &&
                                   entry.input.timestamp == command.timestamp &&
                                   entry.character->TeamSide() == side;
                        });
}

void MainGamePrecalculateMgr::Remove(std::vector<PreviewData>::iterator entry) {
    const PreviewData removed = *entry;
    actionQ.erase(entry);
    OnPreviewDataRemove(removed);
}

void MainGamePrecalculateMgr::RemoveAttackOrder(const ComboInput& command, Def::TeamSide side) {
    for (auto entry = Find(command, side); entry != actionQ.end(); entry = Find(command, side)) {
        rotation.RollBackTurn(side, command.value);
        Remove(entry);
    }
}

void MainGamePrecalculateMgr::RefreshAttackOrderOnPlaying(ZeqCharacter* character,
                                                          const ComboInput& command,
                                                          Def::TeamSide side) {
    auto entry = Find(command, side);
    if (!character) {
        if (entry != actionQ.end()) Remove(entry);
        return;
    }
    while (entry != actionQ.end()) {
        const auto index = static_cast<std::size_t>(entry - actionQ.begin());
        const bool isOther = entry->character->UID() != character->UID();
        if (isOther) entry->character = character;
        const PreviewData played = *entry;
        if (isOther) OnPreviewDataChanged(played);
        OnPlayingPreview(played);
        entry = Find(command, side, index + 1);
    }
}

}  // namespace ruvo
