#pragma once

#include <array>

#include "battle/hud/CharStateDisplay.h"
#include "battle/rules/flow/MainGameMgr.h"

namespace ruvo {

/// The status displays of both teams' creatures.
class CharacterGUI final : public host::Component {
public:
    /// Connects the status displays to a battle. The displays stay hidden until
    /// `ShowAllCharState(true)` is called.
    void Init(MainGameMgr& battle);
    void ShowAllCharState(bool isVisible);
    /// Activates the status displays of occupied slots and deactivates the rest.
    void SetActiveAllCharState();
    /// Resets the creature's status display and sets its HP bar to `hp`.
    void InitStateDisplay(const ZeqCharacter& character, float hp);

    CharStateDisplay& GetDisplay(const ZeqCharacter& character) const;
    CharStateDisplay& GetDisplay(Def::TeamSide side, Def::MainGameTeamLocator slot) const;

    /// Subtracts `damage` from the displayed HP. Pass a negative value for healing.
    void ChangeHpBarValue(const ZeqCharacter& character, float damage);
    /// Syncs the HP bar with the creature's actual HP.
    void ChangeHpBarValue(const ZeqCharacter& character);
    void AddOrUpdateBuffDisplay(const ZeqCharacter& character, const BattleDisplayBuff& buff);
    void RemoveCharState(const ZeqCharacter& character);
    /// Targets an enemy, or a random one if this enemy is already targeted.
    void DoSelectCharacter(ZeqCharacter& character);
    /// Highlights the targeted enemy's status display. Pass null to clear the highlight.
    void UpdateSelectTarget(const ZeqCharacter* character);
    void OnGameEnd() { ShowAllCharState(false); }

private:
    using StatusDisplays = std::array<host::Part<CharStateDisplay>, 3>;

    void OnClickIcon(CharStateDisplay& display);
    void UpdateAllCharDisplayPos();
    ZeqCharacter* GetCharacterBoss() const;
    bool IsBossFight() const { return gameMgr->GetBattle().isBossFight; }

    host::Ref<MainGameMgr> gameMgr;
    host::Ref<CharStateDisplay> currentSelecting;
    /// The status displays of the player's team, indexed by `Def::MainGameTeamLocator`.
    StatusDisplays charStateList{
        {{this, "PlayerTeam/Mid"}, {this, "PlayerTeam/Left"}, {this, "PlayerTeam/Right"}}};
    StatusDisplays charStateList_enemy{
        {{this, "EnemyTeam/Mid"}, {this, "EnemyTeam/Left"}, {this, "EnemyTeam/Right"}}};
    /// The boss's status display. Currently unused because no battle has a boss.
    host::Part<CharStateDisplay> bossState_enemy{this, "EnemyTeam/Boss"};
};

}  // namespace ruvo
