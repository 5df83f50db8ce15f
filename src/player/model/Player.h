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

/// The properties reported by `Player::OnPlayerPropertyChanged`.
enum class PlayerProperty : int32_t {
    Level = 0,
    Resources = 1,
    Gems = 2,
    Coins = 3,
    AggressionCount = 4,
    ShieldTimeStamp = 10,
    Trophies = 60
};

/// The signed-in player and all data that belongs to the account.
///
/// To add a model for a new feature, add it to `Models`, add an accessor, and initialise the model
/// in the constructor.
class Player : public PublicProfile {
public:
    explicit Player(const NetProfile& profile);
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;
    ~Player() override;

    RuvoManager& Ruvos();
    const RuvoManager& Ruvos() const;
    /// Returns the player's single-use breeding partners.
    RuvoSnapshotInventry& OnceRuvos();
    TeamManager& Teams();
    const TeamManager& Teams() const;
    FriendsManager& Friends();
    MailsManager& Mails();
    AllianceManager& Alliance();
    CompleteDungeonMgr& CompleteDungeon();
    QuestManager& Quests();
    SPRankingHistoryMgr& SPRankHistory();
    /// Returns the player's items, keyed by item ID as a string. Excludes balances such as coins.
    const ItemInventory<ItemInstance>& Inventory() const { return inventory; }
    /// Clears the creatures, friends and mail. Called at logout and while reconnecting.
    void clear();

    // Balances. The `Set` functions take a new total, the `update` functions a delta. If the result
    // would be negative, they return false and change nothing.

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
    /// Returns true if the player can afford `cost`, which is truncated to an integer.
    bool CanPay(float cost, Def::CurrencyType currency) const;
    bool CheckItemQuantity(int32_t itemId, int32_t cost) const;
    /// Applies item updates from the server. Quantities are new totals (see `AdjustItemQuantity`),
    /// except for invasions, which are added to the current number. Creatures are added to the
    /// player's collection.
    void UpdateItems(const ItemList& items);
    /// Converts gained quantities to the new totals that `UpdateItems` expects.
    ItemList AdjustItemQuantity(ItemList gainedItems) const;
    /// Returns the quantity of an item in the inventory. For balances such as coins, use
    /// `GetTotalQuantity`.
    int32_t GetQuantity(int32_t itemId) const;
    /// Returns the quantity of any item or balance, such as coins. Always 0 for trophies.
    int32_t GetTotalQuantity(const ItemInstance& item) const;

    // The setters below clamp out-of-range values instead of rejecting them.

    void SetExp(int64_t total);
    void updateExp(int32_t delta) { SetExp(int64_t{values.exp} + delta); }
    void SetTrophies(int64_t total);
    /// Sets the trophy count without raising an event, because the battle result screen displays
    /// the change.
    void SetTrophiesSilently(int64_t total);
    void updateTrophies(int32_t delta) { SetTrophies(int64_t{values.trophies} + delta); }
    /// Returns how many invasions the player has left.
    int32_t AggressionCount() const { return aggressionCount; }
    void SetAggressionCount(int64_t total);
    void updateAggressionCount(int32_t delta) {
        SetAggressionCount(int64_t{aggressionCount} + delta);
    }

    int32_t MaxCharacterCapacity() const;
    int32_t MaxCoupleCapacity() const { return maxCoupleCapacity; }
    int32_t PVPWinCombos() const { return pvpWinCombos; }
    void SetPVPWinCombos(int32_t value) { pvpWinCombos = value; }
    /// Returns when the player's invasion shield expires, as a Unix timestamp in seconds.
    int64_t ShieldTimeStamp() const { return shieldTimeStamp; }
    void updateShieldTimeStamp(int64_t time);
    /// Returns true if the player hasn't yet captured a creature in a real-time battle today.
    bool IsFirstWinCapture() const;
    void ChangeFirstWinTime();

    /// Requests a name change. Call `ConfirmChangeName` when the server accepts the name.
    void SendChangeNameRequest(const std::string& name);
    void ConfirmChangeName() {
        if (!pendingName.empty()) SetPlayerName(pendingName);
    }
    void SetPlayerName(std::string name);

    /// Returns the battle to resume: a dungeon ID, -1 for an invasion, -2 for a rescue, or 0 if no
    /// battle was interrupted.
    int32_t ResumeDungeonID() const { return resumeDungeonid; }
    void SetResumeDungeonID(int32_t id) { resumeDungeonid = id; }
    int32_t ResumeDungeonTeam() const { return resumeDungeonTeam; }
    void SetResumeDungeonTeam(int32_t index) { resumeDungeonTeam = index; }
    int32_t TutorialStep() const { return tutorialStep; }
    void SetTutorialStep(int32_t step) { tutorialStep = step; }
    const std::vector<int32_t>& GetFinishPopupTutorial() const { return finishPopupTutorial; }
    void AddFinishPopupTutorial(int32_t type);
    /// Returns the egg from the last breeding if the player has yet to accept it, otherwise
    /// `std::nullopt`.
    const std::optional<UnfinishedEgg>& LastCoupleRecord() const;
    void SetLastCoupleRecord(std::optional<UnfinishedEgg> egg);

    void SendTeams() const;
    /// Returns true unless the creature is both on a team and listed on the market.
    bool isAvailable(std::string_view ruvoUid) const;
    /// Returns the creature in the first slot of the first team, or null if the slot is empty.
    std::shared_ptr<Ruvo> GetLeader() const;
    /// Returns the species ID of the team leader, or 1 if there is none.
    int32_t DefaultPetID() const override;
    /// Returns the total battle power of the first team.
    int32_t TeamScore() const override;

    /// Raised with the new value when a property changes. `Level` is reported only when it
    /// increases.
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
    std::string pendingName;

    ItemInventory<ItemInstance> inventory;
    struct Models;
    std::unique_ptr<Models> models;
};

}  // namespace ruvo
