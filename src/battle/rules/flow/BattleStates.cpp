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
    lastEnteredRound = game.GetBattle().currentRound;
    Active();
}

void BattleStateBaseHandler::OnFinish() {
    Log::Info(Format("[BattleStateBaseHandler] OnFinish {0}", isActive ? "True" : "False"));
    if (!std::exchange(isActive, false)) return;
    game.NextState();
}

void BattleStateOpeningHandler::Active() {
    game.GetStage().PlayGameStartClip(game.CreateContinuation([this] {
        for (auto* team : {&game.GetBattle().selfTeam, &game.GetBattle().enemyTeam}) {
            for (ZeqCharacter* character : team->GetNotDeadCharacters()) {
                game.GetUI().InitStateDisplay(*character, character->HP());
            }
        }
        game.GetUI().ShowAllCharState();
        OnFinish();
    }));
}

void BattleStateStartHandler::Active() {
    Battle& battle = game.GetBattle();
    start = {};
    for (auto* team : battle.Teams()) team->SetTeamOverrideTarget(nullptr);
    game.ReplaceDeadTarget(battle.LocalRandom());
    battle.buffMgr.ExecuteBuff(Def::SkillExecuteTime::RoundStart, nullptr);
    // There is no QTE unless the server sends one.
    if (battle.IsRealTime()) game.BattleQTEManager().SetPvpQTE(0, 0);
    game.CurrentGameHandler().OnMainGameStateChanged(NetState::net_init_finish,
                                                     C2SBattleInitFinish::Build());
    if (start.MarkArrived(Def::TeamSide::Player)) ShowRound();
}

void BattleStateStartHandler::OnReceivePacket(const BattlePacket& packet) {
    const auto* message = std::get_if<MPBattleStart>(&packet.body);
    if (message && message->qteData) {
        game.BattleQTEManager().SetPvpQTE(message->qteData->qteID, message->qteData->rewardID);
    }
    OnInitFinish();
}

void BattleStateStartHandler::OnInitFinish() {
    if (start.MarkArrived(Def::TeamSide::Enemy)) ShowRound();
}

void BattleStateStartHandler::ShowRound() {
    game.GetStage().PlayBanner(BattleBanner::Start,
                               game.CreateContinuation([this] { OnFinish(); }));
}

// Tapping

void BattleStateTapHandler::Prepare() {
    isCountDownStart = false;
    game.gameTimer.SetHandlerMgr(this);
    game.gameTimer.ResetTimer();
    game.GetBattle().ballRecordMgr.Clear();
    game.SkillMgr().Clear();
}

void BattleStateTapHandler::StartCountDown() {
    isCountDownStart = true;
    game.IsAutoBattle() ? game.gameTimer.SkipTime() : game.gameTimer.CountDownStart();
}

void BattleStateTapHandler::OnReceiveBallInput(const BattleBallData& ball) {
    if (!IsCountDownRunning()) return;
    game.GetBattle().ballRecordMgr.AddBall(ball.ballId);
    OnBallTapped(ball);
}

void BattleStateTapHandler::OnTimeEnd() {
    if (IsActive() && std::exchange(isCountDownStart, false)) OnInputEnd();
}

// QTE

float BattleStateQTEHandler::GetCountDownTime() {
    return game.BattleQTEManager().GetQTEDuration();
}

void BattleStateQTEHandler::Active() {
    inputEnd = result = {};
    Prepare();
    const auto getFirstSpecies = [](const ZeqCharacterControlManager& team) {
        const FieldCharacters living = team.GetNotDeadCharacters();
        return living.empty() ? 0 : living[0]->PetID();
    };
    const Battle& battle = game.GetBattle();
    game.GetUI().QTEGroup_PlayShowAnim(
        game.BattleQTEManager().CurrentBattleQTEID(), getFirstSpecies(battle.selfTeam),
        getFirstSpecies(battle.enemyTeam), game.CreateContinuation([this] {
            game.GetUI().StartReadyCounter(game.CreateContinuation([this] { StartCountDown(); }));
        }));
}

void BattleStateQTEHandler::OnBallTapped(const BattleBallData& ball) {
    game.BattleQTEManager().OnBallClick(ball, game.gameTimer.TimeLeft());
}

