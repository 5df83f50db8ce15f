#include "player/model/Player.h"

#include <algorithm>
#include <limits>

#include "alliance/model/AllianceManager.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "dungeons/model/CompleteDungeonMgr.h"
#include "dungeons/model/QuestManager.h"
#include "player/model/NetProfile.h"
#include "social/model/FriendsManager.h"
#include "social/model/MailsManager.h"
#include "social/model/SPRankingMgr.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

namespace {

int32_t ClampNonNegative(int64_t value, int64_t maxValue = std::numeric_limits<int32_t>::max()) {
    return static_cast<int32_t>(std::clamp<int64_t>(value, 0, std::max<int64_t>(maxValue, 0)));
}

int32_t GetLevelForExp(int32_t exp) {
    return Service<StaticDataContainer>().GetLevel(exp, Def::ExpType::Player);
}

ProfileValues CreateProfileValues(const NetProfile& profile) {
    ProfileValues values;
    values.uniqueId = profile.uuid;
    values.alias = profile.alias;
    values.exp = ClampNonNegative(profile.exp);
    values.lv = GetLevelForExp(values.exp);
    values.trophies = ClampNonNegative(profile.trophies);
    values.playerTitle = profile.playerTitle;
    return values;
}

}  // namespace

struct Player::Models {
    explicit Models(Player& player) : alliance(player) {}

    TeamManager teams;
    RuvoManager ruvos{teams};
    RuvoSnapshotInventry onceRuvos;
    FriendsManager friends;
    MailsManager mails;
    AllianceManager alliance;
    CompleteDungeonMgr completeDungeon;
    QuestManager quests;
    SPRankingHistoryMgr spRankHistory;
    std::optional<UnfinishedEgg> lastCoupleRecord;
};

Player::Player(const NetProfile& profile)
    : PublicProfile(CreateProfileValues(profile)),
      money(ClampNonNegative(profile.money)),
      gems(ClampNonNegative(profile.gems)),
      maxCoupleCapacity(profile.coupleRuvoCapacity),
      pvpWinCombos(profile.pvpWinCombos),
      aggressionCount(profile.aggressionCount),
      shieldTimeStamp(profile.shieldTimeStamp),
      firstWinCapture(profile.firstWinCapture),
      resumeDungeonid(profile.resumeDungeonid),
      resumeDungeonTeam(profile.resumeDungeonTeam),
      tutorialStep(profile.tutorialStep),
      finishPopupTutorial(profile.finishPopupTutorial),
      models(std::make_unique<Models>(*this)) {
    auto& [teams, ruvos, onceRuvos, friends, mails, alliance, completeDungeon, quests,
           spRankHistory, lastCoupleRecord] = *models;
    Service<ServerTime>().UpdateServerTime(profile.serverTimeStamp);
    ruvos.SetCapacity(profile.ruvoCapacity);
    ruvos.updateRuvos(profile.ruvos);
    friends.addFriends(profile.friends);
    teams.SetTeam(profile.teams);
    for (const auto& ruvo : profile.onceRuvos) onceRuvos.Add(ruvo->UID(), ruvo);
    UpdateItems(profile.inventory);
    mails.addMails(profile.mails);
    alliance.SetSelfAllianceRole(profile.allianceRole);
    alliance.SetAlliance(profile.allianceInfo);
    completeDungeon.SetCompleteDungeon(profile.completedDungeons);
    completeDungeon.UpdateConditionalDungeonData(profile.conditionalDungeon);
    quests.InitQuest(profile.quests);
    spRankHistory.AddHistory(profile.rankingHistory);
    lastCoupleRecord = profile.lastCoupleRecord;
}

Player::~Player() = default;

