#include <algorithm>

#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

MPFriendStruct MakePublicProfile(const PracticeServer& server, const Account& of,
                                 const Account& seenBy) {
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

/// Returns whether a player with this relationship appears in the other player's lists, either as a
/// friend or as the sender of a friend request.
static bool IsListed(int32_t relationship) {
    return relationship == Account::isFriend || relationship == Account::hasAsked;
}

void NotifyFriends(const PracticeServer& server, const Account& account, bool online) {
    for (const auto& [id, relationship] : account.relationships) {
        if (!IsListed(relationship)) continue;
        if (Client* const other = server.FindClient(id)) {
            other->Send(InnerGamePacketType::kfriendOnlineStatusChanged,
                        MPFriendOnlineChangeStruct{account.Id(), online});
        }
    }
}

namespace {

void SendPublicProfile(const PracticeServer& server, const Account& to, const Account& other) {
    if (Client* const client = server.FindClient(to.Id())) {
        client->Send(InnerGamePacketType::kCommonFriendResponse,
                     MPFriendStatusChangeStruct{{{MakePublicProfile(server, other, to)}}});
    }
}

const Account& GetOtherPlayer(const Client& client, const NullableText& id) {
    const Account& other = client.server.GetPlayer(id);
    if (&other == &client.Me()) throw RequestError::UnknownPlayer;
    return other;
}

/// Sets the relationship between two players, and notifies both.
void SetRelationships(PracticeServer& server, const Account& me, Account::Relationship mine,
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
    SendPublicProfile(server, me, other);
    SendPublicProfile(server, other, me);
}

bool HasRoomForFriend(const Account& account) {
    constexpr int maxFriends = 50;
    return std::ranges::count(account.relationships, Account::isFriend,
                              [](const auto& entry) { return entry.second; }) < maxFriends;
}

void AddFriend(Client& client, const C2SAcceptFriend& request) {
    const Account& me = client.Me();
    const Account& other = GetOtherPlayer(client, request.friendid);
    if (other.RelationshipTo(me.Id()) == Account::isBlocked) throw RequestError::UnknownPlayer;
    switch (me.RelationshipTo(other.Id())) {
        case Account::wasAsked:
            if (!HasRoomForFriend(me) || !HasRoomForFriend(other))
                throw RequestError::TooManyFriends;
            return SetRelationships(client.server, me, Account::isFriend, other, Account::isFriend);
        case Account::hasAsked:
        case Account::isFriend:
            return SendPublicProfile(client.server, me, other);
        default:
            return SetRelationships(client.server, me, Account::hasAsked, other, Account::wasAsked);
    }
}

/// Returns the relationship of `other` to `me` after `me` has ended theirs. If `other` has blocked
/// `me`, the block remains.
Account::Relationship RelationshipAfterRemoval(const Account& other, const Account& me) {
    return other.RelationshipTo(me.Id()) == Account::isBlocked ? Account::isBlocked
                                                               : Account::stranger;
}

void RemoveFriend(Client& client, const C2SRemoveFriend& request) {
    const Account& me = client.Me();
    const Account& other = GetOtherPlayer(client, request.friendid);
    SetRelationships(client.server, me, Account::stranger, other,
                     RelationshipAfterRemoval(other, me));
}

void Block(Client& client, const C2SblackListFriend& request) {
    const Account& me = client.Me();
    const Account& other = GetOtherPlayer(client, request.friendid);
    SetRelationships(client.server, me, Account::isBlocked, other,
                     RelationshipAfterRemoval(other, me));
}

void Unblock(Client& client, const C2SBlackList& request) {
    const Account& me = client.Me();
    const Account& other = GetOtherPlayer(client, request.friendid);
    if (me.RelationshipTo(other.Id()) != Account::isBlocked)
        return SendPublicProfile(client.server, me, other);
    SetRelationships(client.server, me, Account::stranger, other,
                     RelationshipAfterRemoval(other, me));
}

void SearchPlayer(Client& client, const C2SSearchFriend& request) {
    SendPublicProfile(client.server, client.Me(), GetOtherPlayer(client, request.friendid));
}

}  // namespace

void SendNewName(const PracticeServer& server, const Account& account) {
    for (const auto& [id, relationship] : account.relationships) {
        const Account* const other = server.accounts.Find(id);
        if (other && IsListed(relationship)) SendPublicProfile(server, *other, account);
    }
    SendAlliance(server, account);
}

std::span<const RequestHandler> FriendHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<AddFriend>, handlerFor<RemoveFriend>, handlerFor<Block>,
        handlerFor<Unblock>,   handlerFor<SearchPlayer>,
    };
    return handlers;
}

}  // namespace ruvo::practice
