#include "practice-server/Residents.h"

#include <algorithm>

#include "definitions/rows/Social.h"
#include "host/device/Files.h"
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
    /// Whoever is for sale has this share of the best ones.
    float talents;
};

void Furnish(Account& account, const Resident& resident) {
    MPProfile& profile = account.profile;
    profile.trophies = resident.trophies;
    profile.ruvos->clear();
    const auto add = [&](int32_t species) {
        profile.ruvos->push_back(MakeRuvo(species, resident.name, RuvoStatus::kLocateUnknown));
        profile.ruvos->back()->exp = resident.exp;
        return profile.ruvos->back()->uid;
    };
    MPTeamStruct team{"", {{}}};
    for (const int32_t species : resident.team) team.uids->push_back(add(species));
    profile.teams = {{team}};
    add(resident.team.front());
}

/// Who isn't in the team is for sale.
void OpenStall(Account& account, const Resident& resident) {
    account.profile.myAuctionItems->clear();
    for (auto& ruvo : *account.profile.ruvos) {
        if (account.IsInTeam(*ruvo->uid)) continue;
        ruvo->lastStatus = RuvoStatus::kLocateAuctions;
        SetShifts(*ruvo, ShareOfShifts(ruvo->id, resident.talents));
        account.profile.myAuctionItems->push_back({ruvo->uid, resident.price});
    }
}

void FoundAlliance(Alliances& alliances, const std::string& leader) {
    Alliance alliance;
    alliance.id = NewThingId();
    alliance.name = "Harbour Watch";
    alliance.intro = "Everybody is welcome.";
    alliance.badge = {0, 0, 0, 0, 0, 0};
    alliance.people[leader] = {static_cast<int32_t>(AllianceRole::kALeader), 0};
    alliances.Add(std::move(alliance));
}

}  // namespace

std::string MoveInResidents(const std::filesystem::path& folder) {
    const Resident residents[] = {
        {"Marlow", 12, 90, {7, 4, 9}, 600, 0.5f},
        {"Wren", 45, 505, {11, 2, 6}, 1200, 0.75f},
        {"Osric", 120, 1500, {12, 8, 3}, 2500, 1},
    };
    Journal journal(folder);
    Accounts accounts(folder, &journal);
    Alliances alliances(folder / "alliances", &journal);
    std::string first;
    for (const Resident& resident : residents) {
        const auto isMeant = [&](const Account& account) {
            return account.IsResident() && account.profile.alias == resident.name;
        };
        const auto all = accounts.All();
        const auto known = std::ranges::find_if(all, isMeant);
        const bool isNew = known == all.end();
        Account& account =
            isNew ? accounts.Create("", resident.name) : accounts.Change((*known).Id());
        if (isNew) Furnish(account, resident);
        // Newcomers can't be invaded.
        account.profile.tutorialStep = Service<StaticDataContainer>().GetTutorialData().Count();
        account.lastLogin = Now();
        OpenStall(account, resident);
        // Older folders are full of letters to them.
        account.profile.mails->clear();
        if (&resident != residents) continue;
        first = account.Id();
        if (isNew) FoundAlliance(alliances, first);
    }
    journal.Commit();
    // Should the first one's file ever be damaged, there is this one.
    const std::filesystem::path note = folder / "accounts-id";
    const std::string known = host::ReadFile(note).value_or("");
    if (known.empty()) host::WriteFile(note, first);
    return known.empty() ? first : known;
}

}  // namespace ruvo::practice
