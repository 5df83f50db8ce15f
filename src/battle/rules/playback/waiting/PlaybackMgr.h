#pragma once

#include <deque>

#include "battle/rules/playback/waiting/CommandRotation.h"
#include "host/objects/Component.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {

/// A creature's turn during playback.
struct MainGamePlayback {
    ZeqCharacter* character = nullptr;
    int32_t skillID = 0;
    float missBonus = 0, hpBonus = 0;
};

/// Plays back queued commands in sequence.
class PlaybackMgr : public host::Component {
public:
    enum class PlaybackState { AnimStartBuff = 0, AnimStart = 1, AnimEnd = 2, AnimEndBuff = 3 };
    struct BattleRoundPlayBack {
        Def::TeamSide side{};
        int32_t commandID = 0;
        float timeStamp = 0;
    };
    using Commands = std::vector<BattleRoundPlayBack>;

    void Init(Battle& battle);

    /// Merges both sides' commands into a single list, sorted by time.
    static Commands MergeCommands(const std::vector<ComboInput>& playerInputs,
                                  const std::vector<ComboInput>& opponentInputs);
    void CopyCommandList(const Commands& commands) {
        commandsQueue = {commands.begin(), commands.end()};
    }
    /// Plays the next queued command, skipping commands that no creature can use.
    void PlayQueuePlayback();
    /// Called when the camera sequence for a buff ends.
    void OnBuffCamEnd();

    const std::optional<MainGamePlayback>& CurrentPlayback() const { return currentPlayback; }

    PlaybackState currentPlaybackState = PlaybackState::AnimStartBuff;

private:
    std::optional<MainGamePlayback> GetNextPlayback();

    Battle* battle = nullptr;
    std::optional<CommandRotation> rotation;
    std::deque<BattleRoundPlayBack> commandsQueue;
    std::optional<MainGamePlayback> currentPlayback;
};

}  // namespace ruvo
