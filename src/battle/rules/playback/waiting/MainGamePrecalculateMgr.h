#pragma once

#include "battle/rules/playback/waiting/CommandRotation.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {

/// Predicts which creature will use each entered command.
class MainGamePrecalculateMgr {
public:
    struct PreviewData {
        int32_t id = 0;
        ZeqCharacter* character = nullptr;
        ComboInput input;
    };

    explicit MainGamePrecalculateMgr(const Battle& battle) : rotation(battle) {}

    void Reset();
    /// Returns the preview entries, sorted by time.
    const std::vector<PreviewData>& GetActionQ() const { return actionQ; }
    void RefreshSupposeSkillActive(const CommandRotation& newData) { rotation.Refresh(newData); }

    void PrecalculateAttackOrder(const std::vector<ComboInput>& commands, Def::TeamSide side);
    /// Removes a team's preview entries for a command. Rolls back the command's rotation by one
    /// creature for each removed entry.
    void RemoveAttackOrder(const ComboInput& command, Def::TeamSide side);
    /// Updates the preview when a command is played back. `character` is the creature that uses the
    /// command, or null if no creature can use it.
    void RefreshAttackOrderOnPlaying(ZeqCharacter* character, const ComboInput& command,
                                     Def::TeamSide side);

    Event<const std::vector<PreviewData>&> OnPreviewDataAdd;
    Event<const PreviewData&> OnPreviewDataRemove, OnPreviewDataChanged, OnPlayingPreview;

private:
    /// Returns the side's first entry for the command at or after index `from`, or `actionQ.end()`
    /// if there is none.
    std::vector<PreviewData>::iterator Find(const ComboInput& command, Def::TeamSide side,
                                            std::size_t from = 0);
    void Remove(std::vector<PreviewData>::iterator entry);

    CommandRotation rotation;
    std::vector<PreviewData> actionQ;
    int32_t tempKey = 0;
};

}  // namespace ruvo
