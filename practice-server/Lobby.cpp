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

/// A duel between two players. Created when they are matched.
struct Duel {
    struct Side {
        std::string player;
        /// Null once the player has left.
        Client* client = nullptr;
        /// The battle data of the chosen team. Empty until the player has chosen one.
        std::vector<MPBattleData> fighters;
        /// The UIDs of the chosen team's creatures, unaffected by later changes to the team.
        std::vector<NullableText> team;
        /// The battle steps that the client has reported. After most steps, the client waits for
        /// the rival's report.
        std::vector<InnerGamePacketType> steps;
        /// The creatures' HP at the end of the last round.
        std::vector<int32_t> hp;

        bool HasLeft() const { return client == nullptr; }
        /// Returns whether the client's last report was the end of a round.
        bool HasEndedRound() const {
            return !steps.empty() && steps.back() == kGameBattleNextRound;
        }
        bool HasSurvivors() const {
            return std::ranges::any_of(hp, [](int32_t points) { return points > 0; });
        }
    };

    Side& GetSide(const Client& client) { return sides[sides[0].client == &client ? 0 : 1]; }
    Side& GetRivalSide(const Client& client) { return sides[sides[0].client == &client ? 1 : 0]; }
    std::size_t GetStepCount() const { return sides[0].steps.size() + sides[1].steps.size(); }
    /// Returns whether the clients are out of sync, so that both are waiting for messages that will
    /// never arrive. Only reliable if neither client has sent anything for a while.
    bool HaveClientsDiverged() const;

    std::array<Side, 2> sides;
    bool hasStarted = false;
};

bool Duel::HaveClientsDiverged() const {
    const auto& [one, other] = sides;
    if (one.HasLeft() || other.HasLeft()) return false;
    const auto [ones, others] = std::ranges::mismatch(one.steps, other.steps);
    const bool hasOneMore = ones != one.steps.end(), hasOtherMore = others != other.steps.end();
    if (hasOneMore && hasOtherMore) return true;
    // A client that starts another round waits forever if the other client has finished the battle.
    if (hasOneMore || hasOtherMore) return (hasOneMore ? other : one).HasEndedRound();
    // Before the last round, a duel ends only if a team has been defeated.
    const auto rounds = std::ranges::count(one.steps, kGameBattleNextRound) + 1;
    const float maxRounds = Service<StaticDataContainer>().GetGMSetting("PvPMaxRound");
    return one.HasEndedRound() && one.HasSurvivors() && other.HasSurvivors() &&
           static_cast<float>(rounds) < maxRounds;
}

namespace {

void StartBattle(Duel& duel) {
    const int32_t seed = GenerateSeed();
    duel.hasStarted = true;
    for (std::size_t i = 0; i < 2; ++i) {
        const Duel::Side &side = duel.sides[i], &rival = duel.sides[1 - i];
        const auto skills =
            rival.client->server.alliances.GetMemberSkills(rival.client->GetAccount().Id());
        side.client->Send(kGameBattleResourcesInit,
                          MPBattleInitStruct{rival.fighters, seed, GetAISettings(), skills});
    }
}

/// Returns the data that starts a round. One in three rounds has a QTE (quick-time event).
MPBattleStart MakeRoundStart() {
    const auto& data = Service<StaticDataContainer>();
    const int32_t qteCount = data.GetBattleQTEData().Count() - 1;
    const int32_t results = data.GetBattleQTEResultData().Count() - 1;
    if (qteCount < 1 || results < 1 || RandomInt(3) > 0) return {};
    return {MPBattleStartQTEData{1 + RandomInt(qteCount), 1 + RandomInt(results)}};
}

/// Sends a player the result of a duel. A victory earns coins, and possibly a captive. The first
/// captive of the day is guaranteed if the rival has a creature that can be taken and the player
/// has room.
void SendResult(const Duel::Side& side, const Duel::Side& rival, bool isWon) {
    constexpr int32_t prizeCoins = 100;
    constexpr float captureRate = 0.2f;
    const Client& client = *side.client;
    PracticeServer& server = client.server;
    Account& me = client.GetMutableAccount();
    MPBattleFinishStruct result{{{}}, 0, 0};
    if (isWon) {
        const MPItemInstance coins{Def::CoinItemId, prizeCoins, {}, {}};
        me.AddItem(coins);
        result.rewards->push_back(me.WithTotalQuantity(coins));
        const bool isFirstCapture = me.profile.firstWinCapture < Now();
        // Players who have left can lose a creature, too.
        const auto captive = TryCapture(server, me, server.GetAccount(rival.player), rival.team,
                                        isFirstCapture ? 1 : captureRate);
        if (captive) {
            result.rewards->push_back(*captive);
            me.profile.firstWinCapture =
                static_cast<int32_t>((GetCurrentDay() + 1) * secondsPerDay);
            AddContestPoint(me, Def::SPRankingType::RealtimeCapture);
        }
        AddContestPoint(me, Def::SPRankingType::RealtimeWin);
    }
    result.trophies = me.profile.trophies;
    side.client->Send(kGameBattleFinishResponse, result);
    AdvanceQuests(server, me, QuestType::enterPVP, 1);
}

/// Reports to a player that the duel has ended as a draw. Always throws a `RequestError`.
void ThrowDrawError(Client& client) {
    AdvanceQuests(client.server, client.GetMutableAccount(), QuestType::enterPVP, 1);
    client.server.Commit();
    throw RequestError::OutOfSync;
}

}  // namespace

