#include "battle/rules/flow/BattleStates.h"

#include "battle/rules/flow/MainGameMgr.h"
#include "battle/rules/playback/BattleDisplayDetailDataGrenerater.h"

namespace ruvo {

void BattleStateBaseHandler::Enter() {
    isActive = true;
    enteredRound = mgr.GetBattle().currentRound;
    Active();
}

void BattleStateBaseHandler::OnFinish() {
    if (!std::exchange(isActive, false)) return;
    mgr.NextState();
}

void BattleStateOpeningHandler::Active() {
    mgr.Stage().PlayGameStartClip(mgr.Then([this] {
        for (auto* team : {&mgr.GetBattle().selfTeam, &mgr.GetBattle().enemyTeam}) {
            for (ZeqCharacter* character : team->GetNotDeadCharacters()) {
                mgr.DisplayUI().InitStateDisplay(*character);
            }
        }
        mgr.DisplayUI().ShowAllCharState();
        OnFinish();
    }));
}

void BattleStateStartHandler::Active() {
    Battle& battle = mgr.GetBattle();
    for (auto* team : battle.Teams()) team->SetTeamOverrideTarget(nullptr);
    if (battle.selfTeam.GetTarget()->IsDead()) {
        battle.selfTeam.SetRandomTarget(battle.OneSidedRandom());
    }
    battle.buffMgr.ExecuteBuff(Def::SkillExecuteTime::RoundStart, nullptr);
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_init_finish,
                                                    C2SBattleInitFinish::Build());
}

void BattleStateStartHandler::OnReceivePacket(const BattlePacket& packet) {
    const auto* start = std::get_if<MPBattleStart>(&packet.body);
    const auto qte =
        start ? start->qteData.value_or(MPBattleStartQTEData()) : MPBattleStartQTEData();
    mgr.BattleQTEManager().SetPvpQTE(qte.qteID, qte.rewardID);
    OnInitFinish();
}

void BattleStateStartHandler::OnInitFinish() {
    mgr.Stage().PlayBanner(BattleBanner::Start, mgr.Then([this] { OnFinish(); }));
}

float BattleStateQTEHandler::GetCountDownTime() {
    return mgr.BattleQTEManager().GetQTEDuration();
}

void BattleStateQTEHandler::Active() {
    mgr.gameTimer.SetHandlerMgr(this);
    mgr.gameTimer.ResetTimer();
    mgr.SkillMgr().Clear();
    const auto speciesOf = [](const ZeqCharacterControlManager& team) {
        const Fielded living = team.GetNotDeadCharacters();
        return living.empty() ? 0 : living[0]->PetID();
    };
    const Battle& battle = mgr.GetBattle();
    mgr.DisplayUI().QTEGroup_PlayShowAnim(
        mgr.BattleQTEManager().CurrentBattleQTEID(), speciesOf(battle.selfTeam),
        speciesOf(battle.enemyTeam), mgr.Then([this] {
            mgr.DisplayUI().StartReadyCounter(mgr.Then([this] {
                mgr.IsAuto() ? mgr.gameTimer.SkipTime() : mgr.gameTimer.CountDownStart();
            }));
        }));
}

void BattleStateQTEHandler::OnTimeEnd() {
    if (!IsActive()) return;
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_qte_input,
                                                    C2SPvpQTEInputEnd::Build(0));
}

void BattleStateQTEHandler::OnQTEFinish(QTEResult outcome) {
    if (!IsActive()) return;
    const BattleQTEMgr& qte = mgr.BattleQTEManager();
    mgr.DisplayUI().HideUI();
    mgr.DisplayUI().QTEGroup_ShowResult(outcome, qte.CurrentBattleQTEResultID(),
                                        qte.GetTriggeredSkillID(),
                                        mgr.Then([this, outcome] { PlaySkill(outcome); }));
}

