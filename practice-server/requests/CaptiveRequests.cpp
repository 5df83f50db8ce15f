#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Items.h"
#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/CreatureRequests.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

std::optional<MPItemInstance> TryCapture(PracticeServer& server, Account& winner,
                                         const Account& loser,
                                         const std::vector<NullableText>& team, float rate) {
    constexpr int64_t jailHours = 8;
    std::vector<NullableText> availableUids;
    for (const NullableText& uid : team) {
        const MPRuvoStruct* const ruvo = loser.FindRuvo(uid.value_or(""));
        if (ruvo && ruvo->lastStatus == RuvoStatus::kLocateUnknown) availableUids.push_back(uid);
    }
    // The loser always keeps at least one creature that can fight.
    const bool hasRoom = winner.HasRoomFor(Def::InventoryType::Couple);
    if (availableUids.size() < 2 || !hasRoom || !RandomBool(rate)) return {};
    Account& captiveOwner = server.accounts.Change(loser.Id());
    MPRuvoStruct& captive = captiveOwner.GetRuvo(PickRandom(availableUids));
    captive.lastStatus = RuvoStatus::kKidnapped;
    captiveOwner.captives[*captive.uid] = {winner.Id(), Now() + jailHours * secondsPerHour};

    const auto& data = Service<StaticDataContainer>();
    const ItemData& item = data.GetItemData(Def::ItemCategory::RuvoSnapshot, captive.id);
    const MPItemInstance partnerItem{item.id, 1, MakeSnapshot(captive), {}};
    winner.AddItem(partnerItem);
    SendRuvos(server, loser, {captive});
    return partnerItem;
}

void ReleaseExpiredCaptives(PracticeServer& server) {
    const auto isExpired = [](const auto& entry) { return entry.second.endTime <= Now(); };
    for (const Account& account : server.accounts.All()) {
        if (std::ranges::none_of(account.captives, isExpired)) continue;
        Account& owner = server.accounts.Change(account.Id());
        std::vector<MPRuvoStruct> freedRuvos;
        std::erase_if(owner.captives, [&](const auto& entry) {
            if (!isExpired(entry)) return false;
            if (MPRuvoStruct* const ruvo = owner.FindRuvo(entry.first)) {
                ruvo->lastStatus = RuvoStatus::kLocateUnknown;
                freedRuvos.push_back(*ruvo);
            }
            return true;
        });
        SendRuvos(server, owner, freedRuvos);
    }
}

namespace {

/// Sends the captives that the player can rescue, starting with the player's own creatures.
void SendCaptives(Client& client, const C2SSearchResqueRequest&) {
    constexpr std::size_t maxCaptives = 20;
    const PracticeServer& server = client.server;
    const Account& me = client.GetAccount();
    MPResqueRivalDataList list{{{}}};
    const auto show = [&](const Account& owner) {
        for (const auto& [uid, captivity] : owner.captives) {
            const MPRuvoStruct* const ruvo = owner.FindRuvo(uid);
            const Account* const holder = server.accounts.Find(captivity.holder);
            if (!ruvo || !holder || holder == &me || list.rival->size() >= maxCaptives) continue;
            const MPFriendStruct card = MakePublicProfile(server, *holder, me);
            list.rival->push_back({owner.profile.alias, uid, ruvo->id, captivity.endTime,
                                   card.alias, card.petid, card.exp, holder->lastLoginTime,
                                   card.teamscore, card.trophy});
        }
    };
    show(me);
    for (const Account& owner : server.accounts.All()) {
        if (&owner != &me) show(owner);
    }
    client.Send(kSearchResqueResponse, list);
}

void ShortenCaptivity(Client& client, const C2SRedeuceKidnapRequest& request) {
    Account& me = client.GetMutableAccount();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    const auto captive = me.captives.find(*ruvo.uid);
    if (captive == me.captives.end()) {
        // If the creature has come home in the meantime, the player pays nothing.
        if (ruvo.lastStatus != RuvoStatus::kLocateUnknown) throw RequestError::InvalidState;
    } else if (request.mode == 1) {
        const auto gems = Def::FindBoostCost(captive->second.endTime - Now());
        if (!gems) throw RequestError::InvalidState;
        me.Pay({.gems = *gems});
        captive->second.endTime = Now();
    } else {
        captive->second.endTime -=
            Truncate(Service<StaticDataContainer>().GetGMSetting("KidnapVideoSkipTime"));
    }
    ReleaseExpiredCaptives(client.server);
    client.Send(
        kReduceKidnapTimeResponse,
        MPKidnapReduceTimeStruct{{{ruvo}}, {{me.WithTotalQuantity({Def::GemItemId, 0, {}, {}})}}});
}

}  // namespace

std::span<const RequestHandler> CaptiveHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<SendCaptives>,
                                                  handlerFor<ShortenCaptivity>};
    return handlers;
}

}  // namespace ruvo::practice
