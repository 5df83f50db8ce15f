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

std::optional<MPItemInstance> Capture(PracticeServer& server, Account& winner, const Account& loser,
                                      const std::vector<NullableText>& team, float rate) {
    constexpr int64_t hoursInJail = 8;
    std::vector<NullableText> atHome;
    for (const NullableText& uid : team) {
        const MPRuvoStruct* const ruvo = loser.FindRuvo(uid.value_or(""));
        if (ruvo && ruvo->lastStatus == RuvoStatus::kLocateUnknown) atHome.push_back(uid);
    }
    // Nobody loses the last one who can fight.
    const bool hasRoom = winner.HasRoomFor(Def::InventoryType::Couple);
    if (atHome.size() < 2 || !hasRoom || !Happens(rate)) return {};
    Account& robbed = server.accounts.Change(loser.Id());
    MPRuvoStruct& captive = robbed.GetRuvo(DrawOne(atHome));
    captive.lastStatus = RuvoStatus::kKidnapped;
    robbed.captives[*captive.uid] = {winner.Id(), Now() + hoursInJail * secondsPerHour};

    const auto& data = Service<StaticDataContainer>();
    const ItemData& item = data.GetItemData(Def::ItemCategory::RuvoSnapshot, captive.id);
    const MPItemInstance prize{item.id, 1, MakeSnapshot(captive), {}};
    winner.Take(prize);
    ShowRuvos(server, loser, {captive});
    return prize;
}

void FreeCaptives(PracticeServer& server) {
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
        ShowRuvos(server, owner, home);
    }
}

namespace {

/// The player's own come first.
void ShowCaptives(Client& client, const C2SSearchResqueRequest&) {
    constexpr std::size_t most = 20;
    const PracticeServer& server = client.server;
    const Account& me = client.Me();
    MPResqueRivalDataList list{{{}}};
    const auto show = [&](const Account& owner) {
        for (const auto& [uid, captivity] : owner.captives) {
            const MPRuvoStruct* const ruvo = owner.FindRuvo(uid);
            const Account* const holder = server.accounts.Find(captivity.holder);
            if (!ruvo || !holder || holder == &me || list.rival->size() >= most) continue;
            const MPFriendStruct card = Card(server, *holder, me);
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
    Account& me = client.ChangeMe();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    const auto captive = me.captives.find(*ruvo.uid);
    if (captive == me.captives.end()) {
        // It may have come home while the player made up their mind, and then costs nothing.
        if (ruvo.lastStatus != RuvoStatus::kLocateUnknown) throw Refusal::NotNow;
    } else if (request.mode == 1) {
        const auto gems = Def::FindBoostGem(captive->second.endTime - Now());
        if (!gems) throw Refusal::NotNow;
        me.Pay({.gems = *gems});
        captive->second.endTime = Now();
    } else {
        captive->second.endTime -=
            Truncate(Service<StaticDataContainer>().GetGMSetting("KidnapVideoSkipTime"));
    }
    FreeCaptives(client.server);
    client.Send(kReduceKidnapTimeResponse,
                MPKidnapReduceTimeStruct{{{ruvo}}, {{me.Held({Def::GemItemId, 0, {}, {}})}}});
}

}  // namespace

std::span<const RequestRow> CaptiveRows() {
    static constexpr RequestRow rows[] = {rowOf<ShowCaptives>, rowOf<ShortenJail>};
    return rows;
}

}  // namespace ruvo::practice
