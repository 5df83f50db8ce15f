#include "battle/rules/flow/BattleStates.h"

#include "base/Log.h"
#include "base/Text.h"
#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/GameStateHandler.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "battle/rules/playback/BattleDisplayDetailDataGrenerater.h"
#include "creatures/model/Team.h"
#include "definitions/rows/Skills.h"

namespace ruvo {

void BattleStateBaseHandler::Enter() {
    isActive = true;
    enteredRound = mgr.GetBattle().currentRound;
    Active();
}

void BattleStateBaseHandler::OnFinish() {
    Log::Info(Format("[BattleStateBaseHandler] OnFinish {0}", isActive ? "True" : "False"));
    if (!std::exchange(isActive, false)) return;
    mgr.NextState();
}

void BattleStateOpeningHandler::Active() {
    mgr.Stage().PlayGameStartClip(mgr.ContinueWith([this] {
        for (auto* team : {&mgr.GetBattle().selfTeam, &mgr.GetBattle().enemyTeam}) {
            for (ZeqCharacter* character : team->GetNotDeadCharacters()) {
                mgr.DisplayUI().InitStateDisplay(*character, character->HP());
            }
        }
        mgr.DisplayUI().ShowAllCharState();
        OnFinish();
    }));
}

void BattleStateStartHandler::Active() {
    Battle& battle = mgr.GetBattle();
    start = {};
    for (auto* team : battle.Teams()) team->SetTeamOverrideTarget(nullptr);
    mgr.ReplaceDeadTarget(battle.LocalRandom());
    battle.buffMgr.ExecuteBuff(Def::SkillExecuteTime::RoundStart, nullptr);
    // There is no QTE unless the server sends one.
    if (battle.IsRealTime()) mgr.BattleQTEManager().SetPvpQTE(0, 0);
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_init_finish,
                                                    C2SBattleInitFinish::Build());
    if (start.Reach(Def::TeamSide::Player)) ShowRound();
}

void BattleStateStartHandler::OnReceivePacket(const BattlePacket& packet) {
    const auto* message = std::get_if<MPBattleStart>(&packet.body);
    if (message && message->qteData) {
        mgr.BattleQTEManager().SetPvpQTE(message->qteData->qteID, message->qteData->rewardID);
    }
    OnInitFinish();
}

void BattleStateStartHandler::OnInitFinish() {
    if (start.Reach(Def::TeamSide::Enemy)) ShowRound();
}

void BattleStateStartHandler::ShowRound() {
    mgr.Stage().PlayBanner(BattleBanner::Start, mgr.ContinueWith([this] { OnFinish(); }));
}

// Tapping

void BattleStateTapHandler::Prepare() {
    isCountDownStart = false;
    mgr.gameTimer.SetHandlerMgr(this);
    mgr.gameTimer.ResetTimer();
    mgr.GetBattle().ballRecordMgr.Clear();
    mgr.SkillMgr().Clear();
}

void BattleStateTapHandler::StartCountDown() {
    isCountDownStart = true;
    mgr.IsAuto() ? mgr.gameTimer.SkipTime() : mgr.gameTimer.CountDownStart();
}

void BattleStateTapHandler::OnReceiveBallInput(const BattleBallData& ball) {
    if (!IsCountDownStart()) return;
    mgr.GetBattle().ballRecordMgr.Add(ball.ballId);
    OnBallTapped(ball);
}

void BattleStateTapHandler::OnTimeEnd() {
    if (IsActive() && std::exchange(isCountDownStart, false)) OnTapsEnd();
}

// QTE

float BattleStateQTEHandler::GetCountDownTime() {
    return mgr.BattleQTEManager().GetQTEDuration();
}

void BattleStateQTEHandler::Active() {
    tapsEnd = result = {};
    Prepare();
    const auto speciesOf = [](const ZeqCharacterControlManager& team) {
        const FieldCharacters living = team.GetNotDeadCharacters();
        return living.empty() ? 0 : living[0]->PetID();
    };
    const Battle& battle = mgr.GetBattle();
    mgr.DisplayUI().QTEGroup_PlayShowAnim(
        mgr.BattleQTEManager().CurrentBattleQTEID(), speciesOf(battle.selfTeam),
        speciesOf(battle.enemyTeam), mgr.ContinueWith([this] {
            mgr.DisplayUI().StartReadyCounter(mgr.ContinueWith([this] { StartCountDown(); }));
        }));
}

