#pragma once

#include "battle/hud/CharacterGUI.h"
#include "battle/presentation/SkillDisplayHandlers.h"
#include "battle/presentation/ZeqCharacter3DManager.h"
#include "battle/rules/flow/BattleStage.h"

namespace ruvo {

/// The playback manager for a battle's steps. It plays one step at a time, and ends steps that get
/// stuck after a timeout.
class BattleSkillPlaybackMgr : public host::Component {
public:
    BattleSkillPlaybackMgr();

    void Init(Battle& value, MainGameRuvoPositionHandler& places);
    /// Sets the status displays to update during playback. May be null.
    void SetCharGUI(CharacterGUI* value) { charGUI = value; }

    /// Plays a step, then calls `onDisplayEnd`. Throws `std::logic_error` if another step is still
    /// playing.
    void PlaySkillAnimation(BattleDisplayDetailData detail, Callback onDisplayEnd);
    /// Ends the current step without calling its callback.
    void Stop();
    void OnFrame() override;

    /// Raised for each line of the playback log.
    Event<const std::string&> SetLogDetail;
    /// Returns the number of steps that timed out. A timeout indicates a bug or invalid data.
    int32_t TimedOutStepCount() const { return timedOutStepCount; }

    // Used by the handlers

    void OnDisplayHandleFinish();
    Battle& GetBattle() const { return *battle; }
    host::Node& FeverCenterPoint() const { return positions->FeverCenterPoint(); }
    CharacterGUI* MgrCharGUI() const { return charGUI.Get(); }

private:
    SkillDisplayBaseHandler& GetHandler(DisplayType type) const {
        return *handler.at(static_cast<std::size_t>(type));
    }

    /// Indexed by `DisplayType`.
    std::array<std::unique_ptr<SkillDisplayBaseHandler>, 8> handler;
    Battle* battle = nullptr;
    host::Ref<MainGameRuvoPositionHandler> positions;
    host::Ref<CharacterGUI> charGUI;
    DisplayType currentDisplay{};
    /// Empty while no step is playing.
    Callback onDisplayEnd;
    /// The game time since the step began.
    float seconds = 0;
    int32_t timedOutStepCount = 0;
};

}  // namespace ruvo
