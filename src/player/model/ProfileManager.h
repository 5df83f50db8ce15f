#pragma once

#include "base/Fields.h"
#include "player/model/Player.h"

namespace ruvo {

struct MP_OTP;

/// The credentials for signing in to an account from this device.
struct Login {
    std::string accountId;
    /// This device's ID on the server that hosts the account.
    std::string deviceId;
    /// The server that hosts the account. Starts with "perhaps" if this is uncertain.
    std::string server;
    /// True if the player entered the account ID manually and hasn't yet signed in with it.
    bool isUnconfirmed = false;
    /// Whether to try this login before the others. Manually entered accounts have priority until
    /// the player signs in to them or a newer account, or the server reports that they are unknown.
    bool hasPriority = false;
    /// Whether `MarkRejected` was called for this login since the last successful sign-in. Rejected
    /// logins are tried last. Not persisted.
    bool wasRejected = false;

    static constexpr auto fields =
        Fields(Field("account", &Login::accountId).AsSecret(),
               Field("device", &Login::deviceId).AsSecret(), Field("server", &Login::server),
               Field("isAwaited", &Login::isUnconfirmed), Field("isFirst", &Login::hasPriority));
    bool operator==(const Login&) const = default;
};

/// Manages the signed-in player and the logins stored on this device. A singleton.
class ProfileManager {
public:
    ProfileManager();

    bool IsSignedIn() const { return isSignedIn; }
    /// Returns the signed-in player. Throws if nobody has signed in yet.
    ///
    /// After a logout, returns the previous player, because closing screens may still use it. Its
    /// creatures, friends and mail have been cleared.
    Player& Me();
    const Player& Me() const { return const_cast<ProfileManager*>(this)->Me(); }

    /// Creates the player and stores the login. If the account has changed, also switches to its
    /// preferences and archives those of the previous account until that account signs in again.
    void createMe(const NetProfile& profile);
    /// Signs the player out, keeping the stored login.
    void clear();

    /// Sets the current server, which determines the available logins. If `accountsId` is empty,
    /// `serverId` identifies the server, although that ID may change. Older servers may have
    /// neither.
    ///
    /// This device has a different ID on each server. Logins known to belong to one server are
    /// never sent to another.
    void SelectServer(const std::string& accountsId, const std::string& serverId);
    /// Returns the device ID for a new account on the current server. Throws if the ID can't be
    /// stored on the device.
    std::string GetDeviceId() const;
    /// Returns the logins for the current server in the order in which to try them: logins with
    /// `hasPriority`, other logins (most recent first), logins whose server is uncertain, and
    /// finally rejected logins.
    std::vector<Login> GetLogins() const;
    /// Returns the most recent login on the current server. If there is none, the result has an
    /// empty `accountId`.
    Login GetLastLogin() const;
    std::string UniqueIdentifier() const { return GetLastLogin().accountId; }
    const MP_OTP& OTP() const { return *otp; }
    /// Returns the server time of the last login, as a Unix timestamp in seconds. Not affected by
    /// reconnects.
    int64_t SignInTime() const { return signInTime; }
    /// Stores the one-time password for signing in on another device.
    void setOTP(MP_OTP password);
    /// Stores a login for a manually entered account ID, ahead of all other logins. Returns false
    /// on failure.
    ///
    /// Must be called before sending the one-time password, so that the player can still sign in if
    /// the response is lost.
    bool AddUnconfirmedLogin(const std::string& accountId);
    /// Removes the login stored by `AddUnconfirmedLogin`. Called if the server rejects the one-time
    /// password.
    void RemoveUnconfirmedLogin();
    /// Marks a stored login as rejected. If `isAccountUnknown` is true, also resets `hasPriority`.
    void MarkRejected(const Login& login, bool isAccountUnknown);
    /// Stores the logins on the device. Returns false on failure, e.g. if the disk is full.
    bool save();
    /// Returns true if the last call to `save` succeeded. If not, the login may be lost when the
    /// game restarts.
    bool IsLoginStored() const { return isLoginStored; }

    /// True if the player chose to sign in with a one-time password. Reset after a successful
    /// login.
    bool requestOTP = false;
    /// The account ID in the last login request, or an empty string if a new account was requested.
    std::string requestedAccountId;

    /// Raised when a different account signs in, before its player is created. Listeners must clear
    /// the previous account's data.
    Event<> OnAccountChanged;
    /// Raised after each login, which creates a new `Player` object.
    Event<Player&, const NetProfile&> OnSignedIn;
    Event<> OnSignedOut;

private:
    void LoadLogins();
    bool IsOnCurrentServer(const Login& login) const;
    std::string GetDeviceIdFor(const std::string& accountId) const;
    void SwitchAccount(const std::string& next);

    std::unique_ptr<Player> player;
    /// The previous player, kept alive because closing screens may still use it.
    std::unique_ptr<Player> previousPlayer;
    bool isSignedIn = false, isLoginStored = true;
    int64_t signInTime = 0;
    /// All stored logins, most recent first. Only `RemoveUnconfirmedLogin` removes accounts.
    std::vector<Login> logins;
    /// The values of `Login::server` that identify the current server. Logins stored before the
    /// server had an `accountsId` use `legacyServerName`.
    std::string currentServer, legacyServerName;
    std::shared_ptr<const MP_OTP> otp;
};

/// Shorthand for `Service<ProfileManager>().Me()`.
Player& Me();

}  // namespace ruvo