void BattleStateQTEHandler::OnBallTapped(const BattleBallData& ball) {
    mgr.BattleQTEManager().OnBallClick(ball, mgr.gameTimer.TimeLeft());
}

void BattleStateQTEHandler::OnTapsEnd() {
    const int32_t score = mgr.BattleQTEManager().GetQTEFinalScore();
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_qte_input,
                                                    C2SPvpQTEInputEnd::Build(score));
    if (tapsEnd.Reach(Def::TeamSide::Player)) ShowResult();
}

void BattleStateQTEHandler::OnReceivePacket(const BattlePacket& packet) {
    if (const auto* score = std::get_if<MPPvpQTEInputEnd>(&packet.body)) {
        OnReceiveInputEnd(score->enemyScore);
    } else {
        OnReceiveResultEnd();
    }
}

void BattleStateQTEHandler::OnReceiveInputEnd(int32_t enemyScore) {
    mgr.BattleQTEManager().currentEnemyScore = enemyScore;
    if (tapsEnd.Reach(Def::TeamSide::Enemy)) ShowResult();
}

void BattleStateQTEHandler::OnReceiveResultEnd() {
    if (result.Reach(Def::TeamSide::Enemy)) OnFinish();
}

void BattleStateQTEHandler::OnRivalLeft() {
    OnReceiveInputEnd(0);
    OnReceiveResultEnd();
}

void BattleStateQTEHandler::ShowResult() {
    BattleQTEMgr& qte = mgr.BattleQTEManager();
    const QTEResult outcome =
        qte.OnQTEFinish(mgr.IsAuto(), mgr.CurrentGameHandler().IsEnemyDisconnected());
    Log::Info(Format("QTE Result======{0}", static_cast<int32_t>(outcome)));
    const auto winner = outcome == QTEResult::Win ? Def::TeamSide::Player : Def::TeamSide::Enemy;
    std::optional<QTESkillGroup> skill;
    if (outcome != QTEResult::Draw) {
        skill = CreateQTESkillGroupData(mgr.GetBattle(), qte.GetTriggeredSkillID(), winner);
    }
    mgr.DisplayUI().HideUI();
    mgr.DisplayUI().QTEGroup_ShowResult(outcome, qte.CurrentBattleQTEResultID(),
                                        skill ? qte.GetTriggeredSkillID() : 0,
                                        mgr.ContinueWith([this, skill] { PlaySkill(skill); }));
}

void BattleStateQTEHandler::PlaySkill(const std::optional<QTESkillGroup>& skill) {
    if (!skill) return End();
    mgr.PlayRecord(
        BattleDisplayDetailDataGrenerater::ExecuteQTE(mgr.GetBattle(), skill->group, skill->type),
        [this] {
            mgr.GetBattle().CheckGameOver();
            End();
        });
}

void BattleStateQTEHandler::End() {
    mgr.DisplayUI().QTEGroup_Hide();
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_qte_finish,
                                                    C2SPvpQTEResultEnd::Build());
    if (result.Reach(Def::TeamSide::Player)) OnFinish();
}

// Commands

float BattleStateInputHandler::GetCountDownTime() {
    return mgr.GetBattle().data.GetGMSetting("CommandEntryTime");
}

void BattleStateInputHandler::Active() {
    tapsEnd = {};
    // The target may have died during the QTE.
    mgr.ReplaceDeadTarget(mgr.GetBattle().localRandom);
    Prepare();
    // The QTE may also have decided the battle. In a duel, the server still expects every step.
    if (mgr.GetBattle().IsGameEnd()) return mgr.GetBattle().IsRealTime() ? OnTapsEnd() : OnFinish();
    mgr.DisplayUI().ShowInput(mgr.ContinueWith([this] {
        mgr.GetServices().OnInputShown();
        mgr.DisplayUI().StartReadyCounter(mgr.ContinueWith([this] {
            if (mgr.GetServices().IsTutorialFinished()) return StartCountDown();
            isCountDownStart = true;
            mgr.GetServices().HandleInput_CountDownStart(mgr.gameTimer);
        }));
    }));
}

