#include "practice-server/Residents.h"

#include <algorithm>

#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Social.h"
#include "host/device/Files.h"
#include "practice-server/Account.h"
#include "practice-server/Alliances.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/Journal.h"

namespace ruvo::practice {

namespace {

struct Resident {
    std::string name;
    int32_t trophies, exp;
    /// The experience of each creature.
    int32_t expPerRuvo;
    std::vector<int32_t> team;
    int32_t price;
    /// The attribute bonuses of the creature for sale, as a fraction of the maximum.
    float attributeFraction;
};

void CreateTeam(Account& account, const Resident& resident) {
    MPProfile& profile = account.profile;
    profile.ruvos->clear();
    MPTeamStruct team{"", {{}}};
    for (const int32_t speciesId : resident.team) {
        MPRuvoStruct ruvo = MakeRuvo(speciesId, resident.name, RuvoStatus::kLocateUnknown);
        ruvo.exp = resident.expPerRuvo;
        team.uids->push_back(ruvo.uid);
        profile.ruvos->push_back(std::move(ruvo));
    }
    profile.teams = {{team}};
}

/// Replaces the creature that the resident sells, which is the only one that isn't in the team.
void ReplaceOffer(Account& account, const Resident& resident, int32_t speciesId) {
    auto& ruvos = *account.profile.ruvos;
    std::erase_if(ruvos, [&](const auto& ruvo) { return !account.IsInTeam(*ruvo->uid); });
    MPRuvoStruct ruvo = MakeRuvo(speciesId, resident.name, RuvoStatus::kLocateAuctions);
    ruvo.exp = resident.expPerRuvo;
    SetAttributeShifts(ruvo, GetScaledMaxShifts(speciesId, resident.attributeFraction));
    account.profile.myAuctionItems = {{{ruvo.uid, resident.price}}};
    ruvos.push_back(std::move(ruvo));
}

void CreateAlliance(Alliances& alliances, const std::string& leader) {
    Alliance alliance;
    alliance.id = GenerateObjectId();
    alliance.name = "Harbour Watch";
    alliance.intro = "Everybody is welcome.";
    // A leaf on a red shield with yellow stripes.
    alliance.badge = {1, 2, 1, 4, 2, 0};
    alliance.memberships[leader] = {static_cast<int32_t>(AllianceRole::kALeader), 0};
    alliances.Add(std::move(alliance));
}

}  // namespace

std::string UpdateNpcAccounts(const std::filesystem::path& folder) {
    const Resident residents[] = {
        {"Marlow", 200, 1830, 90, {7, 4, 9}, 600, 0.5f},
        {"Wren", 700, 16'760, 505, {11, 2, 6}, 1200, 0.75f},
        {"Osric", 2000, 58'240, 1500, {12, 8, 3}, 2500, 1},
    };
    const std::vector<int32_t> speciesIds = Def::GetSpeciesIds();
    // Each week, every resident sells the next species in the list. The residents start a third of
    // the list apart.
    auto offerIndex = static_cast<std::size_t>(GetEventWeek(Now()));
    Journal journal(folder);
    Accounts accounts(folder, &journal);
    Alliances alliances(folder / "alliances", &journal);
    std::string firstId;
    for (const Resident& resident : residents) {
        const auto isMatch = [&](const Account& account) {
            return account.IsNpc() && account.profile.alias == resident.name;
        };
        const auto all = accounts.All();
        const auto existing = std::ranges::find_if(all, isMatch);
        const bool isNew = existing == all.end();
        Account& account =
            isNew ? accounts.Create("", resident.name) : accounts.Change((*existing).Id());
        if (isNew) CreateTeam(account, resident);
        // Players can't be invaded before they have finished the tutorial.
        account.profile.tutorialStep = Service<StaticDataContainer>().GetTutorialData().Count();
        account.lastLoginTime = Now();
        // Restores the trophies that the resident has lost, because a player who is alone on the
        // server can't win them from anybody else.
        account.profile.trophies = resident.trophies;
        account.profile.exp = resident.exp;
        ReplaceOffer(account, resident, speciesIds[offerIndex % speciesIds.size()]);
        offerIndex += speciesIds.size() / std::size(residents);
        // Earlier versions sent residents many mails.
        account.profile.mails->clear();
        if (&resident != residents) continue;
        firstId = account.Id();
        if (isNew) CreateAlliance(alliances, firstId);
    }
    journal.Commit();
    // The ID is stored separately, so that it stays the same even if the first resident's file
    // becomes corrupt.
    const std::filesystem::path idFile = folder / "accounts-id";
    const std::string storedId = host::ReadFile(idFile).value_or("");
    if (storedId.empty()) host::WriteFile(idFile, firstId);
    return storedId.empty() ? firstId : storedId;
}

}  // namespace ruvo::practice
