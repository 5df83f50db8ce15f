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

/// Returns the state that handles the given type of server message.
MainGameMgr::GameState GetHandlingState(InnerGamePacketType protocol) {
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

MainGameMgr::RunningBattle::RunningBattle(const BattleSetup& setup,
                                          const Dependencies& dependencies)
    : battle(Service<StaticDataContainer>(), setup),
      dependencies(dependencies),
      skillDetectMgr(battle.data, setup.playerData),
      skillMgr(battle.data, setup.enemyData),
      qteMgr(battle, skillDetectMgr),
      robot(battle, Def::TeamSide::Enemy, setup.enemyAi),
      playerRobot(battle, Def::TeamSide::Player, battle.data.GetStaticPlayerAI()) {}

MainGameMgr::RunningBattle::~RunningBattle() = default;

void MainGameMgr::Init(const BattleSetup& setup, const Dependencies& dependencies) {
    if (runningBattle) throw std::logic_error("The battle has already started");
    runningBattle = std::make_unique<RunningBattle>(setup, dependencies);

    Battle& battle = GetBattle();
    if (battle.IsRealTime()) {
        runningBattle->gameStateHandler = std::make_unique<PVPNetworkGameStateHandler>(*this);
    } else {
        runningBattle->gameStateHandler = std::make_unique<PVEGameStateHandler>(*this);
    }
    speedUp = GetServices().ActiveBattleSpeedUp();
    isAuto =
        !battle.IsRealTime() && GetServices().IsTutorialFinished() && GetServices().BattleAuto();
    gameTimer.SetDisplay(&GetUI());
    for (auto* team : battle.Teams()) SubscribeToTeam(*team);
    SubscribeToInput();
    battle.ballPoolMgr.Init([this] { return GetServices().GetInitBallPool(); });
    GetStage().Init(battle, setup.backgroundId);
    GetUI().Init(*this);
    if (CurrentGameHandler().IsEnemyDisconnected()) GetUI().ShowOpponentLeftNotice();
    GetUI().UpdateRound(battle.currentRound, battle.maxRound);
    SetGameState(GameState::Opening);
}

void MainGameMgr::SubscribeToTeam(ZeqCharacterControlManager& team) {
    auto& subscriptions = runningBattle->subscriptions;
    subscriptions.push_back(team.OnCharacterFill.Subscribe([this](ZeqCharacter& character) {
        if (std::exchange(GetBattle().isBossFight, character.IsBoss()) != character.IsBoss()) {
            GetUI().ShowAllCharState();
        }
        GetStage().PlayEntrance(character);
        GetUI().InitStateDisplay(character, character.HP());
    }));
    // An enemy's status bar stays visible until the body has faded out.
    subscriptions.push_back(team.OnCharacterDead.Subscribe([this](ZeqCharacter& character) {
        if (character.TeamSide() == Def::TeamSide::Player) RemoveCharState(character);
    }));
    subscriptions.push_back(team.OnCharacaterResurrect.Subscribe([this](ZeqCharacter& character) {
        IsBodyVisible(character) ? GetStage().Resurrect(character)
                                 : GetStage().PlayEntrance(character);
        // The new bar starts at 0 HP and fills when the reviving skill is shown.
        if (runningBattle->charactersWithoutStatusBar.erase(&character) > 0)
            GetUI().InitStateDisplay(character, 0);
    }));
}

void MainGameMgr::SubscribeToInput() {
    auto& subscriptions = runningBattle->subscriptions;
    subscriptions.push_back(GetBattle().ballRecordMgr.OnRecordFull.Subscribe(
        [this](const std::vector<int32_t>& record) { input.OnRecordFull(record); }));
    subscriptions.push_back(
        SkillMgr().OnActiveSkill.Subscribe([this](Def::TeamSide from, const RuvoSkillData& skill) {
            input.OnActiveSkill(from, skill);
        }));
}

void MainGameMgr::RemoveCharState(ZeqCharacter& character) {
    runningBattle->charactersWithoutStatusBar.insert(&character);
    GetUI().RemoveCharState(character);
}

bool MainGameMgr::IsBodyVisible(const ZeqCharacter& character) const {
    return character.TeamSide() == Def::TeamSide::Player ||
           !runningBattle->charactersWithoutStatusBar.contains(&character);
}

void MainGameMgr::OnFrame() {
    if (!runningBattle || isEnded) return;
    const auto& clock = Service<host::Clock>();
    CurrentGameHandler().OnFrame(clock.UnscaledDeltaTime());
    GetBattle().feverMgr.Update(clock.DeltaTime());
    gameTimer.Update(clock.DeltaTime());
}

void MainGameMgr::OnInstanceDestroyed() {
    Service<host::Clock>().SetTimeScale(1);
}

// States and rounds

void MainGameMgr::SetGameState(GameState state) {
    currentGameState = state;
    UpdateTimeScale();
    GetHandler(state).Enter();

    auto& queuedPackets = runningBattle->queuedPackets;
    for (std::size_t i = 0; i < queuedPackets.size();) {
        if (GetHandlingState(queuedPackets[i].protocol) != state) {
            ++i;
            continue;
        }
        const BattlePacket packet = std::move(queuedPackets[i]);
        queuedPackets.erase(queuedPackets.begin() + static_cast<std::ptrdiff_t>(i));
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

void MainGameMgr::PlayWinAnimations() {
    const Battle& battle = GetBattle();
    if (battle.Result() != Battle::ResultState::Victory) return;
    for (ZeqCharacter* character : battle.selfTeam.GetNotDeadCharacters()) {
        GetStage().PlayWinAnimation(*character);
    }
}

host::Coroutine MainGameMgr::EndRound() {
    PlayWinAnimations();
    co_await host::Seconds(2);
    NextRound();
    GetBattle().CheckGameOver();
    SendRoundNext();
    if (!GetBattle().IsGameEnd()) SetGameState(GameState::RoundStart);
}

void MainGameMgr::NextRound() {
    Battle& battle = GetBattle();
    battle.missionProgress.roundCount = battle.currentRound++;
    runningBattle->queuedPackets.clear();
    GetUI().UpdateRound(battle.currentRound, battle.maxRound);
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
    const BattleStateBaseHandler& handler = GetHandler(currentGameState);
    return CurrentGameHandler().IsResultReported() ||
           (handler.IsActive() && handler.IsWaitingForOpponent());
}

void MainGameMgr::OnReceivePacket(const BattlePacket& packet) {
    if (!runningBattle) return;
    BattleStateBaseHandler& handler = GetHandler(GetHandlingState(packet.protocol));
    if (handler.IsActive()) {
        handler.OnReceivePacket(packet);
    } else if (handler.LastEnteredRound() != GetBattle().currentRound && !isEnded) {
        runningBattle->queuedPackets.push_back(packet);
    }
}

void MainGameMgr::OnOpponentLeft() {
    if (isEnded) return;
    GetUI().ShowOpponentLeftNotice();
    BattleStateBaseHandler& handler = GetHandler(currentGameState);
    if (handler.IsActive()) handler.OnOpponentLeft();
}

void MainGameMgr::PlayRecord(BattleDisplayDetailData record, Callback onEnd) {
    GetStage().Play(std::move(record), CreateContinuation([this, onEnd = std::move(onEnd)] {
                        for (auto* team : GetBattle().Teams()) {
                            for (ZeqCharacter* character : team->GetAllDeadCharacters()) {
                                if (IsBodyVisible(*character)) GetStage().PlayDead(*character);
                            }
                        }
                        onEnd();
                    }));
}

BattleActionMgr::Batches MainGameMgr::RunAI(Def::TeamSide side) {
    if (!GetServices().IsTutorialFinished() || GetServices().IsAIStopped()) return {};
    if (side == Def::TeamSide::Enemy)
        return runningBattle->robot.GetInputV2(gameTimer.TotalTime(), 0);
    // The AI chooses its own target.
    GetUI().UpdateSelectTarget(nullptr);
    return runningBattle->playerRobot.GetInputV2(gameTimer.TotalTime(),
                                                 GetServices().GetRandomCommandDelay());
}

// Player actions

void MainGameMgr::UpdateTimeScale() {
    const bool isFast = speedUp && currentGameState == GameState::AttackPlaybackStart;
    currentTimeScale = isFast ? Def::BattlePlaybackSpeedUp : 1;
    if (!isPause) Service<host::Clock>().SetTimeScale(currentTimeScale);
}

void MainGameMgr::PauseGame(bool pause) {
    if (GetBattle().IsRealTime() || !GetServices().CanPause()) return;
    isPause = pause;
    const float timeScale = GetBattle().IsGameEnd() ? 1 : currentTimeScale;
    Service<host::Clock>().SetTimeScale(pause ? 0 : timeScale);
}

void MainGameMgr::QuitGame() {
    Battle& battle = GetBattle();
    if (battle.IsRealTime()) return;
    // The battle is already decided, so it continues to the result once unpaused.
    if (battle.IsGameEnd()) return PauseGame(false);
    currentGameState = GameState::Result;
    UpdateTimeScale();
    battle.Retire();
    CurrentGameHandler().OnMainGameStateChanged(NetState::net_send_retire, {});
}

void MainGameMgr::TriggerAuto(bool value) {
    if (GetBattle().IsRealTime()) return;
    isAuto = value;
    GetServices().SetAutoBattle(value);
}

void MainGameMgr::TriggerSpeedUp(bool value) {
    speedUp = value;
    GetServices().SetBattleSpeedUp(value);
    UpdateTimeScale();
}

void MainGameMgr::TriggerSlowDown(bool value) {
    if (!isPause) Service<host::Clock>().SetTimeScale(value ? 0.2f : 1);
}

void MainGameMgr::OnReceiveBallInput(int32_t uid, Vector2 screenPos) {
    Battle& battle = GetBattle();
    const BattleBallData* found = battle.ballPoolMgr.GetCurrentBall(uid);
    if (!found || !GetServices().IsClickCorrectBall(*found)) return;
    const BattleBallData ball = *found;
    // A fever started outside the command phase would have no effect.
    const bool isInputPhase = currentGameState == GameState::Input && input.IsCountDownRunning();
    if (ball.IsFever() && !(isInputPhase && battle.feverMgr.IsFeverReady())) return;
    battle.ballPoolMgr.OnBallClick(uid);
    GetUI().OnBallEffect(ball, screenPos);
    if (ball.IsFever()) {
        battle.feverMgr.ActiveFever();
    } else {
        GetHandler(currentGameState).OnReceiveBallInput(ball);
    }
}

void MainGameMgr::ReplaceDeadTarget(RandomMgr& random) {
    ZeqCharacterControlManager& team = GetBattle().selfTeam;
    if (!team.GetTarget()->IsDead()) return;
    team.SetRandomTarget(random);
    GetUI().UpdateSelectTarget(nullptr);
}

bool MainGameMgr::OnSelectTargetChange(ZeqCharacter& character, bool isSelect) {
    Battle& battle = GetBattle();
    if (character.IsDead() || (battle.IsRealTime() && input.IsInputSent())) return false;
    if (isSelect) {
        battle.selfTeam.SetTeamTarget(&character);
    } else {
        battle.selfTeam.SetRandomTarget(battle.LocalRandom());
    }
    GetUI().UpdateSelectTarget(isSelect ? &character : nullptr);
    return true;
}

void MainGameMgr::OnContinue() {
    for (ZeqCharacter* character : GetBattle().selfTeam.AllCharacters()) {
        character->OnResurrect(character->MaxHP());
        GetUI().ChangeHpBarValue(*character);
    }
    SendRoundNext();
}

// End of the battle

void MainGameMgr::OnGameEnd(const BattleReward& reward) {
    if (!runningBattle || isEnded) return;
    isEnded = true;
    PauseGame(false);
    StopCoroutines();
    for (auto* handler : handlers) handler->Stop();
    gameTimer.OnGameEnd();
    GetUI().OnGameEnd();
    GetStage().OnGameEnd();

    const Battle& battle = GetBattle();
    const bool isWin = battle.Result() == Battle::ResultState::Victory;
    const bool isDraw = !isWin && battle.Result() != Battle::ResultState::Defeat;
    BattleResultData data;
    data.items = reward.firstVictoryItems;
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
    GetServices().OnGameEnd(data);
    PlayWinAnimations();
    const auto banner = isWin    ? BattleBanner::Victory
                        : isDraw ? BattleBanner::Draw
                                 : BattleBanner::Lose;
    GetStage().PlayGameEndClip(CreateContinuation([this, banner, data = std::move(data)] {
        GetStage().PlayBanner(banner,
                              CreateContinuation([this, data] { GetUI().ShowResult(data); }));
    }));
}

}  // namespace ruvo
