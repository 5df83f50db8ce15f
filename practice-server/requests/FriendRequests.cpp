#include <algorithm>

#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

MPFriendStruct Card(const PracticeServer& server, const Account& of, const Account& seenBy) {
    MPFriendStruct card;
    card.uuid = of.Id();
    card.alias = of.profile.alias;
    card.kxp = of.profile.exp;
    card.lastlogintimestamp = static_cast<int32_t>(of.lastLogin);
    card.relationShip = seenBy.RelationshipTo(of.Id());
    card.isonline = server.FindClient(of.Id()) != nullptr;
    card.playerTitle = of.Title();
    card.trophy = of.profile.trophies;
    card.teamscore = TeamScore(of);
    card.petid = 1;
    const auto& teams = *of.profile.teams;
    if (teams.empty() || teams[0].uids->empty()) return card;
    const MPRuvoStruct* const first = of.FindRuvo(teams[0].uids->front().value_or(""));
    if (first) card.petid = first->id;
    return card;
}

/// Friends see the player on a list, and whoever was asked to be one.
static bool IsListed(int32_t relationship) {
    return relationship == Account::isFriend || relationship == Account::hasAsked;
}

void TellFriends(const PracticeServer& server, const Account& account, bool online) {
    for (const auto& [id, relationship] : account.relationships) {
        if (!IsListed(relationship)) continue;
        if (Client* const other = server.FindClient(id)) {
            other->Send(InnerGamePacketType::kfriendOnlineStatusChanged,
                        MPFriendOnlineChangeStruct{account.Id(), online});
        }
    }
}

namespace {

void ShowCard(const PracticeServer& server, const Account& to, const Account& other) {
    if (Client* const client = server.FindClient(to.Id())) {
        client->Send(InnerGamePacketType::kCommonFriendResponse,
                     MPFriendStatusChangeStruct{{{Card(server, other, to)}}});
    }
}

const Account& FindOther(const Client& client, const NullableText& id) {
    const Account& other = client.server.FindPlayer(id);
    if (&other == &client.Me()) throw Refusal::UnknownPlayer;
    return other;
}

/// Sets how two players stand to each other, and tells both.
void Relate(PracticeServer& server, const Account& me, Account::Relationship mine,
            const Account& other, Account::Relationship others) {
    const auto set = [&](const Account& account, const Account& to, Account::Relationship value) {
        auto& relationships = server.accounts.Change(account.Id()).relationships;
        if (value == Account::stranger) {
            relationships.erase(to.Id());
        } else {
            relationships[to.Id()] = value;
        }
    };
    set(me, other, mine);
    set(other, me, others);
    ShowCard(server, me, other);
    ShowCard(server, other, me);
}

bool HasRoom(const Account& account) {
    constexpr int mostFriends = 50;
    return std::ranges::count(account.relationships, Account::isFriend,
                              [](const auto& entry) { return entry.second; }) < mostFriends;
}

void AddFriend(Client& client, const C2SAcceptFriend& request) {
    const Account& me = client.Me();
    const Account& other = FindOther(client, request.friendid);
    if (other.RelationshipTo(me.Id()) == Account::isBlocked) throw Refusal::UnknownPlayer;
    switch (me.RelationshipTo(other.Id())) {
        case Account::wasAsked:
            if (!HasRoom(me) || !HasRoom(other)) throw Refusal::TooManyFriends;
            return Relate(client.server, me, Account::isFriend, other, Account::isFriend);
        case Account::hasAsked:
        case Account::isFriend:
            return ShowCard(client.server, me, other);
        default:
            return Relate(client.server, me, Account::hasAsked, other, Account::wasAsked);
    }
}

/// Whom the other one has blocked stays blocked.
Account::Relationship AfterParting(const Account& other, const Account& me) {
    return other.RelationshipTo(me.Id()) == Account::isBlocked ? Account::isBlocked
                                                               : Account::stranger;
}

void RemoveFriend(Client& client, const C2SRemoveFriend& request) {
    const Account& me = client.Me();
    const Account& other = FindOther(client, request.friendid);
    Relate(client.server, me, Account::stranger, other, AfterParting(other, me));
}

void Block(Client& client, const C2SblackListFriend& request) {
    const Account& me = client.Me();
    const Account& other = FindOther(client, request.friendid);
    Relate(client.server, me, Account::isBlocked, other, AfterParting(other, me));
}

void Unblock(Client& client, const C2SBlackList& request) {
    const Account& me = client.Me();
    const Account& other = FindOther(client, request.friendid);
    if (me.RelationshipTo(other.Id()) != Account::isBlocked)
        return ShowCard(client.server, me, other);
    Relate(client.server, me, Account::stranger, other, AfterParting(other, me));
}

void SearchPlayer(Client& client, const C2SSearchFriend& request) {
    ShowCard(client.server, client.Me(), FindOther(client, request.friendid));
}

}  // namespace

void ShowNewName(const PracticeServer& server, const Account& account) {
    for (const auto& [id, relationship] : account.relationships) {
        const Account* const other = server.accounts.Find(id);
        if (other && IsListed(relationship)) ShowCard(server, *other, account);
    }
    ShowAllianceAnew(server, account);
}

std::span<const RequestRow> FriendRows() {
    static constexpr RequestRow rows[] = {
        rowOf<AddFriend>, rowOf<RemoveFriend>, rowOf<Block>, rowOf<Unblock>, rowOf<SearchPlayer>,
    };
    return rows;
}

}  // namespace ruvo::practice
