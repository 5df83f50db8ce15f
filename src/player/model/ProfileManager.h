#pragma once

#include "base/Fields.h"
#include "player/model/Player.h"

namespace ruvo {

struct MP_OTP;

/// How this device comes into an account.
struct Login {
    std::string account;
    /// By which the account's server knows this device.
    std::string device;
    /// Where it is, as far as anybody knows.
    std::string server;
    /// As the player has typed it. Nobody knows whether the server has ever let it in.
    bool isAwaited = false;
    /// An awaited one is tried first until the server lets it in or doesn't know it.
    bool isFirst = false;
    /// The others have their turn until somebody comes in, also when the server has hung up on it.
    /// This isn't stored.
    bool wasRefused = false;

    static constexpr auto fields =
        Fields(Field("account", &Login::account).Secret(), Field("device", &Login::device).Secret(),
               Field("server", &Login::server), Field("isAwaited", &Login::isAwaited),
               Field("isFirst", &Login::isFirst));
    bool operator==(const Login&) const = default;
};

/// Who has signed in, and all logins that this device has ever had. Exists once.
class ProfileManager {
public:
    ProfileManager();

    bool IsSignedIn() const { return isSignedIn; }
    /// The player who has signed in. After a log-out it stays for the screens that close, without
    /// creatures, friends and mails. Fails when nobody has signed in yet.
    Player& Me();
    const Player& Me() const { return const_cast<ProfileManager*>(this)->Me(); }

    /// Makes the player and remembers the account. What the device keeps of the last one is put
    /// away.
    void createMe(const NetProfile& profile);
    /// Logs out. The login stays remembered.
    void clear();

    /// From now on the logins for this server count. It is known by the accounts that it keeps; an
    /// older one has only an id that may change, or none. Each server knows the device by another
    /// id, and none hears of a login that is certainly for somebody else's.
    void Visit(const std::string& accountsId, const std::string& serverId);
    /// For a new account here. Fails when it can't be stored.
    std::string DeviceId() const;
    /// What may open an account here: the accounts on this server, those first that are awaited and
    /// then the last one, and after them those of which it isn't certain where they are.
    std::vector<Login> Logins() const;
    /// The one that was here last; without an account before the first login.
    Login LastLogin() const;
    std::string UniqueIdentifier() const { return LastLogin().account; }
    const MP_OTP& OTP() const { return *otp; }
    /// When the player signed in by hand, in Unix seconds by the server's clock. Returning after a
    /// lost connection changes nothing.
    int64_t SignedInSince() const { return signedInSince; }
    /// Remembers the password that the server gave for another device.
    void setOTP(MP_OTP password);
    /// Puts an account first before a password for it leaves, so that whoever misses the answer, or
    /// is killed before it, still comes in. False when that can't be stored.
    bool AwaitAccount(const std::string& account);
    /// The password was refused.
    void StopAwaiting();
    /// The server has refused one that the device remembers. If it doesn't know an awaited one,
    /// that no longer comes before the others.
    void PutBack(const Login& refused, bool isUnknown);
    /// Stores the logins. False when the device has no room for them.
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
    void ReadLogins();
    bool IsHere(const Login& login) const;
    std::string DeviceFor(const std::string& account) const;
    void ChangeAccount(const std::string& next);

    std::unique_ptr<Player> player;
    /// The last screens of its scene may still hold parts of it.
    std::unique_ptr<Player> formerPlayer;
    bool isSignedIn = false, isStored = true;
    int64_t signedInSince = 0;
    /// The last one that came in is the first. None is ever taken out.
    std::vector<Login> logins;
    /// The present server, and what it was called when it was older.
    std::string server, formerName;
    std::shared_ptr<const MP_OTP> otp;
};

/// Short for `Service<ProfileManager>().Me()`.
Player& Me();

}  // namespace ruvo
