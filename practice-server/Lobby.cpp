#include "practice-server/Lobby.h"

#include <algorithm>
#include <array>
#include <optional>

#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/records/BattleRecords.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

/// Two players, from the moment when they have met.
struct Duel {
    struct Side {
        std::string player;
        /// None once the player has left.
        Client* client = nullptr;
        /// As they were when the player chose them; nobody before that.
        std::vector<MPBattleData> fighters;
        /// The ids of the same ones, whatever becomes of the team.
        std::vector<NullableText> team;
        /// What the player's device has gone through. It waits for the rival's after most of them.
        std::vector<InnerGamePacketType> steps;
        /// At the end of the last round.
        std::vector<int32_t> hp;

        bool HasGone() const { return client == nullptr; }
        /// Has told how the last round ended, and nothing since.
        bool IsDone() const { return !steps.empty() && steps.back() == kGameBattleNextRound; }
        bool Lives() const {
            return std::ranges::any_of(hp, [](int32_t points) { return points > 0; });
        }
    };

    Side& Of(const Client& client) { return sides[sides[0].client == &client ? 0 : 1]; }
    Side& RivalOf(const Client& client) { return sides[sides[0].client == &client ? 1 : 0]; }
    std::size_t StepsTaken() const { return sides[0].steps.size() + sides[1].steps.size(); }
    /// Whether the devices have seen different battles, so that neither hears what it waits for.
    /// Ask when both have been silent for a while.
    bool IsTorn() const;

    std::array<Side, 2> sides;
    bool hasBegun = false;
};

bool Duel::IsTorn() const {
    const auto& [one, other] = sides;
    if (one.HasGone() || other.HasGone()) return false;
    const auto [ones, others] = std::ranges::mismatch(one.steps, other.steps);
    const bool hasOneMore = ones != one.steps.end(), hasOtherMore = others != other.steps.end();
    if (hasOneMore && hasOtherMore) return true;
    // Who asks for another round waits in vain for somebody who is done.
    if (hasOneMore || hasOtherMore) return (hasOneMore ? other : one).IsDone();
    // Before the last round a duel ends when a team has fallen.
    const auto rounds = std::ranges::count(one.steps, kGameBattleNextRound) + 1;
    const float mostRounds = Service<StaticDataContainer>().GetGMSetting("PvPMaxRound");
    return one.IsDone() && one.Lives() && other.Lives() && static_cast<float>(rounds) < mostRounds;
}

namespace {

void BeginBattle(Duel& duel) {
    const int32_t seed = NewSeed();
    duel.hasBegun = true;
    for (std::size_t i = 0; i < 2; ++i) {
        const Duel::Side &side = duel.sides[i], &rival = duel.sides[1 - i];
        const auto skills = rival.client->server.alliances.SkillsOf(rival.client->Me().Id());
        side.client->Send(kGameBattleResourcesInit,
                          MPBattleInitStruct{rival.fighters, seed, ComputerPlayer(), skills});
    }
}

/// One round in three has a QTE.
MPBattleStart DrawRound() {
    const auto& data = Service<StaticDataContainer>();
    const int32_t qtes = data.GetBattleQTEData().Count() - 1;
    const int32_t results = data.GetBattleQTEResultData().Count() - 1;
    if (qtes < 1 || results < 1 || Chance(3) > 0) return {};
    return {MPBattleStartQTEData{1 + Chance(qtes), 1 + Chance(results)}};
}

/// A victory brings coins and, until the day has its first, a captive whenever one can be taken.
void TellResult(const Duel::Side& side, const Duel::Side& rival, bool isWon) {
    constexpr int32_t prize = 100;
    constexpr float captureRate = 0.2f;
    const Client& client = *side.client;
    PracticeServer& server = client.server;
    Account& me = client.ChangeMe();
    MPBattleFinishStruct result{{{}}, 0, 0};
    if (isWon) {
        const MPItemInstance coins{Def::CoinItemId, prize, {}, {}};
        me.Take(coins);
        result.rewards->push_back(me.Held(coins));
        const bool isFirst = me.profile.firstWinCapture < Now();
        // Who has left can lose one, too.
        const auto captive = Capture(server, me, server.FindPlayer(rival.player), rival.team,
                                     isFirst ? 1 : captureRate);
        if (captive) {
            result.rewards->push_back(*captive);
            me.profile.firstWinCapture = static_cast<int32_t>((Today() + 1) * secondsPerDay);
            ScorePoint(me, Def::SPRankingType::RealtimeCapture);
        }
        ScorePoint(me, Def::SPRankingType::RealtimeWin);
    }
    result.trophies = me.profile.trophies;
    side.client->Send(kGameBattleFinishResponse, result);
    AdvanceQuests(server, me, QuestType::enterPVP, 1);
}

/// Nobody wins, and the player reads why.
void EndAsDraw(Client& client) {
    AdvanceQuests(client.server, client.ChangeMe(), QuestType::enterPVP, 1);
    client.server.Keep();
    throw Refusal::DifferentBattles;
}

}  // namespace