// Matchmaking

void Lobby::BroadcastWaitingCount() const {
    // Excludes players who are waiting for a specific friend.
    const auto players = std::ranges::count(*queue, "", &QueueEntry::invitedFriendId);
    const MPWaitingQueueStruct count{static_cast<int32_t>(players)};
    for (const QueueEntry& entry : *queue) {
        if (entry.invitedFriendId.empty()) entry.client->Send(kWaitingQueuePush, count);
    }
}

void Lobby::RemoveFromQueue(const Client& client) {
    std::erase_if(queue.Change(), [&](const QueueEntry& entry) { return entry.client == &client; });
}

void Lobby::LeaveQueue(Client& client) {
    const auto entry = std::ranges::find(*queue, &client, &QueueEntry::client);
    if (entry == queue->end()) return;
    const std::string friendId = entry->invitedFriendId;
    RemoveFromQueue(client);
    if (friendId.empty()) return BroadcastWaitingCount();
    client.server.SendToPlayer(friendId, kRejectInvitation,
                               MPLobbyInvitationRejectStruct{client.GetAccount().Id()});
}

bool Lobby::HasInvited(const Client& sender, const std::string& id) const {
    return std::ranges::any_of(*queue, [&](const QueueEntry& entry) {
        return entry.client == &sender && entry.invitedFriendId == id;
    });
}

void Lobby::CreateDuel(Client& client, Client& other) {
    RemoveFromQueue(client);
    const auto duel = std::make_shared<Duel>();
    duel->sides[0].client = &client;
    duel->sides[1].client = &other;
    for (Duel::Side& side : duel->sides) side.player = side.client->GetAccount().Id();
    duels.Change().push_back(duel);
    const PracticeServer& server = client.server;
    client.Send(kOpenedRoomResponse, MPLobbyRoomOpenStruct{MakePublicProfile(
                                         server, other.GetAccount(), client.GetAccount())});
    other.Send(kOpenedRoomResponse, MPLobbyRoomOpenStruct{MakePublicProfile(
                                        server, client.GetAccount(), other.GetAccount())});
}

bool Lobby::RecordInvitation(InnerGamePacketType type, const std::string& senderId,
                             const std::string& other, int limit) {
    constexpr int64_t secondsPerMinute = 60;
    auto& counts = invitations.Change();
    std::erase_if(counts, [](const auto& entry) {
        return entry.second.startTime + secondsPerMinute < Now();
    });
    InvitationCount& invitation = counts[{type, senderId, other}];
    if (invitation.count == 0) invitation.startTime = Now();
    return invitation.count++ < limit;
}

std::shared_ptr<Duel> Lobby::FindDuel(const Client& client) const {
    for (const auto& duel : *duels) {
        for (const Duel::Side& side : duel->sides) {
            if (side.client != &client) continue;
            journal.SaveState(duel);
            return duel;
        }
    }
    return nullptr;
}

void Lobby::RemoveClient(Client& client) {
    if (!client.IsLoggedIn()) return;
    LeaveQueue(client);
    LeaveDuel(client);
    const std::string& me = client.GetAccount().Id();
    std::erase_if(queue.Change(), [&](const QueueEntry& entry) {
        if (entry.invitedFriendId != me) return false;
        entry.client->Send(kRejectInvitation, MPLobbyInvitationRejectStruct{me});
        return true;
    });
}

void Lobby::LeaveDuel(const Client& client) {
    const auto duel = FindDuel(client);
    if (!duel) return;
    duel->GetSide(client).client = nullptr;
    Client* const rival = duel->sides[0].client ? duel->sides[0].client : duel->sides[1].client;
    if (rival) rival->Send(kGameBattlePlayerDisconnect);
    // A player whose battle has begun continues it against the computer.
    if (!rival || !duel->hasStarted) {
        std::erase(duels.Change(), duel);
    } else {
        ScheduleDuelEndCheck(duel);
    }
}

