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
int64_t GetHatchingTime(const MPRuvoStruct& egg) {
    const int32_t shifts[] = {egg.hpShift, egg.attackShift, egg.abilityAttackShift,
                              egg.defenseShift, egg.abilityDefenseShift};
    return Def::FindEggRate(shifts, egg.id) * secondsPerHour;
}

/// Sends a message to the other members of the player's alliance.
template <class Record>
void NotifyAlliance(PracticeServer& server, const Account& me, InnerGamePacketType type,
                    const Record& record) {
    const Alliance* const alliance = server.alliances.FindByPlayer(me.Id());
    if (!alliance) return;
    for (const std::string& member : alliance->Members()) {
        if (member != me.Id()) server.SendToPlayer(member, type, record);
    }
}

int32_t CountEggs(const Account& account, RuvoStatus status) {
    return static_cast<int32_t>(std::ranges::count_if(
        *account.profile.ruvos, [&](const auto& egg) { return egg->lastStatus == status; }));
}

void RequireFreeAllianceNest(PracticeServer& server, const Account& me) {
    const Alliance* const alliance = server.alliances.FindByPlayer(me.Id());
    if (!alliance) throw RequestError::NotInAlliance;
    if (alliance->GetRole(me.Id()) < AllianceRole::kAMember) throw RequestError::PermissionDenied;
    int32_t eggs = 0;
    for (const std::string& member : alliance->Members()) {
        if (const Account* const account = server.accounts.Find(member)) {
            eggs += CountEggs(*account, RuvoStatus::kLocateGuild);
        }
    }
    const auto& data = Service<StaticDataContainer>();
    const int32_t level = data.GetLevel(alliance->exp, Def::ExpType::Alliance);
    if (eggs >= data.GetAllianceData()[level].hatch) throw RequestError::CapacityReached;
}

void PlaceEggInNest(Client& client, const C2SHatchEgg& request) {
    Account& me = client.GetMutableAccount();
    MPRuvoStruct& egg = me.GetRuvo(request.ruvoid, RuvoStatus::kLocateEgg);
    const bool isAllianceNest = request.nest == Def::HatchNestType::Guild;
    if (isAllianceNest) {
        RequireFreeAllianceNest(client.server, me);
    } else if (CountEggs(me, RuvoStatus::kLocateHatch) >= Def::nestCount) {
        throw RequestError::CapacityReached;
    }
    egg.lastStatus = isAllianceNest ? RuvoStatus::kLocateGuild : RuvoStatus::kLocateHatch;
    const int64_t totalTime = GetHatchingTime(egg), remainingTime = egg.hatchTime;
    egg.hatchTime = Now() + (remainingTime > 0 ? std::min(remainingTime, totalTime) : totalTime);
    SendRuvos(client.server, me, {egg});
    if (isAllianceNest) {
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
        throw RequestError::InvalidState;
    }
    return egg;
}

/// Turns an egg into a creature at home.
void Hatch(PracticeServer& server, Account& owner, MPRuvoStruct& egg) {
    const bool isAllianceNest = IsInAllianceNest(egg);
    egg.lastStatus = RuvoStatus::kLocateUnknown;
    egg.viewed = true;
    egg.creationTime = Now();
    SendRuvos(server, owner, {egg});
    if (isAllianceNest) {
        NotifyAlliance(server, owner, kAllianceHatchPop, MPAllianceHatchPopStruct{{{egg.uid}}});
    }
    AddContestPoint(owner, Def::SPRankingType::HatchSuccessful);
}

void FinishHatching(Client& client, const C2SRuvoStatusUpdate& request) {
    Account& me = client.GetMutableAccount();
    MPRuvoStruct& egg = GetEggInNest(me, request.ruvoid);
    if (egg.hatchTime > Now()) throw RequestError::InvalidState;
    Hatch(client.server, me, egg);
}

void Boost(Client& client, const C2SHatchBoost& request) {
    Account& me = client.GetMutableAccount();
    const auto& data = Service<StaticDataContainer>();
    MPRuvoStruct& egg = GetEggInNest(me, request.ruvoid);
    // If the egg has become ready in the meantime, the player pays nothing.
    switch (request.boosttype) {
        case Def::HatchBoostType::Gem: {
            const auto gems = Def::FindBoostCost(egg.hatchTime - Now());
            if (!gems) throw RequestError::InvalidState;
            me.Pay({.gems = *gems});
            egg.hatchTime = Now();
            break;
        }
        case Def::HatchBoostType::Video:
            egg.hatchTime -= Truncate(data.GetGMSetting("HatchVideoSkipTime"));
            break;
        case Def::HatchBoostType::Tutorial:
            if (me.HasFinishedTutorial()) throw RequestError::InvalidState;
            egg.hatchTime = Now();
            break;
        default:
            throw RequestError::InvalidState;
    }
    client.Send(kHatchBoostResponse, MPRuvoHatchBoostStruct{me.profile.gems, egg});
}

}  // namespace

void HatchOverdueEggs(PracticeServer& server, const Account& account, int64_t minAge) {
    const auto isOverdue = [=](const auto& egg) {
        return IsInAllianceNest(*egg) && egg->hatchTime + minAge <= Now();
    };
    if (std::ranges::none_of(*account.profile.ruvos, isOverdue)) return;
    Account& owner = server.accounts.Change(account.Id());
    for (auto& egg : *owner.profile.ruvos) {
        if (isOverdue(egg)) Hatch(server, owner, *egg);
    }
}

void HatchOverdueEggs(PracticeServer& server) {
    for (const Account& account : server.accounts.All()) {
        HatchOverdueEggs(server, account, secondsPerDay);
    }
}

std::span<const RequestHandler> HatchHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<PlaceEggInNest>,
                                                  handlerFor<FinishHatching>, handlerFor<Boost>};
    return handlers;
}

}  // namespace ruvo::practice