void BattleStateInputHandler::OnBallTapped(const BattleBallData& ball) {
    Battle& battle = mgr.GetBattle();
    battle.feverMgr.OnReceiveBallInput(ball.ballId);
    battle.battleClearMgr.AddCurrentCount(ClearType::kLimitBallKillAll, 1);
}

void BattleStateInputHandler::OnRecordFull(const std::vector<int32_t>& record) {
    if (!IsCountDownStart()) return;
    const auto skills = mgr.SkillDetectMgr().DetectSkill(record);
    const float time = mgr.gameTimer.TimeLeft();
    const auto combo = static_cast<int32_t>(skills.size());
    mgr.SkillMgr().OnDetectSkill(skills, time);
    mgr.GetBattle().combos.AddActionCombo(combo);
    mgr.DisplayUI().OnActionComboChange(combo);

    std::vector<int32_t> ids;
    for (const RuvoSkillData* skill : skills) ids.push_back(skill->id);
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_skill,
                                                    C2SPvpInputSkill::Build(ids, time));
}

void BattleStateInputHandler::OnActiveSkill(Def::TeamSide from, const RuvoSkillData& skill) {
    const SkillTypeData& type = skill.SkillType();
    const auto playersSide =
        from == Def::TeamSide::Player ? Def::SkillBuffTarget::Self : Def::SkillBuffTarget::Target;
    if (type.targetSide != playersSide) return;
    const bool isForBoard = type.type == Def::SkillType::BallPool;
    if (!isForBoard && type.type != Def::SkillType::Special) return;
    Battle& battle = mgr.GetBattle();
    battle.buffMgr.AddBuff(Def::SkillAddTime::Input, skill, nullptr);
    if (isForBoard && battle.ballPoolManager.OnActiveSkill(skill)) {
        mgr.DisplayUI().OnBallPoolBuffAdd(skill);
    }
}

void BattleStateInputHandler::OnTapsEnd() {
    mgr.GetServices().OnInputEnd();
    Battle& battle = mgr.GetBattle();
    battle.ballRecordMgr.Clear();
    battle.combos.CalculateRoundCombo();
    BattleFeverMgr& fever = battle.feverMgr;
    const int32_t damage = fever.WasActivatedThisRound() ? fever.CalculateFeverDamage() : 0;
    fever.StopFever();
    const auto slot = static_cast<int32_t>(battle.selfTeam.GetTarget()->CurrentLocator());
    sentRound = battle.currentRound;
    mgr.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_fever,
                                                    C2SPvpInputEnd::Build(damage, slot));
    if (tapsEnd.Reach(Def::TeamSide::Player)) OnFinish();
}

bool BattleStateInputHandler::IsInputSent() const {
    return sentRound == mgr.GetBattle().currentRound;
}

void BattleStateInputHandler::OnReceiveInputEnd(int32_t enemyFever) {
    mgr.GetBattle().feverMgr.feverDamage_Enemy = enemyFever;
    if (tapsEnd.Reach(Def::TeamSide::Enemy)) OnFinish();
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

// End of the round

void BattleStateRefillHandler::Active() {
    std::vector<ZeqCharacter*> dead;
    deadID.clear();
    for (ZeqCharacter* character : mgr.GetBattle().enemyTeam.GetAllDeadCharacters()) {
        if (!mgr.HasBody(*character)) continue;
        dead.push_back(character);
        deadID.insert(character->BattleUID());
    }
    for (ZeqCharacter* character : dead) {
        mgr.Stage().FadeOut(*character, [this, battle = host::Ref(&mgr), character] {
            if (battle && IsActive()) OnCharDeadAnimEnd(*character);
        });
    }
    if (dead.empty()) FillTeam();
}

void BattleStateRefillHandler::OnCharDeadAnimEnd(ZeqCharacter& character) {
    if (deadID.erase(character.BattleUID()) == 0) return;
    mgr.RemoveCharState(character);
    if (deadID.empty()) FillTeam();
}

void BattleStateRefillHandler::FillTeam() {
    if (mgr.GetBattle().IsRealTime()) return OnFinish();
    ZeqCharacterControlManager& enemyTeam = mgr.GetBattle().enemyTeam;
    enemyTeam.CleanDeadTeamCharacter();
    while (enemyTeam.FillEnermy()) {
    }
    OnFinish();
}

}  // namespace ruvo
