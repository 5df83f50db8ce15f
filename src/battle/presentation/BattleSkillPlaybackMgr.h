#pragma once

#include "battle/hud/CharacterGUI.h"
#include "battle/presentation/SkillDisplayHandlers.h"
#include "battle/presentation/ZeqCharacter3DManager.h"
#include "battle/rules/flow/BattleStage.h"

namespace ruvo {

/// Shows the steps of a battle, one after the other. Each ends exactly once, whatever happens to
/// those who take part in it.
class BattleSkillPlaybackMgr : public host::Component {
public:
    BattleSkillPlaybackMgr();

    void Init(Battle& value, MainGameRuvoPositionHandler& places);
    /// The bars that follow what is shown.
    void SetCharGUI(CharacterGUI* value) { charGUI = value; }

    void PlaySkillAnimation(BattleDisplayDetailData detail, Callback onDisplayEnd);
    /// Whatever is shown ends now, and the battle does not go on by itself.
    void Stop();
    void OnFrame() override;

    /// Each line of the record that is played.
    Event<const std::string&> SetLogDetail;
    /// How many steps had to be ended from outside. Each is a fault of the program or its data.
    int32_t StuckSteps() const { return stuckSteps; }

    // For the handlers

    void OnDisplayHandleFinish();
    Battle& GetBattle() const { return *battle; }
    host::Node& FeverCenterPoint() const { return positions->FeverCenterPoint(); }
    CharacterGUI* MgrCharGUI() const { return charGUI.Get(); }

private:
    SkillDisplayBaseHandler& HandlerOf(DisplayType type) const {
        return *handler.at(static_cast<std::size_t>(type));
    }

    /// By `DisplayType`.
    std::array<std::unique_ptr<SkillDisplayBaseHandler>, 8> handler;
    Battle* battle = nullptr;
    host::Ref<MainGameRuvoPositionHandler> positions;
    host::Ref<CharacterGUI> charGUI;
    DisplayType currentDisplay{};
    /// None while nothing is shown.
    Callback onDisplayEnd;
    /// How long the step has taken in game time.
    float seconds = 0;
    int32_t stuckSteps = 0;
};

}  // namespace ruvo