// Meeting

void Lobby::TellWaitingCount() const {
    // Who waits for a certain friend is there for nobody else.
    const auto players = std::ranges::count(*waiting, "", &Waiting::friendId);
    const MPWaitingQueueStruct count{static_cast<int32_t>(players)};
    for (const Waiting& entry : *waiting) {
        if (entry.friendId.empty()) entry.client->Send(kWaitingQueuePush, count);
    }
}

void Lobby::Forget(const Client& client) {
    std::erase_if(waiting.Change(), [&](const Waiting& entry) { return entry.client == &client; });
}

void Lobby::StopWaiting(Client& client) {
    const auto entry = std::ranges::find(*waiting, &client, &Waiting::client);
    if (entry == waiting->end()) return;
    const std::string invited = entry->friendId;
    Forget(client);
    if (invited.empty()) return TellWaitingCount();
    client.server.Tell(invited, kRejectInvitation, MPLobbyInvitationRejectStruct{client.Me().Id()});
}

bool Lobby::IsInvited(const Client& by, const std::string& id) const {
    return std::ranges::any_of(*waiting, [&](const Waiting& entry) {
        return entry.client == &by && entry.friendId == id;
    });
}

void Lobby::OpenRoom(Client& one, Client& other) {
    Forget(one);
    const auto duel = std::make_shared<Duel>();
    duel->sides[0].client = &one;
    duel->sides[1].client = &other;
    for (Duel::Side& side : duel->sides) side.player = side.client->Me().Id();
    duels.Change().push_back(duel);
    const PracticeServer& server = one.server;
    one.Send(kOpenedRoomResponse, MPLobbyRoomOpenStruct{Card(server, other.Me(), one.Me())});
    other.Send(kOpenedRoomResponse, MPLobbyRoomOpenStruct{Card(server, one.Me(), other.Me())});
}

bool Lobby::CountCall(InnerGamePacketType how, const std::string& by, const std::string& other,
                      int most) {
    constexpr int64_t minute = 60;
    auto& recent = calls.Change();
    std::erase_if(recent, [](const auto& made) { return made.second.since + minute < Now(); });
    Calls& made = recent[{how, by, other}];
    if (made.count == 0) made.since = Now();
    return made.count++ < most;
}

std::shared_ptr<Duel> Lobby::FindDuel(const Client& client) const {
    for (const auto& duel : *duels) {
        for (const Duel::Side& side : duel->sides) {
            if (side.client != &client) continue;
            journal.Remember(duel);
            return duel;
        }
    }
    return nullptr;
}

void Lobby::Leave(Client& client) {
    if (!client.IsLoggedIn()) return;
    StopWaiting(client);
    LeaveDuel(client);
    const std::string& me = client.Me().Id();
    std::erase_if(waiting.Change(), [&](const Waiting& entry) {
        if (entry.friendId != me) return false;
        entry.client->Send(kRejectInvitation, MPLobbyInvitationRejectStruct{me});
        return true;
    });
}

void Lobby::LeaveDuel(const Client& client) {
    const auto duel = FindDuel(client);
    if (!duel) return;
    duel->Of(client).client = nullptr;
    Client* const rival = duel->sides[0].client ? duel->sides[0].client : duel->sides[1].client;
    if (rival) rival->Send(kGameBattlePlayerDisconnect);
    // Who has begun to fight fights on, against the computer.
    if (!rival || !duel->hasBegun) {
        std::erase(duels.Change(), duel);
    } else {
        EndSoon(duel);
    }
}

