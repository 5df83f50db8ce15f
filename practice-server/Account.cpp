#include "practice-server/Account.h"

#include <algorithm>

#include "base/Services.h"
#include "core/DateTimeHelper.h"
#include "definitions/Formulas.h"
#include "definitions/PlayerId.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Social.h"

namespace ruvo::practice {

namespace {

constexpr std::size_t accountIdLength = 10;

/// Adds an amount to a balance. Clamps the result to prevent negative values and overflows.
void AddToBalance(int32_t& balance, int64_t amount) {
    balance = static_cast<int32_t>(
        std::clamp<int64_t>(balance + amount, 0, std::numeric_limits<int32_t>::max()));
}

/// Creates the lists that are missing in new accounts and in accounts from earlier versions.
void AddMissingLists(MPProfile& profile) {
    const auto createMissing = [](auto&... lists) {
        ((lists ? void() : void(lists.emplace())), ...);
    };
    createMissing(profile.ruvos, profile.teams, profile.friends, profile.mails, profile.onceRuvos,
                  profile.myAuctionItems, profile.completedDungeons, profile.inventory,
                  profile.rankingHistory, profile.finishPopupTutorial, profile.questEvent,
                  profile.conditionalDungeons);
}

/// Removes the expiry date from mails with items, so that the items aren't lost. Earlier versions
/// set one.
void RemoveGiftExpiry(std::vector<MPMail>& mails) {
    for (MPMail& mail : mails) {
        if (mail.items && !mail.items->empty()) mail.expiredate = DateTimeHelper::maxUnixTime;
    }
}

}  // namespace

int32_t GetMaxInvasions() {
    return *Def::FindMaxAmount(Def::ItemCategory::RecoverPvP);
}

bool Account::HasFinishedTutorial() const {
    return profile.tutorialStep >= Service<StaticDataContainer>().GetTutorialData().Count();
}

int32_t Account::Title() const {
    constexpr int32_t titleLevels[] = {5, 15, 30};
    const int32_t level =
        Service<StaticDataContainer>().GetLevel(profile.exp, Def::ExpType::Player);
    return static_cast<int32_t>(std::ranges::count_if(
        titleLevels, [=](int32_t requiredLevel) { return level >= requiredLevel; }));
}

Account::Relationship Account::GetRelationshipTo(const std::string& id) const {
    const auto found = relationships.find(id);
    return found == relationships.end() ? none : static_cast<Relationship>(found->second);
}

const MPRuvoStruct* Account::FindRuvo(std::string_view uid) const {
    for (const auto& ruvo : *profile.ruvos) {
        if (ruvo && ruvo->uid == uid) return &*ruvo;
    }
    return nullptr;
}

MPRuvoStruct& Account::GetRuvo(const NullableText& uid) {
    MPRuvoStruct* const ruvo = FindRuvo(uid.value_or(""));
    if (!ruvo) throw RequestError::UnknownObject;
    return *ruvo;
}

MPRuvoStruct& Account::GetRuvo(const NullableText& uid, RuvoStatus status) {
    MPRuvoStruct& ruvo = GetRuvo(uid);
    if (ruvo.lastStatus != status) throw RequestError::InvalidState;
    return ruvo;
}

bool Account::IsInTeam(const std::string& uid) const {
    return std::ranges::any_of(*profile.teams, [&](const MPTeamStruct& team) {
        return std::ranges::count(*team.uids, uid) > 0;
    });
}

void Account::Remove(const std::string& uid) {
    const auto hasUid = [&](const auto& ruvo) { return ruvo->uid == uid; };
    std::erase_if(*profile.ruvos, hasUid);
    std::erase_if(*profile.onceRuvos, hasUid);
    if (profile.lastCoupleRecord && profile.lastCoupleRecord->ruvoUID == uid) {
        profile.lastCoupleRecord.reset();
    }
}

bool Account::HasRoomFor(Def::InventoryType type) const {
    return type == Def::InventoryType::Ruvo
               ? std::ssize(*profile.ruvos) < profile.ruvoCapacity
               : std::ssize(*profile.onceRuvos) < profile.coupleRuvoCapacity;
}

bool Account::HasRoomFor(const MPItemInstance& item) const {
    const Def::ItemCategory category = GetItemCategory(item.itemType);
    if (const auto inventoryType = Def::FindInventoryType(category))
        return HasRoomFor(*inventoryType);
    const auto maxAmount = Def::FindMaxAmount(category);
    return !maxAmount || item.itemquantity <= *maxAmount - *FindQuantity(item.itemType);
}

const int32_t* Account::FindQuantity(int32_t itemId) const {
    switch (GetItemCategory(itemId)) {
        case Def::ItemCategory::Coins:
            return &profile.money;
        case Def::ItemCategory::Gems:
            return &profile.gems;
        case Def::ItemCategory::Trophy:
            return &profile.trophies;
        case Def::ItemCategory::RecoverPvP:
            return &profile.aggressionCount;
        case Def::ItemCategory::RuvoCapacity:
            return &profile.ruvoCapacity;
        case Def::ItemCategory::RuvoSnapshotCapacity:
            return &profile.coupleRuvoCapacity;
        case Def::ItemCategory::RuvoSnapshot:
        case Def::ItemCategory::Egg:
        case Def::ItemCategory::Ruvo:
        case Def::ItemCategory::None:
            return nullptr;
        default:
            break;
    }
    const auto ownedItem = std::ranges::find(*profile.inventory, itemId,
                                             [](const auto& item) { return item->itemType; });
    return ownedItem == profile.inventory->end() ? nullptr : &(*ownedItem)->itemquantity;
}

void Account::Pay(const Price& price) {
    const auto canAfford = [this](const auto& item) {
        const int32_t* const amount = FindQuantity(item.first);
        return item.second == 0 || (amount && *amount >= item.second);
    };
    if (profile.money < price.coins || profile.gems < price.gems ||
        !std::ranges::all_of(price.items, canAfford)) {
        throw RequestError::InsufficientFunds;
    }
    AddToBalance(profile.money, -price.coins);
    AddToBalance(profile.gems, -price.gems);
    for (const auto& [id, amount] : price.items) {
        if (amount > 0) AddToBalance(*FindQuantity(id), -amount);
    }
}

void Account::AddItem(const MPItemInstance& item) {
    if (item.eggData) {
        profile.onceRuvos->push_back(item.eggData);
    } else if (item.eggData2) {
        profile.ruvos->push_back(item.eggData2);
    } else if (int32_t* const amount = FindQuantity(item.itemType)) {
        AddToBalance(*amount, item.itemquantity);
        if (amount == &profile.aggressionCount) *amount = std::min(*amount, GetMaxInvasions());
    } else if (GetItemCategory(item.itemType) != Def::ItemCategory::None) {
        profile.inventory->push_back(item);
    }
}

MPItemInstance Account::WithTotalQuantity(MPItemInstance item) const {
    const int32_t* const amount = FindQuantity(item.itemType);
    if (!item.eggData && !item.eggData2) item.itemquantity = amount ? *amount : 0;
    return item;
}

MPItemInstance Account::ToResponseItem(const MPItemInstance& item) const {
    return GetItemCategory(item.itemType) == Def::ItemCategory::RecoverPvP
               ? item
               : WithTotalQuantity(item);
}

Accounts::Accounts(std::filesystem::path folder, Journal* journal)
    : Records(std::move(folder), journal, [](Account& account) {
          AddMissingLists(account.profile);
          RemoveGiftExpiry(*account.profile.mails);
      }) {}

const Account* Accounts::Find(const std::string& id) const {
    return Records::Find(NormalizePlayerId(id));
}

Account& Accounts::Create(const std::string& deviceId, const std::string& alias) {
    Account account;
    account.deviceId = deviceId;
    MPProfile& profile = account.profile;
    do {
        profile.uuid = GenerateObjectId(accountIdLength);
    } while (Find(*profile.uuid));
    profile.alias = alias;
    profile.money = 1000;
    profile.gems = 100;
    profile.ruvoCapacity = 30;
    profile.coupleRuvoCapacity = 10;
    profile.aggressionCount = GetMaxInvasions();
    profile.tutorialStep = 1;
    profile.firstWinCapture = -1;

    // One creature each of fire, wood and water, and an egg.
    constexpr int32_t starterSpeciesIds[] = {1, 4, 10}, starterLevel = 5;
    constexpr int32_t starterEggSpeciesId = 7;
    MPTeamStruct team{"", {{}}};
    AddMissingLists(profile);
    for (const int32_t speciesId : starterSpeciesIds) {
        MPRuvoStruct ruvo = MakeRuvo(speciesId, alias, RuvoStatus::kLocateUnknown);
        ruvo.exp =
            Service<StaticDataContainer>().GetRuvoData()[speciesId].GetRequiredExp(starterLevel);
        team.uids->push_back(ruvo.uid);
        profile.ruvos->push_back(std::move(ruvo));
    }
    profile.ruvos->push_back(MakeRuvo(starterEggSpeciesId, alias, RuvoStatus::kLocateEgg));
    profile.teams = {{team}};

    return Add(std::move(account));
}

}  // namespace ruvo::practice
