#include "practice-server/Account.h"

#include <random>

#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "core/DateTimeHelper.h"
#include "definitions/Character.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Items.h"
#include "host/device/Files.h"
#include "host/time/Clock.h"

namespace ruvo::practice {

namespace {

constexpr std::size_t accountIdLength = 10;
constexpr std::size_t creatureIdLength = 16;

MPRuvoStruct NewRuvo(int32_t species, const std::string& owner, RuvoStatus status) {
    constexpr int32_t lifePoints = 10;
    MPRuvoStruct ruvo;
    ruvo.uid = RandomId(creatureIdLength);
    ruvo.id = species;
    ruvo.skillIDs = Service<StaticDataContainer>().GetRuvoData()[species].skillList;
    ruvo.firstOwnerAlias = owner;
    ruvo.createDateTime = Now();
    ruvo.lastStatus = static_cast<int32_t>(status);
    ruvo.lifePoint = ruvo.maxLifePoint = lifePoints;
    return ruvo;
}

}  // namespace

std::string RandomId(std::size_t length) {
    constexpr std::string_view letters = "23456789abcdefghijkmnpqrstuvwxyz";
    std::random_device random;
    std::string id;
    while (id.size() < length) id += letters[random() % letters.size()];
    return id;
}

int64_t Now() {
    return DateTimeHelper::ToUnixTime(Service<host::Clock>().UtcNow());
}

Account::Relationship Account::RelationshipTo(const std::string& id) const {
    const auto found = relationships.find(id);
    return found == relationships.end() ? stranger : static_cast<Relationship>(found->second);
}

MPRuvoStruct* Account::FindRuvo(std::string_view uid) {
    for (auto& ruvo : *profile.ruvos) {
        if (ruvo && ruvo->uid == uid) return &*ruvo;
    }
    return nullptr;
}

void Account::Take(const MPItemInstance& item) {
    const ItemData* const row = Service<StaticDataContainer>().GetItemData().Find(item.itemType);
    switch (row ? row->category : Def::ItemCategory::None) {
        case Def::ItemCategory::Coins:
            profile.money += item.itemquantity;
            break;
        case Def::ItemCategory::Gems:
            profile.gems += item.itemquantity;
            break;
        case Def::ItemCategory::Trophy:
            profile.trophies += item.itemquantity;
            break;
        case Def::ItemCategory::RecoverPvP:
            profile.aggressionCount += item.itemquantity;
            break;
        case Def::ItemCategory::RuvoCapacity:
            profile.ruvoCapacity += item.itemquantity;
            break;
        case Def::ItemCategory::RuvoSnapshotCapacity:
            profile.coupleRuvoCapacity += item.itemquantity;
            break;
        case Def::ItemCategory::RuvoSnapshot:
            if (item.eggData) profile.onceRuvos->push_back(item.eggData);
            break;
        case Def::ItemCategory::Egg:
        case Def::ItemCategory::Ruvo:
            if (item.eggData2) profile.ruvos->push_back(item.eggData2);
            break;
        default:
            for (auto& owned : *profile.inventory) {
                if (owned->itemType != item.itemType) continue;
                owned->itemquantity += item.itemquantity;
                return;
            }
            profile.inventory->push_back(item);
    }
}

Accounts::Accounts(std::filesystem::path place) : folder(std::move(place)) {
    std::filesystem::create_directories(folder);
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".json") continue;
        try {
            auto account = std::make_unique<Account>(ParseJsonAs<Account>(
                host::ReadFile(entry.path()).value(), entry.path().filename().string()));
            const std::string id = account->profile.uuid.value();
            accounts.emplace(id, std::move(account));
        } catch (const std::exception& error) {
            Log::Exception("An account cannot be read", error);
        }
    }
}

Account* Accounts::Find(const std::string& id) const {
    const auto found = accounts.find(id);
    return found == accounts.end() ? nullptr : found->second.get();
}

Account& Accounts::Create(const std::string& device, const std::string& alias) {
    auto made = std::make_unique<Account>();
    made->device = device;
    MPProfile& profile = made->profile;
    do {
        profile.uuid = RandomId(accountIdLength);
    } while (Find(*profile.uuid));
    profile.alias = alias;
    profile.money = 5000;
    profile.gems = 100;
    profile.ruvoCapacity = 30;
    profile.coupleRuvoCapacity = 10;
    profile.aggressionCount =
        static_cast<int32_t>(Service<StaticDataContainer>().GetGMSetting("AggressionDailyLimit"));
    profile.tutorialStep = 1;
    profile.firstWinCapture = -1;

    // One each of fire, wood and water, and something to look forward to.
    constexpr int32_t firstTeam[] = {1, 4, 10};
    constexpr int32_t firstEgg = 7;
    MPTeamStruct team{"", {{}}};
    profile.ruvos.emplace();
    for (const int32_t species : firstTeam) {
        profile.ruvos->push_back(NewRuvo(species, alias, RuvoStatus::kLocateUnknown));
        team.uids->push_back(profile.ruvos->back()->uid);
    }
    profile.ruvos->push_back(NewRuvo(firstEgg, alias, RuvoStatus::kLocateEgg));
    profile.teams = {{team}};

    profile.friends.emplace();
    profile.mails.emplace();
    profile.onceRuvos.emplace();
    profile.myAuctionItems.emplace();
    profile.completedDungeons.emplace();
    profile.inventory.emplace();
    profile.rankingHistory.emplace();
    profile.finishPopupTutorial.emplace();
    profile.questEvent.emplace();
    profile.conditionalDungeons.emplace();

    Save(*made);
    return *accounts.emplace(made->Id(), std::move(made)).first->second;
}

void Accounts::Save(const Account& account) const {
    // It holds what lets a player in.
    host::WriteFile(folder / (account.Id() + ".json"),
                    WriteJson(account).dump(-1, ' ', false, Json::error_handler_t::replace),
                    host::FileAccess::OwnerOnly);
}

}  // namespace ruvo::practice
