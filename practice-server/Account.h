#pragma once

#include <map>

#include "practice-server/GameObjects.h"
#include "practice-server/Records.h"
#include "practice-server/RequestError.h"
#include "wire/records/AccountRecords.h"

namespace ruvo::practice {

/// A price in coins, gems and items.
struct Price {
    int64_t coins = 0, gems = 0;
    /// Item quantities, keyed by item ID.
    std::map<int32_t, int32_t> items = {};
};

/// Returns the maximum number of invasions that a player can have. Invasions are refilled to this
/// number each day.
int32_t GetMaxInvasions();

/// The captor and release time of a captured creature.
struct Captivity {
    /// The captor's player ID.
    std::string holder;
    int64_t endTime = 0;

    static constexpr auto fields =
        Fields(Field("holder", &Captivity::holder), Field("endTime", &Captivity::endTime));
};

/// A player account, as stored by the server.
struct Account {
    /// The player's relationship to another player. The values are part of the wire protocol.
    enum Relationship : int32_t {
        none = 0,
        requestSent = 1,
        requestReceived = 2,
        friends = 3,
        blocked = 4
    };

    /// The ID of the device that can sign in without a password.
    std::string deviceId;
    /// The latest one-time password, which lets the player sign in on another device. It never
    /// expires on the account's current device.
    std::string oneTimePassword;
    /// The expiry time displayed for `oneTimePassword`, as a Unix timestamp in seconds. The
    /// password stays valid until that day has ended in all time zones. 0 if it has been used or
    /// doesn't exist.
    int64_t displayedPasswordExpiry = 0;
    int32_t wrongPasswordCount = 0;
    /// The previous one-time password. Still accepted from the current device, which may not have
    /// received the latest one.
    std::string previousPassword;

    /// True from sign-up until the first call to `Client::GetMutableAccount`. If the sign-up
    /// response is lost, the device's next attempt reuses the account.
    bool isUntouched = false;

    int64_t lastLoginTime = 0;
    /// When the player last signed in, as a Unix timestamp in seconds. Not set by sign-up or
    /// reconnection.
    int64_t sessionStartTime = 0;
    /// The day of the last daily reward, in days since the Unix epoch. For NPC accounts, the last
    /// day for which their coins were replenished.
    int64_t lastRewardDay = 0;
    /// The total number of daily rewards received.
    int32_t rewards = 0;

    std::map<std::string, int32_t> relationships;

    /// The item IDs of the boosts active in the current dungeon.
    std::vector<int32_t> activeBoostIds;
    /// The IDs of the players currently offered as invasion targets.
    std::vector<std::string> invasionTargetIds;
    /// The ID of the player being invaded or, during a rescue, the UID of the captive creature.
    std::string opponentId;
    /// The captor and release time of each of the player's captive creatures, keyed by creature
    /// UID.
    std::map<std::string, Captivity> captives;
    /// The creatures already transferred from the previous game, stored as the values of their
    /// transfer requests.
    std::vector<std::vector<int32_t>> transferredRuvos;

    /// The profile sent to the client at login. Values that depend on other accounts, alliances or
    /// the current time are set only in the copy that is sent.
    MPProfile profile;

    const std::string& Id() const { return profile.uuid.value(); }
    /// Returns true if the account belongs to an NPC. Clients can't sign in to these accounts.
    bool IsNpc() const { return deviceId.empty(); }
    bool HasFinishedTutorial() const;
    /// Returns the ID of the player's title, or 0 if the player's level is too low for one.
    int32_t Title() const;
    Relationship GetRelationshipTo(const std::string& id) const;
    const MPRuvoStruct* FindRuvo(std::string_view uid) const;
    MPRuvoStruct* FindRuvo(std::string_view uid) {
        return const_cast<MPRuvoStruct*>(std::as_const(*this).FindRuvo(uid));
    }
    /// Returns the player's creature with the given UID. Throws a `RequestError` if it doesn't
    /// exist.
    MPRuvoStruct& GetRuvo(const NullableText& uid);
    /// Returns the player's creature with the given UID. Throws a `RequestError` if it doesn't
    /// exist or has a different status.
    MPRuvoStruct& GetRuvo(const NullableText& uid, RuvoStatus status);
    bool IsInTeam(const std::string& uid) const;
    /// Removes a creature or a single-use breeding partner from the account.
    void Remove(const std::string& uid);
    bool HasRoomFor(Def::InventoryType type) const;
    /// Returns true if the player has room for the item's full quantity.
    bool HasRoomFor(const MPItemInstance& item) const;

    /// Deducts the price. Throws a `RequestError` if the player can't afford it.
    void Pay(const Price& price);
    /// Adds an item to the player's creatures, balances or inventory, depending on its type.
    /// Doesn't check `HasRoomFor`, but discards invasions above the maximum.
    void AddItem(const MPItemInstance& item);
    /// Returns a copy of `item` with its quantity set to the player's total. The quantity of eggs
    /// and creatures is left unchanged.
    MPItemInstance WithTotalQuantity(MPItemInstance item) const;
    /// Returns a copy of a newly received item for the response to the client, with its quantity
    /// set to the player's new total. Invasions keep the received quantity, because clients add it
    /// to their own total.
    MPItemInstance ToResponseItem(const MPItemInstance& item) const;

    static constexpr auto fields = Fields(
        Field("device", &Account::deviceId).AsSecret(),
        Field("oneTimePassword", &Account::oneTimePassword).AsSecret(),
        Field("passwordExpires", &Account::displayedPasswordExpiry),
        Field("wrongPasswords", &Account::wrongPasswordCount),
        Field("usedPassword", &Account::previousPassword).AsSecret(),
        Field("lastLogin", &Account::lastLoginTime), Field("signedIn", &Account::sessionStartTime),
        Field("rewardDay", &Account::lastRewardDay), Field("rewards", &Account::rewards),
        Field("relationships", &Account::relationships), Field("boosts", &Account::activeBoostIds),
        Field("targets", &Account::invasionTargetIds), Field("opponent", &Account::opponentId),
        Field("captives", &Account::captives), Field("arrivals", &Account::transferredRuvos),
        Field("isUntouched", &Account::isUntouched), Field("profile", &Account::profile));

private:
    /// Returns a pointer to the item's stored quantity, or null for creatures and for items that
    /// the player has never owned.
    const int32_t* FindQuantity(int32_t itemId) const;
    int32_t* FindQuantity(int32_t itemId) {
        return const_cast<int32_t*>(std::as_const(*this).FindQuantity(itemId));
    }
};

class Accounts : public Records<Account> {
public:
    explicit Accounts(std::filesystem::path folder, Journal* journal = nullptr);

    /// Returns the account with the given player ID, or null if there is none. Ignores case and
    /// surrounding spaces.
    const Account* Find(const std::string& id) const;
    /// Creates an account with the starter creatures and initial balances.
    Account& Create(const std::string& deviceId, const std::string& alias);
};

}  // namespace ruvo::practice
