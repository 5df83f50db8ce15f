#pragma once

#include "battle/rules/playback/waiting/CommandRotation.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {

/// Previews which creatures will use the entered commands.
class MainGamePrecalculateMgr {
public:
    struct PreviewData {
        int32_t key = 0;
        ZeqCharacter* c = nullptr;
        ComboInput input;
    };

    explicit MainGamePrecalculateMgr(const Battle& battle) : rotation(battle) {}

    void Reset();
    /// Returns the preview, sorted by time.
    const std::vector<PreviewData>& GetActionQ() const { return actionQ; }
    void RefreshSupposeSkillActive(const CommandRotation& newData) { rotation.Refresh(newData); }

    void PrecalculateAttackOrder(const std::vector<ComboInput>& commands, Def::TeamSide side);
    /// Removes all entries of a command and rolls back their turns.
    void RemoveAttackOrder(const ComboInput& command, Def::TeamSide side);
    /// Updates the preview when a command is played. `c` is the creature that uses the command, or
    /// null if none can.
    void RefreshAttackOrderOnPlaying(ZeqCharacter* c, const ComboInput& command,
                                     Def::TeamSide side);

    Event<const std::vector<PreviewData>&> OnPreviewDataAdd;
    Event<const PreviewData&> OnPreviewDataRemove, OnPreviewDataChanged, OnPlayingPreview;

private:
    /// Returns the side's first entry for the command at or after index `from`, or `actionQ.end()`.
    std::vector<PreviewData>::iterator Find(const ComboInput& command, Def::TeamSide side,
                                            std::size_t from = 0);
    void Remove(std::vector<PreviewData>::iterator entry);

    CommandRotation rotation;
    std::vector<PreviewData> actionQ;
    int32_t tempKey = 0;
};

}  // namespace ruvo