void Lobby::EndSoon(const std::shared_ptr<Duel>& duel) {
    // On a bad line the step that mends it may still be on its way.
    const std::chrono::seconds patience(duel->IsTorn() ? 4 : 1);
    network.After(patience, [this, duel, steps = duel->StepsTaken()] {
        const auto isOver = [](const Duel::Side& side) { return side.IsDone() || side.HasGone(); };
        const bool isTorn = duel->IsTorn();
        if (duel->StepsTaken() != steps) return;
        if (!isTorn && !std::ranges::all_of(duel->sides, isOver)) return;
        if (std::erase(duels.Change(), duel) == 0) return;
        for (std::size_t i = 0; i < 2; ++i) {
            const Duel::Side &side = duel->sides[i], &rival = duel->sides[1 - i];
            if (side.HasGone()) continue;
            side.client->Do([&] {
                if (isTorn) EndAsDraw(*side.client);
                TellResult(side, rival, side.Lives() && (rival.HasGone() || !rival.Lives()));
            });
        }
    });
}

struct LobbyRequests {
    static void Enter(Client& client, const C2SLobbyEnter& request) {
        enum Mode { random = 0, withFriend = 1 };
        client.Me();
        Lobby& lobby = client.server.lobby;
        if (const auto duel = lobby.FindDuel(client)) {
            if (duel->hasBegun) throw Refusal::NotPossibleHere;
            // The player has asked again just before hearing of the rival.
            return;
        }
        lobby.StopWaiting(client);
        if (request.mode != withFriend) return MeetAnybody(client);
        if (!request.alias || request.alias->empty()) throw Refusal::UnknownPlayer;
        MeetFriend(client, request.alias->front().value_or(""), request.accept);
    }

    static void MeetAnybody(Client& client) {
        Lobby& lobby = client.server.lobby;
        const auto rival = std::ranges::find(*lobby.waiting, "", &Lobby::Waiting::friendId);
        if (rival != lobby.waiting->end()) return lobby.OpenRoom(*rival->client, client);
        lobby.waiting.Change().push_back({&client, ""});
        lobby.TellWaitingCount();
    }

    /// Invites a friend, unless that one waits already. Whoever accepts an invitation makes none.
    static void MeetFriend(Client& client, const std::string& id, bool accepts) {
        // Somebody may have given up or refused by mistake.
        constexpr int mostInvitations = 3;
        Lobby& lobby = client.server.lobby;
        const Account& me = client.Me();
        if (me.RelationshipTo(id) != Account::isFriend) throw Refusal::NoFriend;
        Client* const other = client.server.FindClient(id);
        if (other && lobby.IsInvited(*other, me.Id())) return lobby.OpenRoom(*other, client);
        // The friend has just given up, and the player has heard of it.
        if (accepts) return;
        if (!other) return client.Send(kRejectInvitation, MPLobbyInvitationRejectStruct{id});
        if (!lobby.CountCall(kInvitationLobbyPush, me.Id(), id, mostInvitations)) {
            throw Refusal::EnoughInvitations;
        }
        lobby.waiting.Change().push_back({&client, id});
        other->Send(kInvitationLobbyPush, MPLobbyInvitationStruct{me.Id()});
    }

    static void Quit(Client& client, const C2SLobbyQuit&) {
        client.Me();
        Lobby& lobby = client.server.lobby;
        lobby.StopWaiting(client);
        const auto duel = lobby.FindDuel(client);
        if (!duel || duel->hasBegun) return;
        // Whose time to choose a team is over hears of it in the same way as the rival.
        client.Send(kGameBattlePlayerDisconnect);
        lobby.LeaveDuel(client);
    }

    static void Reject(Client& client, const C2SLobbyInvitationReject& request) {
        const std::string& me = client.Me().Id();
        Lobby& lobby = client.server.lobby;
        Client* const other = client.server.FindClient(request.uuid.value_or(""));
        if (!other || !lobby.IsInvited(*other, me)) return;
        lobby.Forget(*other);
        other->Send(kRejectInvitation, MPLobbyInvitationRejectStruct{me});
    }

    static void CallOthers(Client& client, const C2SBoardcastInvitationPushRequest&) {
        const std::string& me = client.Me().Id();
        Lobby& lobby = client.server.lobby;
        for (const auto& other : client.server.Clients()) {
            if (!other->IsLoggedIn() || lobby.FindDuel(*other) || other.get() == &client) continue;
            if (lobby.CountCall(kBoardcastInvitationPush, me, other->Me().Id(), 1)) {
                other->Send(kBoardcastInvitationPush);
            }
        }
    }