void Lobby::ScheduleDuelEndCheck(const std::shared_ptr<Duel>& duel) {
    // On a slow connection, the missing step may still arrive.
    const std::chrono::seconds delay(duel->HaveClientsDiverged() ? 4 : 1);
    network.PostDelayed(delay, [this, duel, steps = duel->GetStepCount()] {
        const auto isOver = [](const Duel::Side& side) {
            return side.HasEndedRound() || side.HasLeft();
        };
        const bool haveDiverged = duel->HaveClientsDiverged();
        if (duel->GetStepCount() != steps) return;
        if (!haveDiverged && !std::ranges::all_of(duel->sides, isOver)) return;
        if (std::erase(duels.Change(), duel) == 0) return;
        for (std::size_t i = 0; i < 2; ++i) {
            const Duel::Side &side = duel->sides[i], &rival = duel->sides[1 - i];
            if (side.HasLeft()) continue;
            side.client->RunTransaction([&] {
                if (haveDiverged) ThrowDrawError(*side.client);
                SendResult(side, rival,
                           side.HasSurvivors() && (rival.HasLeft() || !rival.HasSurvivors()));
            });
        }
    });
}

struct LobbyRequests {
    static void Enter(Client& client, const C2SLobbyEnter& request) {
        enum Mode { anyone = 0, withFriend = 1 };
        client.GetAccount();
        Lobby& lobby = client.server.lobby;
        if (const auto duel = lobby.FindDuel(client)) {
            if (duel->hasStarted) throw RequestError::UnsupportedRequest;
            // The client sent this request before it was notified of the rival.
            return;
        }
        lobby.LeaveQueue(client);
        if (request.mode != withFriend) return MatchWithAnyone(client);
        if (!request.alias || request.alias->empty()) throw RequestError::UnknownPlayer;
        MatchWithFriend(client, request.alias->front().value_or(""), request.accept);
    }

    static void MatchWithAnyone(Client& client) {
        Lobby& lobby = client.server.lobby;
        const auto rival = std::ranges::find(*lobby.queue, "", &Lobby::QueueEntry::invitedFriendId);
        if (rival != lobby.queue->end()) return lobby.CreateDuel(*rival->client, client);
        lobby.queue.Change().push_back({&client, ""});
        lobby.BroadcastWaitingCount();
    }

    /// Invites a friend. If the friend has already invited the player, opens the room instead.
    /// Accepting an invitation doesn't create another one.
    static void MatchWithFriend(Client& client, const std::string& id, bool isAccepting) {
        // More than one, because players may cancel or decline an invitation by accident.
        constexpr int maxInvitations = 3;
        Lobby& lobby = client.server.lobby;
        const Account& me = client.GetAccount();
        if (me.GetRelationshipTo(id) != Account::friends) throw RequestError::NotAFriend;
        Client* const other = client.server.FindClient(id);
        if (other && lobby.HasInvited(*other, me.Id())) return lobby.CreateDuel(*other, client);
        // The friend has just cancelled the invitation, and the player has been notified.
        if (isAccepting) return;
        if (!other) return client.Send(kRejectInvitation, MPLobbyInvitationRejectStruct{id});
        if (!lobby.RecordInvitation(kInvitationLobbyPush, me.Id(), id, maxInvitations)) {
            throw RequestError::TooManyInvitations;
        }
        lobby.queue.Change().push_back({&client, id});
        other->Send(kInvitationLobbyPush, MPLobbyInvitationStruct{me.Id()});
    }

    static void Quit(Client& client, const C2SLobbyQuit&) {
        client.GetAccount();
        Lobby& lobby = client.server.lobby;
        lobby.LeaveQueue(client);
        const auto duel = lobby.FindDuel(client);
        if (!duel || duel->hasStarted) return;
        // `LeaveDuel` notifies only the rival. This player needs the message, too, for example if
        // the time to choose a team has run out.
        client.Send(kGameBattlePlayerDisconnect);
        lobby.LeaveDuel(client);
    }

    static void Reject(Client& client, const C2SLobbyInvitationReject& request) {
        const std::string& me = client.GetAccount().Id();
        Lobby& lobby = client.server.lobby;
        Client* const other = client.server.FindClient(request.uuid.value_or(""));
        if (!other || !lobby.HasInvited(*other, me)) return;
        lobby.RemoveFromQueue(*other);
        other->Send(kRejectInvitation, MPLobbyInvitationRejectStruct{me});
    }

