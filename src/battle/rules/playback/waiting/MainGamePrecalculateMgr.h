#pragma once

#include "battle/rules/playback/waiting/CommandRotation.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {

/// Foretells which creature will use each command that is entered.
class MainGamePrecalculateMgr {
public:
    struct PreviewData {
        int32_t key = 0;
        ZeqCharacter* c = nullptr;
        ComboInput input;
    };

    explicit MainGamePrecalculateMgr(const Battle& battle) : rotation(battle) {}

    void Reset();
    /// In the order of their times.
    const std::vector<PreviewData>& GetActionQ() const { return actionQ; }
    void RefreshSupposeSkillActive(const CommandRotation& newData) { rotation.Refresh(newData); }

    void PrecalculateAttackOrder(const std::vector<ComboInput>& commands, Def::TeamSide side);
    /// Takes commands back, and with them their turns.
    void RemoveAttackOrder(const ComboInput& command, Def::TeamSide side);
    /// A command is played now, by a creature or by nobody.
    void RefreshAttackOrderOnPlaying(ZeqCharacter* c, const ComboInput& command,
                                     Def::TeamSide side);

    Event<const std::vector<PreviewData>&> OnPreviewDataAdd;
    Event<const PreviewData&> OnPreviewDataRemove, OnPreviewDataChanged, OnPlayingPreview;

private:
    /// The first entry of a side for a command from a place on, or the end.
    std::vector<PreviewData>::iterator Find(const ComboInput& command, Def::TeamSide side,
                                            std::size_t from = 0);
    void Remove(std::vector<PreviewData>::iterator entry);

    CommandRotation rotation;
    std::vector<PreviewData> actionQ;
    int32_t tempKey = 0;
};

}  // namespace ruvo
