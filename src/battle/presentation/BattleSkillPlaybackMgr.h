#pragma once

#include "battle/hud/CharacterGUI.h"
#include "battle/presentation/SkillDisplayHandlers.h"
#include "battle/presentation/ZeqCharacter3DManager.h"
#include "battle/rules/flow/BattleStage.h"

namespace ruvo {

/// Plays back the steps of a battle, one at a time. Skips to the end of steps that time out.
class BattleSkillPlaybackMgr : public host::Component {
public:
    BattleSkillPlaybackMgr();

    void Init(Battle& value, MainGameRuvoPositionHandler& formation);
    /// Sets the GUI that shows the fighters' status during playback. May be null.
    void SetCharacterGui(CharacterGUI* value) { characterGui = value; }

    /// Plays a step, then calls `onEnd`. Throws `std::logic_error` if another step is still
    /// playing.
    void PlaySkillAnimation(BattleDisplayDetailData detail, Callback onEnd);
    /// Ends the current step without calling its callback.
    void Stop();
    void OnFrame() override;

    /// Raised for each entry of the playback log.
    Event<const std::string&> SetLogDetail;
    /// Returns the number of steps that have timed out. A timeout indicates a bug or invalid data.
    int32_t TimedOutStepCount() const { return timedOutStepCount; }

    // Called by the step handlers

    void OnDisplayHandleFinish();
    Battle& GetBattle() const { return *battle; }
    host::Node& FeverCenterPoint() const { return positionHandler->FeverCenterPoint(); }
    CharacterGUI* MgrCharGUI() const { return characterGui.Get(); }

private:
    SkillDisplayBaseHandler& GetHandler(DisplayType type) const {
        return *handler.at(static_cast<std::size_t>(type));
    }

    /// The step handlers, indexed by `DisplayType`.
    std::array<std::unique_ptr<SkillDisplayBaseHandler>, 8> handler;
    Battle* battle = nullptr;
    host::Ref<MainGameRuvoPositionHandler> positionHandler;
    host::Ref<CharacterGUI> characterGui;
    DisplayType currentDisplay{};
    /// Called when the current step ends. Empty if no step is playing.
    Callback onStepEnd;
    /// The game time since the start of the current step, in seconds.
    float seconds = 0;
    int32_t timedOutStepCount = 0;
};

}  // namespace ruvo