void BattleStateQTEHandler::OnInputEnd() {
    const int32_t score = game.BattleQTEManager().GetQTEFinalScore();
    game.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_qte_input,
                                                     C2SPvpQTEInputEnd::Build(score));
    if (inputEnd.MarkArrived(Def::TeamSide::Player)) ShowResult();
}

void BattleStateQTEHandler::OnReceivePacket(const BattlePacket& packet) {
    if (const auto* score = std::get_if<MPPvpQTEInputEnd>(&packet.body)) {
        OnReceiveInputEnd(score->enemyScore);
    } else {
        OnOpponentFinished();
    }
}

void BattleStateQTEHandler::OnReceiveInputEnd(int32_t enemyScore) {
    game.BattleQTEManager().currentEnemyScore = enemyScore;
    if (inputEnd.MarkArrived(Def::TeamSide::Enemy)) ShowResult();
}

void BattleStateQTEHandler::OnOpponentFinished() {
    if (result.MarkArrived(Def::TeamSide::Enemy)) OnFinish();
}

void BattleStateQTEHandler::OnOpponentLeft() {
    OnReceiveInputEnd(0);
    OnOpponentFinished();
}

void BattleStateQTEHandler::ShowResult() {
    BattleQTEMgr& qte = game.BattleQTEManager();
    const QTEResult outcome =
        qte.OnQTEFinish(game.IsAutoBattle(), game.CurrentGameHandler().IsEnemyDisconnected());
    Log::Info(Format("QTE Result======{0}", static_cast<int32_t>(outcome)));
    const auto winner = outcome == QTEResult::Win ? Def::TeamSide::Player : Def::TeamSide::Enemy;
    std::optional<QTESkillGroup> skill;
    if (outcome != QTEResult::Draw) {
        skill = CreateQTESkillGroupData(game.GetBattle(), qte.GetTriggeredSkillID(), winner);
    }
    game.GetUI().HideUI();
    game.GetUI().QTEGroup_ShowResult(outcome, qte.CurrentBattleQTEResultID(),
                                     skill ? qte.GetTriggeredSkillID() : 0,
                                     game.CreateContinuation([this, skill] { PlaySkill(skill); }));
}

void BattleStateQTEHandler::PlaySkill(const std::optional<QTESkillGroup>& skill) {
    if (!skill) return End();
    game.PlayRecord(
        BattleDisplayDetailDataGrenerater::ExecuteQTE(game.GetBattle(), skill->group, skill->type),
        [this] {
            game.GetBattle().CheckGameOver();
            End();
        });
}

void BattleStateQTEHandler::End() {
    game.GetUI().QTEGroup_Hide();
    game.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_qte_finish,
                                                     C2SPvpQTEResultEnd::Build());
    if (result.MarkArrived(Def::TeamSide::Player)) OnFinish();
}

// Commands

float BattleStateInputHandler::GetCountDownTime() {
    return game.GetBattle().data.GetGMSetting("CommandEntryTime");
}

void BattleStateInputHandler::Active() {
    inputEnd = {};
    // The target may have died during the QTE.
    game.ReplaceDeadTarget(game.GetBattle().localRandom);
    Prepare();
    // The QTE may also have decided the battle. In a duel, the server still expects every step.
    if (game.GetBattle().IsGameEnd())
        return game.GetBattle().IsRealTime() ? OnInputEnd() : OnFinish();
    game.GetUI().ShowInputPanel(game.CreateContinuation([this] {
        game.GetServices().OnInputPanelShown();
        game.GetUI().StartReadyCounter(game.CreateContinuation([this] {
            if (game.GetServices().IsTutorialFinished()) return StartCountDown();
            isCountDownStart = true;
            game.GetServices().HandleInput_CountDownStart(game.gameTimer);
        }));
    }));
}

void BattleStateInputHandler::OnBallTapped(const BattleBallData& ball) {
    Battle& battle = game.GetBattle();
    battle.feverMgr.OnReceiveBallInput(ball.ballId);
    battle.battleClearMgr.AddCurrentCount(ClearType::kLimitBallKillAll, 1);
}

void BattleStateInputHandler::OnRecordFull(const std::vector<int32_t>& record) {
    if (!IsCountDownRunning()) return;
    const auto skills = game.SkillDetectMgr().DetectSkill(record);
    const float time = game.gameTimer.TimeLeft();
    const auto combo = static_cast<int32_t>(skills.size());
    game.SkillMgr().OnDetectSkill(skills, time);
    game.GetBattle().comboCounter.AddActionCombo(combo);
    game.GetUI().OnActionComboChange(combo);

    std::vector<int32_t> ids;
    for (const RuvoSkillData* skill : skills) ids.push_back(skill->id);
    game.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_skill,
                                                     C2SPvpInputSkill::Build(ids, time));
}

