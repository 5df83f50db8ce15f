#include "wire/messages/SocialRequests.h"

#include <algorithm>

#include "base/Text.h"
#include "practice-server/requests/Requests.h"

namespace ruvo::practice {

MPFriendStruct Card(const PracticeServer& server, const Account& of, const Account& seenBy) {
    MPFriendStruct card;
    card.uuid = of.Id();
    card.alias = of.profile.alias;
    card.kxp = of.profile.exp;
    card.lastlogintimestamp = static_cast<int32_t>(of.lastLogin);
    card.relationShip = seenBy.RelationshipTo(of.Id());
    card.isonline = server.FindClient(of.Id()) != nullptr;
    card.playerTitle = of.profile.playerTitle;
    card.trophy = of.profile.trophies;
    card.petid = 1;
    const auto& teams = *of.profile.teams;
    if (teams.empty() || teams[0].uids->empty()) return card;
    for (const auto& ruvo : *of.profile.ruvos) {
        if (ruvo->uid == teams[0].uids->front()) card.petid = ruvo->id;
    }
    return card;
}

void TellFriends(const PracticeServer& server, const Account& account, bool online) {
    for (const auto& [id, relationship] : account.relationships) {
        if (relationship != Account::isFriend) continue;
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

Account& FindOther(Client& client, const NullableText& id) {
    Account& other = client.server.FindPlayer(id);
    if (&other == &client.Me()) throw Refusal::UnknownPlayer;
    return other;
}

/// Sets how two players stand to each other, and tells both.
void Relate(const PracticeServer& server, Account& me, Account::Relationship mine, Account& other,
            Account::Relationship others) {
    const auto set = [&](Account& account, const Account& to, Account::Relationship value) {
        if (value == Account::stranger) {
            account.relationships.erase(to.Id());
        } else {
            account.relationships[to.Id()] = value;
        }
        server.accounts.Save(account);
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
    Account& me = client.Me();
    Account& other = FindOther(client, request.friendid);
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
    Account& me = client.Me();
    Account& other = FindOther(client, request.friendid);
    Relate(client.server, me, Account::stranger, other, AfterParting(other, me));
}

void Block(Client& client, const C2SblackListFriend& request) {
    Account& me = client.Me();
    Account& other = FindOther(client, request.friendid);
    Relate(client.server, me, Account::isBlocked, other, AfterParting(other, me));
}

void Unblock(Client& client, const C2SBlackList& request) {
    Account& me = client.Me();
    Account& other = FindOther(client, request.friendid);
    if (me.RelationshipTo(other.Id()) != Account::isBlocked)
        return ShowCard(client.server, me, other);
    Relate(client.server, me, Account::stranger, other, AfterParting(other, me));
}

void SearchPlayer(Client& client, const C2SSearchFriend& request) {
    ShowCard(client.server, client.Me(), FindOther(client, request.friendid));
}

// Chat

enum Channel : int32_t { everybody = -1, alliance = 0, whisper = 1 };

void SendChat(Client& client, const SimpleChatSend& request) {
    constexpr int longestLine = 500;
    constexpr std::size_t mostLines = 200;
    const Account& me = client.Me();
    const std::string text = RepairUtf8(request.message.value_or(""));
    if (text.empty() || Utf16Length(text) > longestLine) return;

    const MPChatStruct line{text, me.Id(), request.channelid, me.profile.alias, Now()};
    const auto send = [&](Client& to) { to.Send(InnerGamePacketType::kChatReceived, line); };
    switch (request.channelid) {
        case everybody:
            client.server.chat.push_back(
                {me.Id(), text, everybody, me.profile.alias, line.timestamp});
            if (client.server.chat.size() > mostLines) client.server.chat.pop_front();
            for (const auto& other : client.server.Clients()) {
                if (other->IsLoggedIn()) send(*other);
            }
            break;
        case whisper:
            if (Client* const other = client.server.FindClient(request.target.value_or(""))) {
                if (other != &client) send(*other);
            }
            send(client);
            break;
        default:
            // Nobody has joined an alliance here yet.
            send(client);
    }
}

/// A page of what is older, the newest first.
void ShowHistory(Client& client, const SimpleChatHistoryRequest& request) {
    constexpr std::size_t pageSize = 30;
    client.Me();
    MPChatHistoryStruct page{{{}}};
    const auto& chat = client.server.chat;
    for (auto line = chat.rbegin(); line != chat.rend() && page.history->size() < pageSize;
         ++line) {
        if (line->timestamp < request.timestamp) page.history->push_back(*line);
    }
    client.Send(InnerGamePacketType::kChatHistoryResponse, page);
}

// Mail

void ClaimMails(Client& client, const C2SMailClaimRequest& request) {
    Account& me = client.Me();
    MPMailClaimStruct claimed{{{}}, {{}}};
    auto& mails = *me.profile.mails;
    if (!request.mailids) throw Refusal::NotPossibleHere;
    for (const NullableText& id : *request.mailids) {
        const auto mail = std::ranges::find(mails, id, &MPMail::uid);
        if (mail == mails.end()) continue;
        claimed.mails->push_back(id);
        if (mail->expiredate > Now()) {
            for (const auto& item : *mail->items) {
                me.Take(*item);
                claimed.claimeditems->push_back(item);
            }
        }
        mails.erase(mail);
    }
    client.server.accounts.Save(me);
    client.Send(InnerGamePacketType::kMailClaimResponse, claimed);
}

}  // namespace

std::span<const RequestRow> SocialRows() {
    static constexpr RequestRow rows[] = {
        rowOf<AddFriend>,    rowOf<RemoveFriend>, rowOf<Block>,       rowOf<Unblock>,
        rowOf<SearchPlayer>, rowOf<SendChat>,     rowOf<ShowHistory>, rowOf<ClaimMails>,
    };
    return rows;
}

}  // namespace ruvo::practice
