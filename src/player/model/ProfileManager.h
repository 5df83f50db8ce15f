#pragma once

#include "player/model/Player.h"

namespace ruvo {

struct MP_OTP;

/// Who has signed in, and the login that this device remembers. Exists once.
class ProfileManager {
public:
    ProfileManager();

    bool IsSignedIn() const { return isSignedIn; }
    /// The player who has signed in. After a log-out it stays for the screens that close, without
    /// creatures, friends and mails. Fails when nobody has signed in yet.
    Player& Me();
    const Player& Me() const { return const_cast<ProfileManager*>(this)->Me(); }

    /// Makes the player and remembers the account. What belonged to another one is forgotten.
    void createMe(const NetProfile& profile);
    /// Logs out. The login stays remembered.
    void clear();

    /// From now on the login for this server counts. Each that this device visits has its own and
    /// hears of no other, and knows the device by an id of its own. `id` is what the server calls
    /// itself.
    void Visit(const std::string& id);
    /// By which the present server knows this device. Fails when it can't be stored.
    std::string DeviceId() const;
    /// The remembered account; empty before the first login.
    const std::string& UniqueIdentifier() const { return uuid; }
    /// An account to which this device has sent a one-time password and got no answer. It may be
    /// the device's own since then, which a login finds out when the remembered one is missing or
    /// unknown. Empty when there is none.
    const std::string& AwaitedAccount() const { return awaited; }
    const MP_OTP& OTP() const { return *otp; }
    /// When the player signed in by hand, in Unix seconds by the server's clock. Returning after a
    /// lost connection changes nothing.
    int64_t SignedInSince() const { return signedInSince; }
    /// Remembers the password that the server gave for another device.
    void setOTP(MP_OTP password);
    /// Remembers the account before a password for it leaves, so that whoever misses the answer, or
    /// is killed before it, can still come in. False when that can't be stored.
    bool AwaitAccount(std::string account);
    /// Stores the login, and keeps that of another account beside it. False when the device has no
    /// room for it.
    bool save();
    /// Whether the next start will know the account.
    bool IsStored() const { return isStored; }

    /// The player chose to sign in with a one-time password. It ends with the login.
    bool requestOTP = false;
    /// The account that the server has last been asked for; empty for a new one.
    std::string requestedAccount;

    /// Another account signs in than the last time, before its player is made: whoever keeps
    /// something of an account forgets it.
    Event<> OnAccountChanged;
    /// There is a new player. What lives as long as the program subscribes to it afresh, and takes
    /// what it needs from the profile.
    Event<Player&, const NetProfile&> OnSignedIn;
    /// The player has logged out.
    Event<> OnSignedOut;

private:
    void Load();

    std::unique_ptr<Player> player;
    /// The last screens of its scene may still hold parts of it.
    std::unique_ptr<Player> formerPlayer;
    bool isSignedIn = false, isStored = true;
    int64_t signedInSince = 0;
    /// Empty for the program's own server, and for one that says no id.
    std::string visited;
    std::string uuid, awaited;
    /// Whose letters and choices are on this device.
    std::string lastPlayer;
    std::shared_ptr<const MP_OTP> otp;
};

/// Short for `Service<ProfileManager>().Me()`.
Player& Me();

}  // namespace ruvo