void BattleStateQTEHandler::PlaySkill(QTEResult outcome) {
    if (outcome == QTEResult::Draw) return End();
    Battle& battle = mgr.GetBattle();
    const auto winner = outcome == QTEResult::Win ? Def::TeamSide::Player : Def::TeamSide::Enemy;
    const auto skill =
        CreateQTESkillGroupData(battle, mgr.BattleQTEManager().GetTriggeredSkillID(), winner);
    if (!skill) return End();
    mgr.PlayRecord(BattleDisplayDetailDataGrenerater::ExecuteQTE(battle, skill->group, skill->type),
                   [this] {
                       mgr.GetBattle().CheckGameOver();
                       End();
                   });
}

void BattleStateQTEHandler::End() {
    mgr.DisplayUI().QTEGroup_Hide();
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_qte_finish,
                                                    C2SPvpQTEResultEnd::Build());
}

float BattleStateInputHandler::GetCountDownTime() {
    return mgr.GetBattle().data.GetGMSetting("CommandEntryTime");
}

void BattleStateInputHandler::Active() {
    isTimeOver = isRivalDone = false;
    mgr.gameTimer.SetHandlerMgr(this);
    mgr.gameTimer.ResetTimer();
    mgr.SkillMgr().Clear();
    mgr.DisplayUI().ShowInput(mgr.Then([this] {
        mgr.Outside().OnInputShown();
        mgr.DisplayUI().StartReadyCounter(mgr.Then([this] {
            if (!mgr.Outside().IsTutorialFinished()) {
                mgr.Outside().HandleInput_CountDownStart(mgr.gameTimer);
            } else if (mgr.IsAuto()) {
                mgr.gameTimer.SkipTime();
            } else {
                mgr.gameTimer.CountDownStart();
            }
        }));
    }));
}

void BattleStateInputHandler::OnTimeEnd() {
    if (!IsActive()) return;
    isTimeOver = true;
    Battle& battle = mgr.GetBattle();
    battle.combos.CalculateRoundCombo();
    const ZeqCharacter* target = battle.selfTeam.GetTarget();
    const auto slot = static_cast<int32_t>(target->CurrentLocator());
    const bool hasFever = battle.feverMgr.IsActivedThisRound(battle.currentRound);
    const int32_t fever = hasFever ? battle.feverMgr.FeverDamage_Player() : 0;
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_fever,
                                                    C2SPvpInputEnd::Build(fever, slot));
    if (isRivalDone) OnFinish();
}

void BattleStateInputHandler::OnReceiveInputEnd(int32_t enemyFever) {
    mgr.GetBattle().feverMgr.feverDamage_Enemy = enemyFever;
    isRivalDone = true;
    if (isTimeOver) OnFinish();
}

void BattleStateInputHandler::OnReceivePacket(const BattlePacket& packet) {
    if (const auto* skills = std::get_if<MPPvpInputSkill>(&packet.body)) {
        mgr.SkillMgr().OnDetectSkill_Enemy(skills->list.value_or(std::vector<int32_t>()),
                                           skills->time);
    } else if (const auto* end = std::get_if<MPPvpInputEnd>(&packet.body)) {
        mgr.GetBattle().enemyTeam.SetTeamTarget(static_cast<Def::MainGameTeamLocator>(end->target));
        OnReceiveInputEnd(end->feverValue);
    }
}

void BattleStateRefillHandler::Active() {
    const Fielded dead = mgr.GetBattle().enemyTeam.GetAllDeadCharacters();
    deadID.clear();
    for (const ZeqCharacter* character : dead) deadID.insert(character->BattleUID());
    for (ZeqCharacter* character : dead) {
        mgr.Stage().Destroy(*character, [this, battle = host::Ref(&mgr), character] {
            if (battle && IsActive()) OnCharDeadAnimEnd(*character);
        });
    }
    if (dead.empty()) FillTeam();
}

void BattleStateRefillHandler::OnCharDeadAnimEnd(ZeqCharacter& character) {
    if (deadID.erase(character.BattleUID()) == 0) return;
    mgr.DisplayUI().RemoveCharState(character);
    if (deadID.empty()) FillTeam();
}

void BattleStateRefillHandler::FillTeam() {
    ZeqCharacterControlManager& enemyTeam = mgr.GetBattle().enemyTeam;
    enemyTeam.CleanDeadTeamCharacter();
    while (enemyTeam.FillEnermy()) {
    }
    OnFinish();
}

}  // namespace ruvo
