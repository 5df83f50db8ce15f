#pragma once

#include "base/Fields.h"
#include "player/model/Player.h"

namespace ruvo {

struct MP_OTP;

/// The credentials for signing in to an account from this device.
struct Login {
    std::string account;
    /// This device's ID on the account's server.
    std::string device;
    /// The account's server, as far as it is known.
    std::string server;
    /// True if the player typed in the account ID and hasn't signed in with it yet.
    bool isAwaited = false;
    /// True if this login is tried before the others. Typed-in accounts have this priority until
    /// they sign in, or until the server reports that they don't exist.
    bool isFirst = false;
    /// True if the server has rejected the login since the last successful one. Rejected logins are
    /// tried last. Not stored.
    bool wasRejected = false;

    static constexpr auto fields =
        Fields(Field("account", &Login::account).Secret(), Field("device", &Login::device).Secret(),
               Field("server", &Login::server), Field("isAwaited", &Login::isAwaited),
               Field("isFirst", &Login::isFirst));
    bool operator==(const Login&) const = default;
};

/// Manages the signed-in player and the logins stored on this device. A singleton.
class ProfileManager {
public:
    ProfileManager();

    bool IsSignedIn() const { return isSignedIn; }
    /// Returns the signed-in player. After a logout, returns the previous one, because closing
    /// screens may still use it. Its creatures, friends and mails are cleared. Throws if nobody has
    /// signed in yet.
    Player& Me();
    const Player& Me() const { return const_cast<ProfileManager*>(this)->Me(); }

    /// Creates the player and stores the login. If the account has changed, archives the previous
    /// account's preferences until it signs in again.
    void createMe(const NetProfile& profile);
    /// Signs the player out, but keeps the stored login.
    void clear();

    /// Selects the current server, identified by `accountsId`. Older servers have only a
    /// `serverId`, which may change, or no ID at all. Each server receives its own device ID, and
    /// no logins that are known to belong to another server.
    void SelectServer(const std::string& accountsId, const std::string& serverId);
    /// Returns the device ID for a new account on the current server. Throws if it can't be stored.
    std::string DeviceId() const;
    /// Returns the logins to try on the current server, in this order: logins with `isFirst`, other
    /// logins from latest to oldest, logins whose server is uncertain, and rejected logins.
    std::vector<Login> Logins() const;
    /// Returns the latest login on the current server. Its account is empty before the first login.
    Login LastLogin() const;
    std::string UniqueIdentifier() const { return LastLogin().account; }
    const MP_OTP& OTP() const { return *otp; }
    /// The server time of the login, in Unix seconds. Reconnecting doesn't change it.
    int64_t SignInTime() const { return signInTime; }
    /// Stores the one-time password for signing in on another device.
    void setOTP(MP_OTP password);
    /// Stores a typed-in account as the first login. Called before its password is sent, so that
    /// the player can sign in even if the response is lost. Returns false if it can't be stored.
    bool AddUnconfirmedLogin(const std::string& account);
    /// Removes the login that `AddUnconfirmedLogin` added. Called if the server rejects its
    /// password.
    void RemoveUnconfirmedLogin();
    /// Marks a stored login as rejected. If the server doesn't know the account, also resets
    /// `isFirst`.
    void MarkRejected(const Login& login, bool isUnknown);
    /// Stores the logins. Returns false if that fails, for example because the disk is full.
    bool save();
    /// Whether the last `save` succeeded. If not, the login may be missing after a restart.
    bool IsStored() const { return isStored; }

    /// True if the player chose to sign in with a one-time password. Reset by a successful login.
    bool requestOTP = false;
    /// The account of the last login request; empty for a new account.
    std::string requestedAccount;

    /// Raised when another account signs in, before its player is created. Listeners clear the data
    /// of the previous account.
    Event<> OnAccountChanged;
    /// Raised after each login. Long-lived services use it to subscribe to the new player's events
    /// and read the profile.
    Event<Player&, const NetProfile&> OnSignedIn;
    Event<> OnSignedOut;

private:
    void ReadLogins();
    bool IsOnCurrentServer(const Login& login) const;
    std::string GetDeviceIdFor(const std::string& account) const;
    void ChangeAccount(const std::string& next);

    std::unique_ptr<Player> player;
    /// The previous player, kept alive because closing screens may still use it.
    std::unique_ptr<Player> previousPlayer;
    bool isSignedIn = false, isStored = true;
    int64_t signInTime = 0;
    /// All stored logins, from latest to oldest. A login is removed only if its password is
    /// rejected.
    std::vector<Login> logins;
    /// The current server, and its name in logins stored before it had an `accountsId`. Both have
    /// the format of `Login::server`.
    std::string server, legacyServerName;
    std::shared_ptr<const MP_OTP> otp;
};

/// Short for `Service<ProfileManager>().Me()`.
Player& Me();

}  // namespace ruvo
