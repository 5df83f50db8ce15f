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
    constexpr int64_t hoursInJail = 8;
    std::vector<NullableText> atHome;
    for (const NullableText& uid : team) {
        const MPRuvoStruct* const ruvo = loser.FindRuvo(uid.value_or(""));
        if (ruvo && ruvo->lastStatus == RuvoStatus::kLocateUnknown) atHome.push_back(uid);
    }
    // The loser always keeps at least one creature that can fight.
    const bool hasRoom = winner.HasRoomFor(Def::InventoryType::Couple);
    if (atHome.size() < 2 || !hasRoom || !RandomBool(rate)) return {};
    Account& robbed = server.accounts.Change(loser.Id());
    MPRuvoStruct& captive = robbed.GetRuvo(PickOne(atHome));
    captive.lastStatus = RuvoStatus::kKidnapped;
    robbed.captives[*captive.uid] = {winner.Id(), Now() + hoursInJail * secondsPerHour};

    const auto& data = Service<StaticDataContainer>();
    const ItemData& item = data.GetItemData(Def::ItemCategory::RuvoSnapshot, captive.id);
    const MPItemInstance prize{item.id, 1, MakeSnapshot(captive), {}};
    winner.AddItem(prize);
    SendRuvos(server, loser, {captive});
    return prize;
}

void FreeExpiredCaptives(PracticeServer& server) {
    const auto isOver = [](const auto& entry) { return entry.second.endTime <= Now(); };
    for (const Account& account : server.accounts.All()) {
        if (std::ranges::none_of(account.captives, isOver)) continue;
        Account& owner = server.accounts.Change(account.Id());
        std::vector<MPRuvoStruct> home;
        std::erase_if(owner.captives, [&](const auto& entry) {
            if (!isOver(entry)) return false;
            if (MPRuvoStruct* const ruvo = owner.FindRuvo(entry.first)) {
                ruvo->lastStatus = RuvoStatus::kLocateUnknown;
                home.push_back(*ruvo);
            }
            return true;
        });
        SendRuvos(server, owner, home);
    }
}

namespace {

/// Sends the captives that the player can rescue, starting with the player's own creatures.
void SendCaptives(Client& client, const C2SSearchResqueRequest&) {
    constexpr std::size_t most = 20;
    const PracticeServer& server = client.server;
    const Account& me = client.Me();
    MPResqueRivalDataList list{{{}}};
    const auto show = [&](const Account& owner) {
        for (const auto& [uid, captivity] : owner.captives) {
            const MPRuvoStruct* const ruvo = owner.FindRuvo(uid);
            const Account* const holder = server.accounts.Find(captivity.holder);
            if (!ruvo || !holder || holder == &me || list.rival->size() >= most) continue;
            const MPFriendStruct card = MakePublicProfile(server, *holder, me);
            list.rival->push_back({owner.profile.alias, uid, ruvo->id, captivity.endTime,
                                   card.alias, card.petid, card.kxp, holder->lastLogin,
                                   card.teamscore, card.trophy});
        }
    };
    show(me);
    for (const Account& owner : server.accounts.All()) {
        if (&owner != &me) show(owner);
    }
    client.Send(kSearchResqueResponse, list);
}

void ShortenJail(Client& client, const C2SRedeuceKidnapRequest& request) {
    Account& me = client.MutableMe();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    const auto captive = me.captives.find(*ruvo.uid);
    if (captive == me.captives.end()) {
        // If the creature has come home in the meantime, the player pays nothing.
        if (ruvo.lastStatus != RuvoStatus::kLocateUnknown) throw RequestError::NotNow;
    } else if (request.mode == 1) {
        const auto gems = Def::FindBoostCost(captive->second.endTime - Now());
        if (!gems) throw RequestError::NotNow;
        me.Pay({.gems = *gems});
        captive->second.endTime = Now();
    } else {
        captive->second.endTime -=
            Truncate(Service<StaticDataContainer>().GetGMSetting("KidnapVideoSkipTime"));
    }
    FreeExpiredCaptives(client.server);
    client.Send(
        kReduceKidnapTimeResponse,
        MPKidnapReduceTimeStruct{{{ruvo}}, {{me.WithTotalQuantity({Def::GemItemId, 0, {}, {}})}}});
}

}  // namespace

std::span<const RequestHandler> CaptiveHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<SendCaptives>,
                                                  handlerFor<ShortenJail>};
    return handlers;
}

}  // namespace ruvo::practice
