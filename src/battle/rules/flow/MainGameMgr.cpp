#include "battle/rules/flow/MainGameMgr.h"

#include <stdexcept>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/PVPNetworkGameStateHandler.h"
#include "creatures/model/Team.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Skills.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

/// The state that a message of the server is for.
MainGameMgr::GameState StateOf(InnerGamePacketType protocol) {
    using enum MainGameMgr::GameState;
    switch (protocol) {
        case InnerGamePacketType::kGameBattleStart:
            return RoundStart;
        case InnerGamePacketType::kGamePvpQTEInputEndResponse:
        case InnerGamePacketType::kGamePvpQTEResultEndResponse:
            return QTE;
        default:
            return Input;
    }
}

}  // namespace

MainGameMgr::Running::Running(const BattleSetup& setup, const Partners& partners)
    : battle(Service<StaticDataContainer>(), setup),
      partners(partners),
      skillDetectMgr(battle.data, setup.playerData),
      skillMgr(battle.data, setup.enemyData),
      qteMgr(battle, skillDetectMgr),
      robot(battle, Def::TeamSide::Enemy, setup.ai),
      playerRobot(battle, Def::TeamSide::Player, battle.data.GetStaticPlayerAI()) {}

MainGameMgr::Running::~Running() = default;

void MainGameMgr::Init(const BattleSetup& setup, const Partners& partners) {
    if (running) throw std::logic_error("The battle has begun already.");
    running = std::make_unique<Running>(setup, partners);

    Battle& battle = GetBattle();
    if (battle.IsRealTime()) {
        running->gameStateHandler = std::make_unique<PVPNetworkGameStateHandler>(*this);
    } else {
        running->gameStateHandler = std::make_unique<PVEGameStateHandler>(*this);
    }
    speedUp = Outside().ActiveBattleSpeedUp();
    isAuto = !battle.IsRealTime() && Outside().IsTutorialFinished() && Outside().BattleAuto();
    gameTimer.SetHandlerUI(&DisplayUI());
    for (auto* team : battle.Teams()) ListenTo(*team);
    ListenToInput();
    battle.ballPoolManager.Init([this] { return Outside().GetInitBallPool(); });
    Stage().Init(battle, setup.backgroundId);
    DisplayUI().Init(*this);
    if (CurrentGameHandler().IsEnemyDisconnected()) DisplayUI().TellRivalLeft();
    DisplayUI().UpdateRound(battle.currentRound, battle.maxRound);
    SetGameState(GameState::Opening);
}

void MainGameMgr::ListenTo(ZeqCharacterControlManager& team) {
    auto& subscriptions = running->subscriptions;
    subscriptions.push_back(team.OnCharacterFill.Subscribe([this](ZeqCharacter& character) {
        if (std::exchange(GetBattle().isBossFight, character.IsBoss()) != character.IsBoss()) {
            DisplayUI().ShowAllCharState();
        }
        Stage().Fill(character);
        DisplayUI().InitStateDisplay(character, character.HP());
    }));
    // The bar of a fallen enemy stays until its body has gone.
    subscriptions.push_back(team.OnCharacterDead.Subscribe([this](ZeqCharacter& character) {
        if (character.TeamSide() == Def::TeamSide::Player) RemoveCharState(character);
    }));
    subscriptions.push_back(team.OnCharacaterResurrect.Subscribe([this](ZeqCharacter& character) {
        HasBody(character) ? Stage().Resurrect(character) : Stage().Fill(character);
        // The bar fills when the skill that has revived it is shown.
        if (running->withoutBar.erase(&character) > 0) DisplayUI().InitStateDisplay(character, 0);
    }));
}

void MainGameMgr::ListenToInput() {
    auto& subscriptions = running->subscriptions;
    subscriptions.push_back(GetBattle().ballRecordMgr.OnRecordFull.Subscribe(
        [this](const std::vector<int32_t>& record) { input.OnRecordFull(record); }));
    subscriptions.push_back(
        SkillMgr().OnActiveSkill.Subscribe([this](Def::TeamSide from, const RuvoSkillData& skill) {
            input.OnActiveSkill(from, skill);
        }));
}

void MainGameMgr::RemoveCharState(ZeqCharacter& character) {
    running->withoutBar.insert(&character);
    DisplayUI().RemoveCharState(character);
}

bool MainGameMgr::HasBody(const ZeqCharacter& character) const {
    return character.TeamSide() == Def::TeamSide::Player ||
           !running->withoutBar.contains(&character);
}

void MainGameMgr::OnFrame() {
    if (!running || isEnded) return;
    const auto& clock = Service<host::Clock>();
    CurrentGameHandler().OnFrame(clock.UnscaledDeltaTime());
    GetBattle().feverMgr.Update(clock.DeltaTime());
    gameTimer.Update(clock.DeltaTime());
}

void MainGameMgr::OnInstanceDestroyed() {
    Service<host::Clock>().SetTimeScale(1);
}

// The course

