#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Social.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

/// Returns the egg's hatching time in seconds. Better eggs take longer.
int64_t HatchTime(const MPRuvoStruct& egg) {
    const int32_t shifts[] = {egg.uvhp, egg.uvattack, egg.uvabilityAttack, egg.uvdefense,
                              egg.uvabilityDefense};
    return Def::FindEggRate(shifts, egg.id) * secondsPerHour;
}

/// Sends a message to the other members of the player's alliance.
template <class Record>
void NotifyAlliance(PracticeServer& server, const Account& me, InnerGamePacketType type,
                    const Record& record) {
    const Alliance* const alliance = server.alliances.FindByPlayer(me.Id());
    if (!alliance) return;
    for (const std::string& member : alliance->Members()) {
        if (member != me.Id()) server.SendTo(member, type, record);
    }
}

int32_t CountEggs(const Account& account, RuvoStatus where) {
    return static_cast<int32_t>(std::ranges::count_if(
        *account.profile.ruvos, [&](const auto& egg) { return egg->lastStatus == where; }));
}

void CheckAllianceNest(PracticeServer& server, const Account& me) {
    const Alliance* const alliance = server.alliances.FindByPlayer(me.Id());
    if (!alliance) throw RequestError::NoMember;
    if (alliance->RoleOf(me.Id()) < AllianceRole::kAMember) throw RequestError::NotAllowed;
    int32_t eggs = 0;
    for (const std::string& member : alliance->Members()) {
        if (const Account* const account = server.accounts.Find(member)) {
            eggs += CountEggs(*account, RuvoStatus::kLocateGuild);
        }
    }
    const auto& data = Service<StaticDataContainer>();
    const int32_t level = data.GetLevel(alliance->exp, Def::ExpType::Alliance);
    if (eggs >= data.GetAllianceData()[level].hatch) throw RequestError::NoRoom;
}

void PlaceInNest(Client& client, const C2SHatchEgg& request) {
    Account& me = client.MutableMe();
    MPRuvoStruct& egg = me.GetRuvo(request.ruvoid, RuvoStatus::kLocateEgg);
    const bool isShared = request.nest == Def::HatchNestType::Guild;
    if (isShared) {
        CheckAllianceNest(client.server, me);
    } else if (CountEggs(me, RuvoStatus::kLocateHatch) >= Def::nestCount) {
        throw RequestError::NoRoom;
    }
    egg.lastStatus = isShared ? RuvoStatus::kLocateGuild : RuvoStatus::kLocateHatch;
    const int64_t whole = HatchTime(egg), rest = egg.hatchTimeStamp;
    egg.hatchTimeStamp = Now() + (rest > 0 ? std::min(rest, whole) : whole);
    SendRuvos(client.server, me, {egg});
    if (isShared) {
        NotifyAlliance(client.server, me, kAllianceHatchUpdate,
                       MPAllianceHatchUpdateStruct{{{egg}}});
    }
}

bool IsInAllianceNest(const MPRuvoStruct& egg) {
    return egg.lastStatus == RuvoStatus::kLocateGuild;
}

/// Returns an egg in a nest. Throws a `RequestError` if it isn't in one.
MPRuvoStruct& GetEggInNest(Account& me, const NullableText& uid) {
    MPRuvoStruct& egg = me.GetRuvo(uid);
    const RuvoStatus status = egg.lastStatus;
    if (status != RuvoStatus::kLocateHatch && status != RuvoStatus::kLocateGuild) {
        throw RequestError::NotNow;
    }
    return egg;
}

/// Turns an egg into a creature at home.
void Hatch(PracticeServer& server, Account& owner, MPRuvoStruct& egg) {
    const bool isShared = IsInAllianceNest(egg);
    egg.lastStatus = RuvoStatus::kLocateUnknown;
    egg.viewed = true;
    egg.createDateTime = Now();
    SendRuvos(server, owner, {egg});
    if (isShared) {
        NotifyAlliance(server, owner, kAllianceHatchPop, MPAllianceHatchPopStruct{{{egg.uid}}});
    }
    AddContestPoint(owner, Def::SPRankingType::HatchSuccessful);
}

void FinishHatching(Client& client, const C2SRuvoStatusUpdate& request) {
    Account& me = client.MutableMe();
    MPRuvoStruct& egg = GetEggInNest(me, request.ruvoid);
    if (egg.hatchTimeStamp > Now()) throw RequestError::NotNow;
    Hatch(client.server, me, egg);
}

void Boost(Client& client, const C2SHatchBoost& request) {
    Account& me = client.MutableMe();
    const auto& data = Service<StaticDataContainer>();
    MPRuvoStruct& egg = GetEggInNest(me, request.ruvoid);
    // If the egg has become ready in the meantime, the player pays nothing.
    switch (request.boosttype) {
        case Def::HatchBoostType::Gem: {
            const auto gems = Def::FindBoostCost(egg.hatchTimeStamp - Now());
            if (!gems) throw RequestError::NotNow;
            me.Pay({.gems = *gems});
            egg.hatchTimeStamp = Now();
            break;
        }
        case Def::HatchBoostType::Video:
            egg.hatchTimeStamp -= Truncate(data.GetGMSetting("HatchVideoSkipTime"));
            break;
        case Def::HatchBoostType::Tutorial:
            if (me.HasFinishedTutorial()) throw RequestError::NotNow;
            egg.hatchTimeStamp = Now();
            break;
        default:
            throw RequestError::NotNow;
    }
    client.Send(kHatchBoostResponse, MPRuvoHatchBoostStruct{me.profile.gems, egg});
}

}  // namespace

void HatchOverdueEggs(PracticeServer& server, const Account& account, int64_t minAge) {
    const auto isForgotten = [=](const auto& egg) {
        return IsInAllianceNest(*egg) && egg->hatchTimeStamp + minAge <= Now();
    };
    if (std::ranges::none_of(*account.profile.ruvos, isForgotten)) return;
    Account& owner = server.accounts.Change(account.Id());
    for (auto& egg : *owner.profile.ruvos) {
        if (isForgotten(egg)) Hatch(server, owner, *egg);
    }
}

void HatchOverdueEggs(PracticeServer& server) {
    for (const Account& account : server.accounts.All()) {
        HatchOverdueEggs(server, account, secondsPerDay);
    }
}

std::span<const RequestHandler> HatchHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<PlaceInNest>,
                                                  handlerFor<FinishHatching>, handlerFor<Boost>};
    return handlers;
}

}  // namespace ruvo::practice
