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

/// Better eggs take longer.
int64_t HatchTime(const MPRuvoStruct& egg) {
    const int32_t shifts[] = {egg.uvhp, egg.uvattack, egg.uvabilityAttack, egg.uvdefense,
                              egg.uvabilityDefense};
    return Def::FindEggRate(shifts, egg.id) * secondsPerHour;
}

/// Tells the others in the player's alliance.
template <class Record>
void TellAlliance(PracticeServer& server, const Account& me, InnerGamePacketType type,
                  const Record& record) {
    const Alliance* const alliance = server.alliances.FindOf(me.Id());
    if (!alliance) return;
    for (const std::string& member : alliance->Members()) {
        if (member != me.Id()) server.Tell(member, type, record);
    }
}

int32_t CountEggs(const Account& account, RuvoStatus where) {
    return static_cast<int32_t>(std::ranges::count_if(
        *account.profile.ruvos, [&](const auto& egg) { return egg->lastStatus == where; }));
}

void CheckAllianceNest(PracticeServer& server, const Account& me) {
    const Alliance* const alliance = server.alliances.FindOf(me.Id());
    if (!alliance) throw Refusal::NoMember;
    if (alliance->RoleOf(me.Id()) < AllianceRole::kAMember) throw Refusal::NotAllowed;
    int32_t eggs = 0;
    for (const std::string& member : alliance->Members()) {
        if (const Account* const account = server.accounts.Find(member)) {
            eggs += CountEggs(*account, RuvoStatus::kLocateGuild);
        }
    }
    const auto& data = Service<StaticDataContainer>();
    const int32_t level = data.GetLevel(alliance->exp, Def::ExpType::Alliance);
    if (eggs >= data.GetAllianceData()[level].hatch) throw Refusal::NoRoom;
}

void Place(Client& client, const C2SHatchEgg& request) {
    Account& me = client.ChangeMe();
    MPRuvoStruct& egg = me.GetRuvo(request.ruvoid, RuvoStatus::kLocateEgg);
    const bool isShared = request.nest == Def::HatchNestType::Guild;
    if (isShared) {
        CheckAllianceNest(client.server, me);
    } else if (CountEggs(me, RuvoStatus::kLocateHatch) >= Def::nests) {
        throw Refusal::NoRoom;
    }
    egg.lastStatus = isShared ? RuvoStatus::kLocateGuild : RuvoStatus::kLocateHatch;
    const int64_t whole = HatchTime(egg), rest = egg.hatchTimeStamp;
    egg.hatchTimeStamp = Now() + (rest > 0 ? std::min(rest, whole) : whole);
    ShowRuvos(client.server, me, {egg});
    if (isShared) {
        TellAlliance(client.server, me, kAllianceHatchUpdate, MPAllianceHatchUpdateStruct{{{egg}}});
    }
}

bool IsShared(const MPRuvoStruct& egg) {
    return egg.lastStatus == RuvoStatus::kLocateGuild;
}

/// An egg that lies in a nest.
MPRuvoStruct& FindNestling(Account& me, const NullableText& uid) {
    MPRuvoStruct& egg = me.GetRuvo(uid);
    const RuvoStatus status = egg.lastStatus;
    if (status != RuvoStatus::kLocateHatch && status != RuvoStatus::kLocateGuild) {
        throw Refusal::NotNow;
    }
    return egg;
}

/// The creature comes out and is at home.
void Hatch(PracticeServer& server, Account& owner, MPRuvoStruct& egg) {
    const bool isShared = IsShared(egg);
    egg.lastStatus = RuvoStatus::kLocateUnknown;
    egg.viewed = true;
    egg.createDateTime = Now();
    ShowRuvos(server, owner, {egg});
    if (isShared) {
        TellAlliance(server, owner, kAllianceHatchPop, MPAllianceHatchPopStruct{{{egg.uid}}});
    }
    ScorePoint(owner, Def::SPRankingType::HatchSuccessful);
}

void TakeOut(Client& client, const C2SRuvoStatusUpdate& request) {
    Account& me = client.ChangeMe();
    MPRuvoStruct& egg = FindNestling(me, request.ruvoid);
    if (egg.hatchTimeStamp > Now()) throw Refusal::NotNow;
    Hatch(client.server, me, egg);
}

void Boost(Client& client, const C2SHatchBoost& request) {
    Account& me = client.ChangeMe();
    const auto& data = Service<StaticDataContainer>();
    MPRuvoStruct& egg = FindNestling(me, request.ruvoid);
    // It may have become ready while the player made up their mind, and then costs nothing.
    switch (request.boosttype) {
        case Def::HatchBoostType::Gem: {
            const auto gems = Def::FindBoostGem(egg.hatchTimeStamp - Now());
            if (!gems) throw Refusal::NotNow;
            me.Pay({.gems = *gems});
            egg.hatchTimeStamp = Now();
            break;
        }
        case Def::HatchBoostType::Video:
            egg.hatchTimeStamp -= Truncate(data.GetGMSetting("HatchVideoSkipTime"));
            break;
        case Def::HatchBoostType::Tutorial:
            if (me.HasFinishedTutorial()) throw Refusal::NotNow;
            egg.hatchTimeStamp = Now();
            break;
        default:
            throw Refusal::NotNow;
    }
    client.Send(kHatchBoostResponse, MPRuvoHatchBoostStruct{me.profile.gems, egg});
}

}  // namespace

void ClearSharedNests(PracticeServer& server, const Account& account, int64_t patience) {
    const auto isForgotten = [=](const auto& egg) {
        return IsShared(*egg) && egg->hatchTimeStamp + patience <= Now();
    };
    if (std::ranges::none_of(*account.profile.ruvos, isForgotten)) return;
    Account& owner = server.accounts.Change(account.Id());
    for (auto& egg : *owner.profile.ruvos) {
        if (isForgotten(egg)) Hatch(server, owner, *egg);
    }
}

void ClearSharedNests(PracticeServer& server) {
    for (const Account& account : server.accounts.All()) {
        ClearSharedNests(server, account, secondsPerDay);
    }
}

std::span<const RequestRow> HatchRows() {
    static constexpr RequestRow rows[] = {rowOf<Place>, rowOf<TakeOut>, rowOf<Boost>};
    return rows;
}

}  // namespace ruvo::practice
