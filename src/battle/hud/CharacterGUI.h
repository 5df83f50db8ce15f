#pragma once

#include <array>

#include "battle/hud/CharStateDisplay.h"
#include "battle/rules/flow/MainGameMgr.h"

namespace ruvo {

/// The status displays of both teams.
class CharacterGUI final : public host::Component {
public:
    /// Hides all displays until `ShowAllCharState` is called.
    void Init(MainGameMgr& battle);
    void ShowAllCharState(bool isShow);
    /// Activates the displays of occupied slots, and deactivates the others.
    void SetActiveAllCharState();
    /// Resets the creature's display, and sets its HP to `hp`.
    void InitStateDisplay(const ZeqCharacter& c, float hp);

    CharStateDisplay& GetDisplay(const ZeqCharacter& c) const;
    CharStateDisplay& GetDisplay(Def::TeamSide side, Def::MainGameTeamLocator pos) const;

    /// Subtracts `damage` from the displayed HP. Negative damage heals.
    void ChangeHpBarValue(const ZeqCharacter& c, float damage);
    /// Updates the display to the creature's actual HP.
    void ChangeHpBarValue(const ZeqCharacter& c);
    void AddOrUpdateBuffDisplay(const ZeqCharacter& c, const BattleDisplayBuff& buff);
    void RemoveCharState(const ZeqCharacter& c);
    /// Selects an enemy as the target, or deselects it if it is already selected.
    void DoSelectCharacter(ZeqCharacter& c);
    /// Highlights the targeted enemy. Null removes the highlight.
    void UpdateSelectTarget(const ZeqCharacter* c);
    void OnGameEnd() { ShowAllCharState(false); }

private:
    using Bars = std::array<host::Part<CharStateDisplay>, 3>;

    void OnClickIcon(CharStateDisplay& bar);
    void UpdateAllCharDisplayPos();
    ZeqCharacter* GetCharacterBoss() const;
    bool IsBossFight() const { return battle->GetBattle().isBossFight; }

    host::Ref<MainGameMgr> battle;
    host::Ref<CharStateDisplay> currentSelecting;
    /// Indexed by `Def::MainGameTeamLocator`.
    Bars charStateList{
        {{this, "PlayerTeam/Mid"}, {this, "PlayerTeam/Left"}, {this, "PlayerTeam/Right"}}};
    Bars charStateList_enemy{
        {{this, "EnemyTeam/Mid"}, {this, "EnemyTeam/Left"}, {this, "EnemyTeam/Right"}}};
    /// Never visible, because no battle in the game has a boss.
    host::Part<CharStateDisplay> bossState_enemy{this, "EnemyTeam/Boss"};
};

}  // namespace ruvo