RuvoManager& Player::Ruvos() {
    return models->ruvos;
}
const RuvoManager& Player::Ruvos() const {
    return models->ruvos;
}
RuvoSnapshotInventry& Player::OnceRuvos() {
    return models->onceRuvos;
}
TeamManager& Player::Teams() {
    return models->teams;
}
const TeamManager& Player::Teams() const {
    return models->teams;
}
FriendsManager& Player::Friends() {
    return models->friends;
}
MailsManager& Player::Mails() {
    return models->mails;
}
AllianceManager& Player::Alliance() {
    return models->alliance;
}
CompleteDungeonMgr& Player::CompleteDungeon() {
    return models->completeDungeon;
}
QuestManager& Player::Quests() {
    return models->quests;
}
SPRankingHistoryMgr& Player::SPRankHistory() {
    return models->spRankHistory;
}
const std::optional<UnfinishedEgg>& Player::LastCoupleRecord() const {
    return models->lastCoupleRecord;
}
void Player::SetLastCoupleRecord(std::optional<UnfinishedEgg> egg) {
    models->lastCoupleRecord = std::move(egg);
}

void Player::clear() {
    Ruvos().clear();
    Friends().clear();
    Mails().clear();
}

int32_t Player::MaxCharacterCapacity() const {
    return Ruvos().GetMax();
}

bool Player::SetBalance(int32_t& balance, int64_t total, PlayerProperty property) {
    if (total < 0) return false;
    balance = ClampNonNegative(total);
    OnPlayerPropertyChanged(property, balance);
    return true;
}

bool Player::CanPay(float cost, Def::CurrencyType currency) const {
    const int32_t price = Truncate(cost);
    switch (currency) {
        case Def::CurrencyType::Coins:
            return money >= price;
        case Def::CurrencyType::Gem:
            return gems >= price;
    }
    return true;
}

bool Player::CheckItemQuantity(int32_t itemId, int32_t cost) const {
    if (cost == 0) return true;
    const auto item = inventory.Get(std::to_string(itemId));
    return item && item->quantity >= cost;
}

int32_t Player::GetQuantity(int32_t itemId) const {
    const auto item = inventory.Get(std::to_string(itemId));
    return item ? item->quantity : 0;
}

void Player::UpdateItems(const ItemList& items) {
    for (const ItemInstance& item : items) UpdateItem(item);
    OnPlayerInventoryChanged(items);
}

void Player::UpdateItem(const ItemInstance& item) {
    switch (item.category) {
        case Def::ItemCategory::Coins:
            SetMoney(item.quantity);
            return;
        case Def::ItemCategory::Gems:
            SetGems(item.quantity);
            return;
        case Def::ItemCategory::RuvoSnapshot:
            if (item.extra) OnceRuvos().Add(item.extra->UID(), item.extra);
            return;
        case Def::ItemCategory::Egg:
        case Def::ItemCategory::Ruvo:
            if (item.extra) Ruvos().updateRuvos({item.extra});
            return;
        case Def::ItemCategory::RuvoCapacity:
            Ruvos().SetCapacity(item.quantity);
            return;
        case Def::ItemCategory::RuvoSnapshotCapacity:
            maxCoupleCapacity = item.quantity;
            return;
        case Def::ItemCategory::RecoverPvP:
            updateAggressionCount(item.quantity);
            return;
        case Def::ItemCategory::AuctionCapacity:
        case Def::ItemCategory::Trophy:
            return;
        default:
            break;
    }
    const std::string key = std::to_string(item.id);
    if (const auto ownedItem = inventory.Get(key)) {
        ownedItem->quantity = item.quantity;
    } else {
        inventory.Add(key, std::make_shared<ItemInstance>(item));
    }
}

int32_t Player::GetTotalQuantity(const ItemInstance& item) const {
    switch (item.category) {
        case Def::ItemCategory::Coins:
            return money;
        case Def::ItemCategory::Gems:
            return gems;
        case Def::ItemCategory::RuvoCapacity:
            return Ruvos().GetMax();
        case Def::ItemCategory::RuvoSnapshotCapacity:
            return maxCoupleCapacity;
        case Def::ItemCategory::RecoverPvP:
            return aggressionCount;
        default:
            return GetQuantity(item.id);
    }
}

