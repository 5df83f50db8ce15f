#pragma once

#include <array>

#include "battle/hud/CharStateDisplay.h"
#include "battle/rules/flow/MainGameMgr.h"

namespace ruvo {

/// The bars of both teams, at their fixed places on the screen.
class CharacterGUI final : public host::Component {
public:
    /// Hides all bars.
    void Init(MainGameMgr& battle);
    void ShowAllCharState(bool isShow);
    /// A bar without a creature looks empty.
    void SetActiveAllCharState();
    /// With the creature's portrait and so many HP.
    void InitStateDisplay(const ZeqCharacter& c, float hp);

    CharStateDisplay& GetDisplay(const ZeqCharacter& c) const;
    CharStateDisplay& GetDisplay(Def::TeamSide side, Def::MainGameTeamLocator pos) const;

    /// A heal is a negative damage.
    void ChangeHpBarValue(const ZeqCharacter& c, float damage);
    /// To what it truly has.
    void ChangeHpBarValue(const ZeqCharacter& c);
    void AddOrUpdateBuffDisplay(const ZeqCharacter& c, const BattleDisplayBuff& buff);
    void RemoveCharState(const ZeqCharacter& c);
    /// Aims at an enemy, or no longer at it.
    void DoSelectCharacter(ZeqCharacter& c);
    /// Marks the chosen enemy, or none.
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
    /// By `Def::MainGameTeamLocator`.
    Bars charStateList{
        {{this, "PlayerTeam/Mid"}, {this, "PlayerTeam/Left"}, {this, "PlayerTeam/Right"}}};
    Bars charStateList_enemy{
        {{this, "EnemyTeam/Mid"}, {this, "EnemyTeam/Left"}, {this, "EnemyTeam/Right"}}};
    /// Never seen, since no record says who is a boss.
    host::Part<CharStateDisplay> bossState_enemy{this, "EnemyTeam/Boss"};
};

}  // namespace ruvo
