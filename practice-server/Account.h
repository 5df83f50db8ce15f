#pragma once

#include <filesystem>
#include <map>
#include <memory>

#include "wire/records/AccountRecords.h"

namespace ruvo::practice {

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
    /// Empty when there is none, or after too many wrong ones.
    std::string oneTimePassword;
    int64_t passwordExpires = 0;
    int32_t wrongPasswords = 0;

    int64_t lastLogin = 0;
    /// The day of the last login reward, counted from 1970, and how many there were.
    int64_t rewardDay = 0;
    int32_t rewards = 0;

    std::map<std::string, int32_t> relationships;
    /// All but the friends and the server's time, which are added when it is sent.
    MPProfile profile;

    const std::string& Id() const { return *profile.uuid; }
    Relationship RelationshipTo(const std::string& id) const;
    MPRuvoStruct* FindRuvo(std::string_view uid);
    /// Puts an item, a balance or a creature where it belongs.
    void Take(const MPItemInstance& item);

    static constexpr auto fields = Fields(
        Field("device", &Account::device).Secret(),
        Field("oneTimePassword", &Account::oneTimePassword).Secret(),
        Field("passwordExpires", &Account::passwordExpires),
        Field("wrongPasswords", &Account::wrongPasswords), Field("lastLogin", &Account::lastLogin),
        Field("rewardDay", &Account::rewardDay), Field("rewards", &Account::rewards),
        Field("relationships", &Account::relationships), Field("profile", &Account::profile));
};

/// The accounts, each in a file of its own that always holds a whole state.
class Accounts {
public:
    /// Reads what the folder holds. Damaged files are logged and left alone.
    explicit Accounts(std::filesystem::path folder);

    /// None when nobody has this id.
    Account* Find(const std::string& id) const;
    /// Makes an account that can play at once.
    Account& Create(const std::string& device, const std::string& alias);
    /// After every change, before the player is told.
    void Save(const Account& account) const;

private:
    std::filesystem::path folder;
    std::map<std::string, std::unique_ptr<Account>> accounts;
};

/// Random letters and digits that are hard to mistake for each other.
std::string RandomId(std::size_t length);
/// In Unix seconds.
int64_t Now();

}  // namespace ruvo::practice
