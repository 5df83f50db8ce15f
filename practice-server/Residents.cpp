#include "practice-server/Residents.h"

#include <algorithm>

#include "definitions/rows/Social.h"
#include "practice-server/Account.h"
#include "practice-server/Alliances.h"
#include "practice-server/Journal.h"

namespace ruvo::practice {

namespace {

struct Resident {
    std::string name;
    int32_t trophies, exp;
    std::vector<int32_t> team;
    int32_t price;
};

/// What is sold stays out of the team.
void Furnish(Account& account, const Resident& resident) {
    MPProfile& profile = account.profile;
    profile.trophies = resident.trophies;
    profile.ruvos->clear();
    MPTeamStruct team{"", {{}}};
    for (const int32_t species : resident.team) {
        profile.ruvos->push_back(MakeRuvo(species, resident.name, RuvoStatus::kLocateUnknown));
        profile.ruvos->back()->exp = resident.exp;
        team.uids->push_back(profile.ruvos->back()->uid);
    }
    profile.teams = {{team}};
    profile.ruvos->push_back(
        MakeRuvo(resident.team.front(), resident.name, RuvoStatus::kLocateAuctions));
    profile.ruvos->back()->exp = resident.exp;
    profile.myAuctionItems = {{{profile.ruvos->back()->uid, resident.price}}};
}

void FoundAlliance(Alliances& alliances, const std::string& leader) {
    Alliance alliance;
    alliance.id = NewThingId();
    alliance.name = "Harbour Watch";
    alliance.intro = "Everybody is welcome.";
    alliance.badge = {0, 0, 0, 0, 0, 0};
    alliance.people[leader] = {static_cast<int32_t>(AllianceRole::kALeader), 0};
    alliances.Save(alliances.Add(alliance));
}

}  // namespace

void MoveInResidents(const std::filesystem::path& folder) {
    const Resident residents[] = {
        {"Marlow", 12, 90, {7, 4, 9}, 600},
        {"Wren", 45, 505, {11, 2, 6}, 1200},
        {"Osric", 120, 1500, {12, 8, 3}, 2500},
    };
    Journal journal(folder);
    Accounts accounts(folder, &journal);
    Alliances alliances(folder / "alliances", &journal);
    for (const Resident& resident : residents) {
        // Nobody can log in without a device.
        const auto isMeant = [&](const Account& account) {
            return account.device.empty() && account.profile.alias == resident.name;
        };
        const auto all = accounts.All();
        const auto known = std::ranges::find_if(all, isMeant);
        const bool isNew = known == all.end();
        Account& account = isNew ? accounts.Create("", resident.name) : *known;
        if (isNew) Furnish(account, resident);
        // Newcomers can't be invaded.
        account.profile.tutorialStep = Service<StaticDataContainer>().GetTutorialData().Count();
        account.lastLogin = Now();
        // Their offers never run out.
        for (auto& ruvo : *account.profile.ruvos) ruvo->lastInteractTimeStamp = Now();
        accounts.Save(account);
        if (isNew && &resident == residents) FoundAlliance(alliances, account.Id());
    }
    journal.Commit();
}

}  // namespace ruvo::practice