ItemList Player::AdjustItemQuantity(ItemList gainedItems) const {
    // If an item is listed twice, the second total includes the first quantity.
    OrderedMap<int32_t, int32_t> totals;
    for (ItemInstance& item : gainedItems) {
        if (item.category == Def::ItemCategory::RecoverPvP) continue;
        totals.Add(item.GetQuantityKey(), GetTotalQuantity(item));
        int32_t& total = totals[item.GetQuantityKey()];
        total = ClampNonNegative(int64_t{total} + item.quantity);
        item.quantity = total;
    }
    return gainedItems;
}

void Player::SetExp(int64_t total) {
    values.exp = ClampNonNegative(total);
    const int32_t previousLevel = values.lv;
    values.lv = GetLevelForExp(values.exp);
    if (values.lv > previousLevel) OnPlayerPropertyChanged(PlayerProperty::Level, values.lv);
}

void Player::SetTrophiesSilently(int64_t total) {
    values.trophies = ClampNonNegative(total);
}

void Player::SetTrophies(int64_t total) {
    SetTrophiesSilently(total);
    OnPlayerPropertyChanged(PlayerProperty::Trophies, values.trophies);
}

void Player::SetAggressionCount(int64_t total) {
    aggressionCount = ClampNonNegative(total, *Def::FindMaxAmount(Def::ItemCategory::RecoverPvP));
    OnPlayerPropertyChanged(PlayerProperty::AggressionCount, aggressionCount);
}

void Player::updateShieldTimeStamp(int64_t time) {
    shieldTimeStamp = time;
    OnPlayerPropertyChanged(PlayerProperty::ShieldTimeStamp, ClampNonNegative(time));
}

bool Player::IsFirstWinCapture() const {
    return firstWinCapture < Service<ServerTime>().NowTicks();
}

void Player::ChangeFirstWinTime() {
    const int64_t now = Service<ServerTime>().NowTicks();
    firstWinCapture = (now / ServerTime::secondsPerDay + 1) * ServerTime::secondsPerDay;
}

void Player::SendChangeNameRequest(const std::string& name) {
    pendingName = name;
    Service<ServerLink>().send(C2SChangeName::Build(name));
}

void Player::SetPlayerName(std::string name) {
    values.alias = std::move(name);
    OnPlayerNameChanged(values.alias);
}

void Player::AddFinishPopupTutorial(int32_t type) {
    if (std::ranges::find(finishPopupTutorial, type) == finishPopupTutorial.end()) {
        finishPopupTutorial.push_back(type);
    }
}

void Player::SendTeams() const {
    std::vector<C2STeamEditTeam> teams;
    for (const Team& team : Teams().GetAllTeam()) {
        const Team::Members& members = team.GetMembers();
        teams.push_back(
            {team.TeamName(), std::vector<NullableText>(members.begin(), members.end())});
    }
    Service<ServerLink>().send(C2STeamEdit::Build(teams));
}

bool Player::isAvailable(std::string_view ruvoUid) const {
    return !(Ruvos().IsOnTeam(ruvoUid) && Ruvos().IsOnTrade(ruvoUid));
}

std::shared_ptr<Ruvo> Player::GetLeader() const {
    const Team* firstTeam = Teams().GetTeam(0);
    return firstTeam ? Ruvos().getRuvo(firstTeam->GetMember(0)) : nullptr;
}

int32_t Player::DefaultPetID() const {
    const auto leader = GetLeader();
    return leader ? leader->SpeciesId() : PublicProfile::DefaultPetID();
}

int32_t Player::TeamScore() const {
    const Team* firstTeam = Teams().GetTeam(0);
    return firstTeam ? Def::GetBattleValue(Def::ToRuvos(Ruvos(), firstTeam->GetMembers())) : 0;
}

}  // namespace ruvo