void MainGameMgr::SetGameState(GameState state) {
    currentGameState = state;
    UpdateTimeScale();
    HandlerOf(state).Enter();

    auto& early = running->earlyPackets;
    for (std::size_t i = 0; i < early.size();) {
        if (StateOf(early[i].protocol) != state) {
            ++i;
            continue;
        }
        const BattlePacket packet = std::move(early[i]);
        early.erase(early.begin() + static_cast<std::ptrdiff_t>(i));
        OnReceivePacket(packet);
    }
}

void MainGameMgr::NextState() {
    using enum GameState;
    constexpr const char* names[] = {"Opening", "RoundStart",          "QTE",    "OneTimeSkill",
                                     "Input",   "AttackPlaybackStart", "Result", "FillCharacter"};
    Log::Info(Format("NextState:{0}", names[static_cast<std::size_t>(currentGameState)]));
    const GameState input = GetBattle().currentRound == 1 ? OneTimeSkill : Input;
    switch (currentGameState) {
        case Opening:
            return SetGameState(RoundStart);
        case RoundStart:
            return SetGameState(BattleQTEManager().ActiveQTE() ? QTE : input);
        case QTE:
            return SetGameState(input);
        case OneTimeSkill:
            return SetGameState(Input);
        case Input:
            return SetGameState(AttackPlaybackStart);
        case AttackPlaybackStart:
            return SetGameState(FillCharacter);
        case FillCharacter:
            Start(EndRound());
            return;
        case Result:
            return SendRoundNext();
    }
}

void MainGameMgr::Cheer() {
    const Battle& battle = GetBattle();
    if (battle.Result() != Battle::ResultState::Victory) return;
    for (ZeqCharacter* character : battle.selfTeam.GetNotDeadCharacters()) {
        Stage().PlayWin(*character);
    }
}

host::Routine MainGameMgr::EndRound() {
    Cheer();
    co_await host::Seconds(2);
    NextRound();
    GetBattle().CheckGameOver();
    SendRoundNext();
    if (!GetBattle().IsGameEnd()) SetGameState(GameState::RoundStart);
}

void MainGameMgr::NextRound() {
    Battle& battle = GetBattle();
    battle.missions.roundCount = battle.currentRound++;
    running->earlyPackets.clear();
    DisplayUI().UpdateRound(battle.currentRound, battle.maxRound);
}

void MainGameMgr::SendRoundNext() {
    std::vector<int32_t> hp;
    using enum Def::MainGameTeamLocator;
    for (const auto slot : {Mid, Left, Right}) {
        const ZeqCharacter* character = GetBattle().selfTeam.GetCharacterByPos(slot);
        hp.push_back(character ? Truncate(character->HP()) : 0);
    }
    CurrentGameHandler().OnMainGameStateChanged(NetState::net_next_round,
                                                C2SBattleRoundNext::Build(hp));
}

bool MainGameMgr::IsWaitingForServer() const {
    if (!IsRunning()) return false;
    const BattleStateBaseHandler& handler = HandlerOf(currentGameState);
    return CurrentGameHandler().IsEndReported() || (handler.IsActive() && handler.IsWaiting());
}

void MainGameMgr::OnReceivePacket(const BattlePacket& packet) {
    if (!running) return;
    BattleStateBaseHandler& handler = HandlerOf(StateOf(packet.protocol));
    if (handler.IsActive()) {
        handler.OnReceivePacket(packet);
    } else if (handler.EnteredRound() != GetBattle().currentRound && !isEnded) {
        running->earlyPackets.push_back(packet);
    }
}

void MainGameMgr::OnRivalLeft() {
    if (isEnded) return;
    DisplayUI().TellRivalLeft();
    BattleStateBaseHandler& handler = HandlerOf(currentGameState);
    if (handler.IsActive()) handler.OnRivalLeft();
}

void MainGameMgr::PlayRecord(BattleDisplayDetailData record, Callback onEnd) {
    Stage().Play(std::move(record), Then([this, onEnd = std::move(onEnd)] {
                     for (auto* team : GetBattle().Teams()) {
                         for (ZeqCharacter* character : team->GetAllDeadCharacters()) {
                             if (HasBody(*character)) Stage().PlayDead(*character);
                         }
                     }
                     onEnd();
                 }));
}

BattleActionMgr::Batches MainGameMgr::ComputerInput(Def::TeamSide side) {
    if (!Outside().IsTutorialFinished() || Outside().DebugStopAI()) return {};
    if (side == Def::TeamSide::Enemy) return running->robot.GetInputV2(gameTimer.TotalTime(), 0);
    // It aims by itself.
    DisplayUI().UpdateSelectTarget(nullptr);
    return running->playerRobot.GetInputV2(gameTimer.TotalTime(), Outside().DrawStartOffset());
}

// The player

void MainGameMgr::UpdateTimeScale() {
    const bool isFast = speedUp && currentGameState == GameState::AttackPlaybackStart;
    currentTimeScale = isFast ? Def::BattlePlaybackSpeedUp : 1;
    if (!isPause) Service<host::Clock>().SetTimeScale(currentTimeScale);
}

