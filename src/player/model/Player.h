#pragma once

#include <optional>
#include <vector>

#include "base/Event.h"
#include "core/RecordStores.h"
#include "definitions/rows/Dungeons.h"
#include "player/model/ItemInstance.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

class AllianceManager;
class CompleteDungeonMgr;
class FriendsManager;
class MailsManager;
struct NetProfile;
class QuestManager;
class Ruvo;
class RuvoManager;
class RuvoSnapshotInventry;
class SPRankingHistoryMgr;
class TeamManager;
struct UnfinishedEgg;

/// What `Player::OnPlayerPropertyChanged` tells about.
enum class PlayerProperty : int32_t {
    Level = 0,
    Resources = 1,
    Gems = 2,
    Coins = 3,
    AggressionCount = 4,
    ShieldTimeStamp = 10,
    Trophies = 60
};

/// The player who has signed in, and all that belongs to the account.
///
/// Each theme has a model of its own, whose header is included by those who use it. One more is a
/// member of `Models`, its accessor, and a line in the constructor that fills it from the profile.
class Player : public PublicProfile {
public:
    explicit Player(const NetProfile& profile);
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;
    ~Player() override;

    RuvoManager& Ruvos();
    const RuvoManager& Ruvos() const;
    /// Partners for one breeding each.
    RuvoSnapshotInventry& OnceRuvos();
    TeamManager& Teams();
    const TeamManager& Teams() const;
    FriendsManager& Friends();
    MailsManager& Mails();
    AllianceManager& Alliance();
    CompleteDungeonMgr& CompleteDungeon();
    QuestManager& Quests();
    SPRankingHistoryMgr& SPRankHistory();
    /// All items but those that count elsewhere, such as coins, by their ids as texts.
    const ItemInventory<ItemInstance>& Inventory() const { return inventory; }
    /// Empties the lists of creatures, friends and mails, which the next login tells again.
    void clear();

    // Balances. `Set` takes the server's new one, `update` adds. One that would be negative is
    // refused: nothing changes, and the answer is false.

    int32_t Money() const { return money; }
    bool SetMoney(int64_t total) { return SetBalance(money, total, PlayerProperty::Coins); }
    bool updateMoney(int32_t delta) { return SetMoney(int64_t{money} + delta); }
    int32_t Gems() const { return gems; }
    bool SetGems(int64_t total) { return SetBalance(gems, total, PlayerProperty::Gems); }
    bool updateGem(int32_t delta) { return SetGems(int64_t{gems} + delta); }
    int32_t Resources() const { return resources; }
    bool updateResource(int32_t delta) {
        return SetBalance(resources, int64_t{resources} + delta, PlayerProperty::Resources);
    }
    /// A part of a coin or gem is free.
    bool CanPay(float cost, Def::CurrencyType currency) const;
    bool CheckItemQuantity(int32_t itemId, int32_t cost) const;
    /// Applies new totals, see `AdjustItemQuantity`. Creatures among the items come to the others,
    /// and invasions are added, as the server tells how many are new.
    void UpdateItems(const ItemList& items);
    /// Turns amounts that the player gained into new totals.
    ItemList AdjustItemQuantity(ItemList gained) const;
    /// How many of an item are in the inventory.
    int32_t QuantityOf(int32_t itemId) const;
    /// How much the player has of what an item counts as.
    int32_t CountOf(const ItemInstance& item) const;

    // These are limited in place of being refused.

    void SetExp(int64_t total);
    void updateExp(int32_t delta) { SetExp(int64_t{values.kxp} + delta); }
    void SetTrophies(int64_t total);
    /// Tells nobody, since the result of a battle shows them.
    void SetTrophiesAfterBattle(int64_t total);
    void updateTrophies(int32_t delta) { SetTrophies(int64_t{values.trophies} + delta); }
    /// How many invasions are left.
    int32_t AggressionCount() const { return aggressionCount; }
    void SetAggressionCount(int64_t total);
    void updateAggressionCount(int32_t delta) {
        SetAggressionCount(int64_t{aggressionCount} + delta);
    }

    int32_t MaxCharacterCapacity() const;
    int32_t MaxCoupleCapacity() const { return maxCoupleCapacity; }
    int32_t PVPWinCombos() const { return pvpWinCombos; }
    void SetPVPWinCombos(int32_t value) { pvpWinCombos = value; }
    /// Nobody can invade the player before this time in Unix seconds.
    int64_t ShieldTimeStamp() const { return shieldTimeStamp; }
    void updateShieldTimeStamp(int64_t time);
    /// Whether no real-time battle has brought a captive yet today.
    bool IsFirstWinCapture() const;
    void ChangeFirstWinTime();

    /// The name changes once the server has agreed.
    void SendChangeNameRequest(const std::string& name);
    void ConfirmChangeName() {
        if (!tempName.empty()) SetPlayerName(tempName);
    }
    void SetPlayerName(std::string name);

    /// The battle to resume: a dungeon, or -1 for an invasion, -2 for a rescue, 0 for none.
    int32_t ResumeDungeonID() const { return resumeDungeonid; }
    void SetResumeDungeonID(int32_t id) { resumeDungeonid = id; }
    int32_t ResumeDungeonTeam() const { return resumeDungeonTeam; }
    void SetResumeDungeonTeam(int32_t index) { resumeDungeonTeam = index; }
    int32_t TutorialStep() const { return tutorialStep; }
    void SetTutorialStep(int32_t step) { tutorialStep = step; }
    const std::vector<int32_t>& GetFinishPopupTutorial() const { return finishPopupTutorial; }
    void AddFinishPopupTutorial(int32_t type);
    /// The breeding whose result the player has not confirmed yet.
    const std::optional<UnfinishedEgg>& LastCoupleRecord() const;
    void SetLastCoupleRecord(std::optional<UnfinishedEgg> egg);

    /// Tells the server all teams as they are now.
    void SendTeams() const;
    /// False for a team member that is on the market.
    bool isAvailable(std::string_view ruvoUid) const;
    /// The first creature of the first team, or none.
    std::shared_ptr<Ruvo> GetLeader() const;
    /// The leader's species.
    int32_t DefaultPetID() const override;
    /// The power of the first team.
    int32_t TeamScore() const override;

    /// With the new value. The level is only told when it rises.
    Event<PlayerProperty, int32_t> OnPlayerPropertyChanged;
    Event<const std::string&> OnPlayerNameChanged;
    Event<const ItemList&> OnPlayerInventoryChanged;

private:
    bool SetBalance(int32_t& balance, int64_t total, PlayerProperty property);
    void UpdateItem(const ItemInstance& item);

    int32_t money, gems, resources = 0;
    int32_t maxCoupleCapacity;
    int32_t pvpWinCombos, aggressionCount;
    int64_t shieldTimeStamp, firstWinCapture;
    int32_t resumeDungeonid, resumeDungeonTeam;
    int32_t tutorialStep;
    std::vector<int32_t> finishPopupTutorial;
    std::string tempName;

    ItemInventory<ItemInstance> inventory;
    struct Models;
    std::unique_ptr<Models> models;
};

}  // namespace ruvo