    // Fighting

    static void ChooseTeam(Client& client, const C2SBattleReady& request) {
        const auto duel = client.server.lobby.FindDuel(client);
        if (!duel || duel->hasBegun) return;
        Duel::Side& side = duel->Of(client);
        side.fighters = Fighters(client.Me(), request.team);
        side.team = TeamMembers(client.Me(), request.team);
        if (!duel->RivalOf(client).fighters.empty()) BeginBattle(*duel);
    }

    /// The duel in which the client fights against a player who is still there.
    static std::shared_ptr<Duel> Fight(Client& client) {
        const auto duel = client.server.lobby.FindDuel(client);
        const bool isOn = duel && duel->hasBegun && !duel->RivalOf(client).HasGone();
        return isOn ? duel : nullptr;
    }

    static void TakeStep(Client& client, InnerGamePacketType step) {
        Lobby& lobby = client.server.lobby;
        const auto duel = lobby.FindDuel(client);
        if (!duel || !duel->hasBegun) return;
        duel->Of(client).steps.push_back(step);
        lobby.EndSoon(duel);
    }

    static void BeginRound(Client& client, const C2SBattleInitFinish& request) {
        TakeStep(client, request.TYPE);
        const auto duel = Fight(client);
        if (!duel || duel->sides[0].steps != duel->sides[1].steps) return;
        const MPBattleStart round = DrawRound();
        for (const Duel::Side& side : duel->sides) side.client->Send(kGameBattleStart, round);
    }

    template <InnerGamePacketType push, class Record>
    static void PassOn(Client& client, const Record& record) {
        if (const auto duel = Fight(client)) duel->RivalOf(client).client->Send(push, record);
    }
    static void PassSkills(Client& client, const C2SPvpInputSkill& request) {
        PassOn<kPvpInputSkillReceivePush>(client, MPPvpInputSkill{request.skillID, request.time});
    }
    static void PassInputEnd(Client& client, const C2SPvpInputEnd& request) {
        TakeStep(client, request.TYPE);
        PassOn<kPvpInputEndReceive>(client, MPPvpInputEnd{request.feverValue, request.target});
    }
    static void PassCommands(Client& client, const C2SBattleVerifyInput& request) {
        MPBattleEndStruct commands{{{}}, request.target, request.combo};
        for (const auto& [id, time] : request.command.value_or(std::vector<ComboInput>())) {
            commands.comboInput->push_back({time, id});
        }
        PassOn<kGameBattleEndRound>(client, commands);
    }
    static void PassScore(Client& client, const C2SPvpQTEInputEnd& request) {
        TakeStep(client, request.TYPE);
        PassOn<kGamePvpQTEInputEndResponse>(client, MPPvpQTEInputEnd{request.score});
    }
    static void PassQteEnd(Client& client, const C2SPvpQTEResultEnd& request) {
        TakeStep(client, request.TYPE);
        if (const auto duel = Fight(client)) {
            duel->RivalOf(client).client->Send(kGamePvpQTEResultEndResponse);
        }
    }

    /// The last round is the one after which nobody asks for another.
    static void EndRound(Client& client, const C2SBattleRoundNext& request) {
        if (const auto duel = client.server.lobby.FindDuel(client)) {
            duel->Of(client).hp = request.hp.value_or(std::vector<int32_t>());
        }
        TakeStep(client, request.TYPE);
    }
};

std::span<const RequestRow> LobbyRows() {
    using Requests = LobbyRequests;
    static constexpr RequestRow rows[] = {
        rowOf<Requests::Enter>,        rowOf<Requests::Quit>,       rowOf<Requests::Reject>,
        rowOf<Requests::CallOthers>,   rowOf<Requests::ChooseTeam>, rowOf<Requests::BeginRound>,
        rowOf<Requests::PassCommands>, rowOf<Requests::PassSkills>, rowOf<Requests::PassInputEnd>,
        rowOf<Requests::PassScore>,    rowOf<Requests::PassQteEnd>, rowOf<Requests::EndRound>,
    };
    return rows;
}

}  // namespace ruvo::practice
