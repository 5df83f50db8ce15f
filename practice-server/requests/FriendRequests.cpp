#include <algorithm>

#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

MPFriendStruct MakePublicProfile(const PracticeServer& server, const Account& player,
                                 const Account& viewer) {
    MPFriendStruct card;
    card.uuid = player.Id();
    card.alias = player.profile.alias;
    card.exp = player.profile.exp;
    card.lastlogintimestamp = static_cast<int32_t>(player.lastLoginTime);
    card.relationShip = viewer.GetRelationshipTo(player.Id());
    card.isonline = server.FindClient(player.Id()) != nullptr;
    card.playerTitle = player.Title();
    card.trophy = player.profile.trophies;
    card.teamscore = TeamScore(player);
    card.petid = 1;
    const auto& teams = *player.profile.teams;
    if (teams.empty() || teams[0].uids->empty()) return card;
    const MPRuvoStruct* const leadRuvo = player.FindRuvo(teams[0].uids->front().value_or(""));
    if (leadRuvo) card.petid = leadRuvo->id;
    return card;
}

/// Returns whether a player with this relationship appears in the other player's lists, either as a
/// friend or as the sender of a friend request.
static bool IsListed(int32_t relationship) {
    return relationship == Account::friends || relationship == Account::requestSent;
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

void SendPublicProfile(const PracticeServer& server, const Account& recipient,
                       const Account& other) {
    if (Client* const client = server.FindClient(recipient.Id())) {
        client->Send(InnerGamePacketType::kCommonFriendResponse,
                     MPFriendStatusChangeStruct{{{MakePublicProfile(server, other, recipient)}}});
    }
}

const Account& GetOtherPlayer(const Client& client, const NullableText& id) {
    const Account& other = client.server.GetAccount(id);
    if (&other == &client.GetAccount()) throw RequestError::UnknownPlayer;
    return other;
}

/// Sets the relationship between two players, and notifies both.
void SetRelationships(PracticeServer& server, const Account& me,
                      Account::Relationship ownRelationship, const Account& other,
                      Account::Relationship otherRelationship) {
    const auto setRelationship = [&](const Account& account, const Account& to,
                                     Account::Relationship value) {
        auto& relationships = server.accounts.Change(account.Id()).relationships;
        if (value == Account::none) {
            relationships.erase(to.Id());
        } else {
            relationships[to.Id()] = value;
        }
    };
    setRelationship(me, other, ownRelationship);
    setRelationship(other, me, otherRelationship);
    SendPublicProfile(server, me, other);
    SendPublicProfile(server, other, me);
}

bool CanAddFriend(const Account& account) {
    constexpr int maxFriends = 50;
    return std::ranges::count(account.relationships, Account::friends,
                              [](const auto& entry) { return entry.second; }) < maxFriends;
}

void AddFriend(Client& client, const C2SAcceptFriend& request) {
    const Account& me = client.GetAccount();
    const Account& other = GetOtherPlayer(client, request.friendid);
    if (other.GetRelationshipTo(me.Id()) == Account::blocked) throw RequestError::UnknownPlayer;
    switch (me.GetRelationshipTo(other.Id())) {
        case Account::requestReceived:
            if (!CanAddFriend(me) || !CanAddFriend(other)) throw RequestError::TooManyFriends;
            return SetRelationships(client.server, me, Account::friends, other, Account::friends);
        case Account::requestSent:
        case Account::friends:
            return SendPublicProfile(client.server, me, other);
        default:
            return SetRelationships(client.server, me, Account::requestSent, other,
                                    Account::requestReceived);
    }
}

/// Returns the relationship of `other` to `me` after `me` has ended theirs. If `other` has blocked
/// `me`, the block remains.
Account::Relationship RelationshipAfterRemoval(const Account& other, const Account& me) {
    return other.GetRelationshipTo(me.Id()) == Account::blocked ? Account::blocked : Account::none;
}

void RemoveFriend(Client& client, const C2SRemoveFriend& request) {
    const Account& me = client.GetAccount();
    const Account& other = GetOtherPlayer(client, request.friendid);
    SetRelationships(client.server, me, Account::none, other, RelationshipAfterRemoval(other, me));
}

void BlockPlayer(Client& client, const C2SblackListFriend& request) {
    const Account& me = client.GetAccount();
    const Account& other = GetOtherPlayer(client, request.friendid);
    SetRelationships(client.server, me, Account::blocked, other,
                     RelationshipAfterRemoval(other, me));
}

void UnblockPlayer(Client& client, const C2SBlackList& request) {
    const Account& me = client.GetAccount();
    const Account& other = GetOtherPlayer(client, request.friendid);
    if (me.GetRelationshipTo(other.Id()) != Account::blocked)
        return SendPublicProfile(client.server, me, other);
    SetRelationships(client.server, me, Account::none, other, RelationshipAfterRemoval(other, me));
}

void SearchPlayer(Client& client, const C2SSearchFriend& request) {
    SendPublicProfile(client.server, client.GetAccount(), GetOtherPlayer(client, request.friendid));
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
        handlerFor<AddFriend>,     handlerFor<RemoveFriend>, handlerFor<BlockPlayer>,
        handlerFor<UnblockPlayer>, handlerFor<SearchPlayer>,
    };
    return handlers;
}

}  // namespace ruvo::practice