    static void InviteOthers(Client& client, const C2SBoardcastInvitationPushRequest&) {
        const std::string& me = client.GetAccount().Id();
        Lobby& lobby = client.server.lobby;
        for (const auto& other : client.server.Clients()) {
            if (!other->IsLoggedIn() || lobby.FindDuel(*other) || other.get() == &client) continue;
            if (lobby.RecordInvitation(kBoardcastInvitationPush, me, other->GetAccount().Id(), 1)) {
                other->Send(kBoardcastInvitationPush);
            }
        }
    }

    // Fighting

    static void ChooseTeam(Client& client, const C2SBattleReady& request) {
        const auto duel = client.server.lobby.FindDuel(client);
        if (!duel || duel->hasStarted) return;
        Duel::Side& side = duel->GetSide(client);
        side.fighters = GetFighters(client.GetAccount(), request.team);
        side.team = GetTeamSlotUids(client.GetAccount(), request.team);
        if (!duel->GetRivalSide(client).fighters.empty()) StartBattle(*duel);
    }

    /// Returns the client's duel. Returns null if the battle isn't running or the rival has left.
    static std::shared_ptr<Duel> FindActiveDuel(Client& client) {
        const auto duel = client.server.lobby.FindDuel(client);
        const bool isOn = duel && duel->hasStarted && !duel->GetRivalSide(client).HasLeft();
        return isOn ? duel : nullptr;
    }

    static void HandleStep(Client& client, InnerGamePacketType step) {
        Lobby& lobby = client.server.lobby;
        const auto duel = lobby.FindDuel(client);
        if (!duel || !duel->hasStarted) return;
        duel->GetSide(client).steps.push_back(step);
        lobby.ScheduleDuelEndCheck(duel);
    }

    static void StartRound(Client& client, const C2SBattleInitFinish& request) {
        HandleStep(client, request.TYPE);
        const auto duel = FindActiveDuel(client);
        if (!duel || duel->sides[0].steps != duel->sides[1].steps) return;
        const MPBattleStart round = MakeRoundStart();
        for (const Duel::Side& side : duel->sides) side.client->Send(kGameBattleStart, round);
    }

    template <InnerGamePacketType push, class Record>
    static void Forward(Client& client, const Record& record) {
        if (const auto duel = FindActiveDuel(client))
            duel->GetRivalSide(client).client->Send(push, record);
    }
    static void ForwardSkills(Client& client, const C2SPvpInputSkill& request) {
        Forward<kPvpInputSkillReceivePush>(client, MPPvpInputSkill{request.skillID, request.time});
    }
    static void ForwardInputEnd(Client& client, const C2SPvpInputEnd& request) {
        HandleStep(client, request.TYPE);
        Forward<kPvpInputEndReceive>(client, MPPvpInputEnd{request.feverValue, request.target});
    }
    static void ForwardCommands(Client& client, const C2SBattleVerifyInput& request) {
        MPBattleEndStruct commands{{{}}, request.target, request.combo};
        for (const auto& [id, time] : request.command.value_or(std::vector<ComboInput>())) {
            commands.comboInput->push_back({time, id});
        }
        Forward<kGameBattleEndRound>(client, commands);
    }
    static void ForwardScore(Client& client, const C2SPvpQTEInputEnd& request) {
        HandleStep(client, request.TYPE);
        Forward<kGamePvpQTEInputEndResponse>(client, MPPvpQTEInputEnd{request.score});
    }
    static void ForwardQteEnd(Client& client, const C2SPvpQTEResultEnd& request) {
        HandleStep(client, request.TYPE);
        if (const auto duel = FindActiveDuel(client)) {
            duel->GetRivalSide(client).client->Send(kGamePvpQTEResultEndResponse);
        }
    }

    /// Stores the creatures' HP. The duel ends if neither client starts another round.
    static void EndRound(Client& client, const C2SBattleRoundNext& request) {
        if (const auto duel = client.server.lobby.FindDuel(client)) {
            duel->GetSide(client).hp = request.hp.value_or(std::vector<int32_t>());
        }
        HandleStep(client, request.TYPE);
    }
};

std::span<const RequestHandler> LobbyHandlers() {
    using Requests = LobbyRequests;
    static constexpr RequestHandler handlers[] = {
        handlerFor<Requests::Enter>,           handlerFor<Requests::Quit>,
        handlerFor<Requests::Reject>,          handlerFor<Requests::InviteOthers>,
        handlerFor<Requests::ChooseTeam>,      handlerFor<Requests::StartRound>,
        handlerFor<Requests::ForwardCommands>, handlerFor<Requests::ForwardSkills>,
        handlerFor<Requests::ForwardInputEnd>, handlerFor<Requests::ForwardScore>,
        handlerFor<Requests::ForwardQteEnd>,   handlerFor<Requests::EndRound>,
    };
    return handlers;
}

}  // namespace ruvo::practice