void BattleStateInputHandler::OnActiveSkill(Def::TeamSide from, const RuvoSkillData& skill) {
    const SkillTypeData& type = skill.SkillType();
    const auto playerTargetSide =
        from == Def::TeamSide::Player ? Def::SkillBuffTarget::Self : Def::SkillBuffTarget::Target;
    if (type.targetSide != playerTargetSide) return;
    const bool isBoardSkill = type.type == Def::SkillType::BallPool;
    if (!isBoardSkill && type.type != Def::SkillType::Special) return;
    Battle& battle = game.GetBattle();
    battle.buffMgr.AddBuff(Def::SkillAddTime::Input, skill, nullptr);
    if (isBoardSkill && battle.ballPoolMgr.OnActiveSkill(skill)) {
        game.GetUI().OnBallPoolBuffAdd(skill);
    }
}

void BattleStateInputHandler::OnInputEnd() {
    game.GetServices().OnInputEnd();
    Battle& battle = game.GetBattle();
    battle.ballRecordMgr.Clear();
    battle.comboCounter.CalculateRoundCombo();
    BattleFeverMgr& fever = battle.feverMgr;
    const int32_t damage = fever.WasActivatedThisRound() ? fever.CalculateFeverDamage() : 0;
    fever.StopFever();
    const auto slot = static_cast<int32_t>(battle.selfTeam.GetTarget()->CurrentLocator());
    lastSentRound = battle.currentRound;
    game.CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_fever,
                                                     C2SPvpInputEnd::Build(damage, slot));
    if (inputEnd.MarkArrived(Def::TeamSide::Player)) OnFinish();
}

bool BattleStateInputHandler::IsInputSent() const {
    return lastSentRound == game.GetBattle().currentRound;
}

void BattleStateInputHandler::OnReceiveInputEnd(int32_t enemyFever) {
    game.GetBattle().feverMgr.feverDamage_Enemy = enemyFever;
    if (inputEnd.MarkArrived(Def::TeamSide::Enemy)) OnFinish();
}

void BattleStateInputHandler::OnReceivePacket(const BattlePacket& packet) {
    if (const auto* skills = std::get_if<MPPvpInputSkill>(&packet.body)) {
        game.SkillMgr().OnDetectSkill_Enemy(skills->list.value_or(std::vector<int32_t>()),
                                            skills->time);
    } else if (const auto* end = std::get_if<MPPvpInputEnd>(&packet.body)) {
        game.GetBattle().enemyTeam.SetTeamTarget(
            static_cast<Def::MainGameTeamLocator>(end->target));
        OnReceiveInputEnd(end->feverValue);
    }
}

// End of the round

void BattleStateRefillHandler::Active() {
    std::vector<ZeqCharacter*> deadCharacters;
    deadID.clear();
    for (ZeqCharacter* character : game.GetBattle().enemyTeam.GetAllDeadCharacters()) {
        if (!game.IsBodyVisible(*character)) continue;
        deadCharacters.push_back(character);
        deadID.insert(character->BattleUID());
    }
    for (ZeqCharacter* character : deadCharacters) {
        game.GetStage().FadeOut(*character, [this, battle = host::Ref(&game), character] {
            if (battle && IsActive()) OnCharDeadAnimEnd(*character);
        });
    }
    if (deadCharacters.empty()) RefillEnemyTeam();
}

void BattleStateRefillHandler::OnCharDeadAnimEnd(ZeqCharacter& character) {
    if (deadID.erase(character.BattleUID()) == 0) return;
    game.RemoveCharState(character);
    if (deadID.empty()) RefillEnemyTeam();
}

void BattleStateRefillHandler::RefillEnemyTeam() {
    if (game.GetBattle().IsRealTime()) return OnFinish();
    ZeqCharacterControlManager& enemyTeam = game.GetBattle().enemyTeam;
    enemyTeam.CleanDeadTeamCharacter();
    while (enemyTeam.FillEnermy()) {
    }
    OnFinish();
}

}  // namespace ruvo