void MainGameMgr::PauseGame(bool pause) {
    if (GetBattle().IsRealTime() || !Outside().MayPause()) return;
    isPause = pause;
    const float timeScale = GetBattle().IsGameEnd() ? 1 : currentTimeScale;
    Service<host::Clock>().SetTimeScale(pause ? 0 : timeScale);
}

void MainGameMgr::QuitGame() {
    Battle& battle = GetBattle();
    if (battle.IsRealTime()) return;
    // What is decided comes to its result, which waits for the end of the pause.
    if (battle.IsGameEnd()) return PauseGame(false);
    currentGameState = GameState::Result;
    UpdateTimeScale();
    battle.Retire();
    CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_retire, {});
}

void MainGameMgr::TriggerAuto(bool value) {
    if (GetBattle().IsRealTime()) return;
    isAuto = value;
    Outside().SetBattleAuto(value);
}

void MainGameMgr::TriggerSpeedUp(bool value) {
    speedUp = value;
    Outside().SetActiveBattleSpeedUp(value);
    UpdateTimeScale();
}

void MainGameMgr::TriggerSlowDown(bool value) {
    if (!isPause) Service<host::Clock>().SetTimeScale(value ? 0.2f : 1);
}

void MainGameMgr::OnReceiveBallInput(int32_t uid, Vector2 screenPos) {
    Battle& battle = GetBattle();
    const BattleBallData* found = battle.ballPoolManager.GetCurrentBall(uid);
    if (!found || !Outside().IsClickCorrectBall(*found)) return;
    const BattleBallData ball = *found;
    // Outside of the command time its fever would be lost.
    const bool isCommandTime = currentGameState == GameState::Input && input.IsCountDownStart();
    if (ball.IsFever() && !(isCommandTime && battle.feverMgr.IsReady())) return;
    battle.ballPoolManager.OnBallClick(uid);
    DisplayUI().OnBallEffect(ball, screenPos);
    if (ball.IsFever()) {
        battle.feverMgr.ActiveFever();
    } else {
        HandlerOf(currentGameState).OnReceiveBallInput(ball);
    }
}

void MainGameMgr::LeaveFallenTarget(RandomMgr& random) {
    ZeqCharacterControlManager& team = GetBattle().selfTeam;
    if (!team.GetTarget()->IsDead()) return;
    team.SetRandomTarget(random);
    DisplayUI().UpdateSelectTarget(nullptr);
}

bool MainGameMgr::OnSelectTargetChange(ZeqCharacter& character, bool isSelect) {
    Battle& battle = GetBattle();
    if (character.IsDead() || (battle.IsRealTime() && input.IsSent())) return false;
    if (isSelect) {
        battle.selfTeam.SetTeamTarget(&character);
    } else {
        battle.selfTeam.SetRandomTarget(battle.OneSidedRandom());
    }
    DisplayUI().UpdateSelectTarget(isSelect ? &character : nullptr);
    return true;
}

void MainGameMgr::OnContinue() {
    for (ZeqCharacter* character : GetBattle().selfTeam.AllCharacters()) {
        character->OnResurrect(character->MaxHP());
        DisplayUI().ChangeHpBarValue(*character);
    }
    SendRoundNext();
}

// The end

void MainGameMgr::OnGameEnd(const BattleReward& reward) {
    if (!running || isEnded) return;
    isEnded = true;
    PauseGame(false);
    StopRoutines();
    for (auto* handler : handlers) handler->Stop();
    gameTimer.OnGameEnd();
    DisplayUI().OnGameEnd();
    Stage().OnGameEnd();

    const Battle& battle = GetBattle();
    const bool isWin = battle.Result() == Battle::ResultState::Victory;
    const bool isDraw = !isWin && battle.Result() != Battle::ResultState::Defeat;
    BattleResultData data;
    data.items = reward.firstItems;
    data.items.insert(data.items.end(), reward.fixedItems.begin(), reward.fixedItems.end());
    data.deltaCoin = reward.money;
    data.deltaGem = reward.gem;
    data.deltaExp = reward.exp;
    data.deltaTrophies = reward.trophies;
    data.ruvoExp = reward.ruvoExp;
    data.isWin = isWin;
    data.isDraw = isDraw;
    if (isWin) data.rewardMask = battle.MissionRewardMask();
    if (data.ruvoExp.empty()) {
        for (const ZeqCharacter* character : battle.selfTeam.AllCharacters()) {
            data.ruvoExp.push_back({character->UID(), 0, 0});
        }
    }
    Outside().OnGameEnd(data);
    Cheer();
    const auto banner = isWin    ? BattleBanner::Victory
                        : isDraw ? BattleBanner::Draw
                                 : BattleBanner::Lose;
    Stage().PlayGameEndClip(Then([this, banner, data = std::move(data)] {
        Stage().PlayBanner(banner, Then([this, data] { DisplayUI().ShowResult(data); }));
    }));
}

}  // namespace ruvo
