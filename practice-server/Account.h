#pragma once

#include <map>

#include "practice-server/Records.h"
#include "practice-server/Refusal.h"
#include "practice-server/Things.h"
#include "wire/records/AccountRecords.h"

namespace ruvo::practice {

/// What something costs. It is paid as a whole or not at all.
struct Price {
    int64_t coins = 0, gems = 0;
    /// Amounts by the id of the item.
    std::map<int32_t, int32_t> items = {};
};

/// Of one player on one day.
int32_t MostInvasions();

/// A creature in another player's jail.
struct Captivity {
    /// The player who holds it.
    std::string holder;
    int64_t endTime = 0;

    static constexpr auto fields =
        Fields(Field("holder", &Captivity::holder), Field("endTime", &Captivity::endTime));
};

/// What the server knows of a player.
struct Account {
    /// The numbers that travel as "relationship".
    enum Relationship : int32_t {
        stranger = 0,
        hasAsked = 1,
        wasAsked = 2,
        isFriend = 3,
        isBlocked = 4
    };

    /// The device that may log in without a password.
    std::string device;
    /// The last one that the device was told, or has come with. There it serves on any day.
    std::string oneTimePassword;
    /// 0 once it has brought the account to another device.
    int64_t passwordExpires = 0;
    int32_t wrongPasswords = 0;
    /// The one before, in case the device has missed the last one.
    std::string formerPassword;

    /// The player has signed up and changed nothing since. The device may not have heard the
    /// answer.
    bool isUntouched = false;

    int64_t lastLogin = 0;
    /// The last login that was no mere return after a lost connection.
    int64_t signedIn = 0;
    /// The day of the last login reward, and how many there were. On theirs, residents have had new
    /// coins.
    int64_t rewardDay = 0;
    int32_t rewards = 0;

    std::map<std::string, int32_t> relationships;

    /// The boosts of the dungeon in which the player fights.
    std::vector<int32_t> boosts;
    /// The players whom the player may invade, as they were last shown.
    std::vector<std::string> targets;
    /// The player who is being invaded, or the creature that is being freed.
    std::string opponent;
    /// By creature.
    std::map<std::string, Captivity> captives;
    /// The creatures that have come over from the earlier game, each by all that is known of it.
    std::vector<std::vector<int32_t>> arrivals;

    /// What a login tells, but for what follows from other accounts, alliances and the time: that
    /// is put in when it is sent.
    MPProfile profile;

    const std::string& Id() const { return profile.uuid.value(); }
    /// Somebody whom nobody plays: without a device, nobody can log in.
    bool IsResident() const { return device.empty(); }
    bool HasFinishedTutorial() const;
    /// "common/playertitle/" and the number name it. It grows with the player's level; 0 for none.
    int32_t Title() const;
    Relationship RelationshipTo(const std::string& id) const;
    const MPRuvoStruct* FindRuvo(std::string_view uid) const;
    MPRuvoStruct* FindRuvo(std::string_view uid) {
        return const_cast<MPRuvoStruct*>(std::as_const(*this).FindRuvo(uid));
    }
    /// Refuses when the player has no such creature.
    MPRuvoStruct& GetRuvo(const NullableText& uid);
    /// Refuses as well when its status is another one.
    MPRuvoStruct& GetRuvo(const NullableText& uid, RuvoStatus status);
    bool IsInTeam(const std::string& uid) const;
    /// Creatures that have been released or used up.
    void Remove(const std::string& uid);
    bool HasRoomFor(Def::InventoryType type) const;
    /// Whether the player would keep all of it.
    bool HasRoomFor(const MPItemInstance& item) const;

    /// Refuses when the player hasn't got it all.
    void Pay(const Price& price);
    /// Puts an item, a balance or a creature where it belongs.
    void Take(const MPItemInstance& item);
    /// The same item with the amount that the player has now.
    MPItemInstance Held(MPItemInstance item) const;
    /// What answers say of an item that the player has just taken: the same, but for invasions,
    /// which clients add to what they know.
    MPItemInstance Taken(const MPItemInstance& item) const;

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
    /// Where the amount of an item stands; none for what is no amount.
    const int32_t* FindAmount(int32_t itemId) const;
    int32_t* FindAmount(int32_t itemId) {
        return const_cast<int32_t*>(std::as_const(*this).FindAmount(itemId));
    }
};

class Accounts : public Records<Account> {
public:
    explicit Accounts(std::filesystem::path folder, Journal* journal = nullptr);

    /// None when nobody has this id, as players type it.
    const Account* Find(const std::string& id) const;
    /// Makes an account that can play at once.
    Account& Create(const std::string& device, const std::string& alias);
};

}  // namespace ruvo::practice
