#pragma once

#include <deque>

#include "battle/rules/playback/waiting/CommandRotation.h"
#include "host/objects/Component.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {

/// One creature's turn.
struct MainGamePlayback {
    ZeqCharacter* character = nullptr;
    int32_t skillID = 0;
    float missBonus = 0, hpBonus = 0;
};

/// Plays commands one after the other.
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

    /// Returns the commands of both sides, sorted by time.
    static Commands ToPlayBackList(const std::vector<ComboInput>& selfList,
                                   const std::vector<ComboInput>& rivalList);
    void CopyCommandList(const Commands& commands) {
        commandsQueue = {commands.begin(), commands.end()};
    }
    /// Continues with the next command that a creature can use.
    void PlayQueuePlayback();
    /// Called when the camera has finished showing a buff.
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
