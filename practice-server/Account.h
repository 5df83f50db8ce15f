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
    /// The quantities by item ID.
    std::map<int32_t, int32_t> items = {};
};

/// Returns the number of invasions that players get per day. This is also the maximum that they can
/// have.
int32_t MaxInvasions();

/// A creature's captivity in another player's jail.
struct Captivity {
    /// The ID of the player who holds the creature.
    std::string holder;
    int64_t endTime = 0;

    static constexpr auto fields =
        Fields(Field("holder", &Captivity::holder), Field("endTime", &Captivity::endTime));
};

/// A player's account, as stored by the server.
struct Account {
    /// A relationship to another player. The values are part of the server protocol.
    enum Relationship : int32_t {
        stranger = 0,
        hasAsked = 1,
        wasAsked = 2,
        isFriend = 3,
        isBlocked = 4
    };

    /// The ID of the device that can log in without a password.
    std::string device;
    /// The latest one-time password. On the account's current device, it doesn't expire.
    std::string oneTimePassword;
    /// The password's expiry time, or 0 if the password has already moved the account to another
    /// device.
    int64_t passwordExpires = 0;
    int32_t wrongPasswords = 0;
    /// The previous password. Still accepted from the current device, in case it missed the latest
    /// one.
    std::string formerPassword;

    /// True until the player first changes something. If the device missed the response to its
    /// sign-up, the next sign-up reuses this account.
    bool isUntouched = false;

    int64_t lastLogin = 0;
    /// The time of the last login that wasn't a reconnect.
    int64_t signedIn = 0;
    /// The day of the last login reward, and the number of rewards so far. For residents,
    /// `rewardDay` is the last day on which their coins were restored.
    int64_t rewardDay = 0;
    int32_t rewards = 0;

    std::map<std::string, int32_t> relationships;

    /// The boosts that are active in the player's current dungeon.
    std::vector<int32_t> boosts;
    /// The IDs of the players who are offered as invasion targets.
    std::vector<std::string> targets;
    /// The ID of the player being invaded, or of the creature being rescued.
    std::string opponent;
    /// The player's jailed creatures, keyed by UID.
    std::map<std::string, Captivity> captives;
    /// The creatures transferred from the previous game. Each is identified by all values of its
    /// transfer request.
    std::vector<std::vector<int32_t>> arrivals;

    /// The data that the server sends at login. Values that depend on other accounts, alliances or
    /// the time are added when it is sent.
    MPProfile profile;

    const std::string& Id() const { return profile.uuid.value(); }
    /// Returns whether this is a resident, a built-in player. Residents have no device, so nobody
    /// can log in as one.
    bool IsResident() const { return device.empty(); }
    bool HasFinishedTutorial() const;
    /// Returns the number of the player's title, or 0 if the player's level is too low for one. The
    /// localisation key of a title is "common/playertitle/" followed by its number.
    int32_t Title() const;
    Relationship RelationshipTo(const std::string& id) const;
    const MPRuvoStruct* FindRuvo(std::string_view uid) const;
    MPRuvoStruct* FindRuvo(std::string_view uid) {
        return const_cast<MPRuvoStruct*>(std::as_const(*this).FindRuvo(uid));
    }
    /// Returns the player's creature with this UID. Throws a `RequestError` if there is none.
    MPRuvoStruct& GetRuvo(const NullableText& uid);
    /// Also throws if the creature has a different status.
    MPRuvoStruct& GetRuvo(const NullableText& uid, RuvoStatus status);
    bool IsInTeam(const std::string& uid) const;
    /// Removes a released creature or a used breeding partner.
    void Remove(const std::string& uid);
    bool HasRoomFor(Def::InventoryType type) const;
    /// Returns whether the player can receive the item's full quantity.
    bool HasRoomFor(const MPItemInstance& item) const;

    /// Deducts the price. Throws a `RequestError` if the player can't afford it.
    void Pay(const Price& price);
    /// Adds an item to the inventory, or to the corresponding balance or list.
    void AddItem(const MPItemInstance& item);
    /// Returns the item with its quantity set to the player's total.
    MPItemInstance WithTotalQuantity(MPItemInstance item) const;
    /// Prepares a received item for a response. The quantity becomes the player's total. Only
    /// invasions keep their quantity, because clients add it to their own total.
    MPItemInstance ToResponseItem(const MPItemInstance& item) const;

    static constexpr auto fields =
        Fields(Field("device", &Account::device).Secret(),
               Field("oneTimePassword", &Account::oneTimePassword).Secret(),
               Field("passwordExpires", &Account::passwordExpires),
               Field("wrongPasswords", &Account::wrongPasswords),
               Field("usedPassword", &Account::formerPassword).Secret(),
               Field("lastLogin", &Account::lastLogin), Field("signedIn", &Account::signedIn),
               Field("rewardDay", &Account::rewardDay), Field("rewards", &Account::rewards),
               Field("relationships", &Account::relationships), Field("boosts", &Account::boosts),
               Field("targets", &Account::targets), Field("opponent", &Account::opponent),
               Field("captives", &Account::captives), Field("arrivals", &Account::arrivals),
               Field("isUntouched", &Account::isUntouched), Field("profile", &Account::profile));

private:
    /// Returns a pointer to the player's quantity of an item, or null for creatures and for items
    /// that the player has never had.
    const int32_t* FindAmount(int32_t itemId) const;
    int32_t* FindAmount(int32_t itemId) {
        return const_cast<int32_t*>(std::as_const(*this).FindAmount(itemId));
    }
};

class Accounts : public Records<Account> {
public:
    explicit Accounts(std::filesystem::path folder, Journal* journal = nullptr);

    /// Returns the account, or null if there is none. Ignores case and surrounding spaces, because
    /// players type in the ID.
    const Account* Find(const std::string& id) const;
    /// Creates an account with the starting creatures and balances.
    Account& Create(const std::string& device, const std::string& alias);
};

}  // namespace ruvo::practice
