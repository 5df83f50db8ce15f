#include "player/model/ProfileManager.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "app/model/LocalDataMgr.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/PlayerId.h"
#include "host/device/Preferences.h"
#include "host/device/SecretStore.h"
#include "player/model/NetProfile.h"
#include "social/model/PlayerProfileCacheDatabase.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

namespace {

constexpr std::string_view loginsKey = "logins";
/// The secret store's keys for the account ID and the last one-time password on the default server.
constexpr std::string_view uuidKey = "token-key", otpKey = "otp-pw";

/// `Login::server` is "home" for the default server, or "at ID" for a friend's. If the ID is
/// unknown or may change, it is "perhaps" or "perhaps at ID".
constexpr std::string_view defaultServer = "home", uncertainServerPrefix = "perhaps";

/// `ownerKey` stores the account that owns the preferences with `accountKeyPrefixes`. All are in
/// the same file, so they change atomically.
constexpr std::string_view ownerKey = "Owner";
constexpr std::string_view accountKeyPrefixes[] = {
    "mail:",        "RuvoHistory",         "Alliance",
    "LastSelect",   "BattleSelectTeamIdx", "TempAggressionBattleBg",
    "ActiveDouble", "HatchingEggPos"};

}  // namespace

ProfileManager::ProfileManager()
    : currentServer(defaultServer), legacyServerName(uncertainServerPrefix) {
    const auto& secrets = Service<host::SecretStore>();
    try {
        LoadLogins();
    } catch (const std::exception&) {
        // The exception isn't logged, because its message could contain a secret.
        Log::Error("Can't read all stored logins");
    }
    otp = std::make_shared<MP_OTP>(secrets.Get(otpKey).value_or(""));
    auto& preferences = Service<host::Preferences>();
    if (preferences.Contains(ownerKey)) return;
    // Earlier versions stored the owner in the secret store.
    preferences.SetString(ownerKey, secrets.Get("last-account").value_or(UniqueIdentifier()));
}

void ProfileManager::LoadLogins() {
    const auto& secrets = Service<host::SecretStore>();
    logins = ParseJsonAs<std::vector<Login>>(secrets.Get(loginsKey).value_or("[]"), loginsKey);
    // Migrates the logins of earlier versions. These stored two secrets per server, such as
    // "token-key at ID", and kept copies.
    for (const auto& storedSecrets : secrets.GetAllVersions()) {
        for (const std::string_view kind : {uuidKey, std::string_view("awaited-account")}) {
            for (const auto& [key, account] : storedSecrets) {
                if (!key.starts_with(kind) || account.empty()) continue;
                const std::string serverSuffix = key.substr(kind.size());
                const auto device =
                    storedSecrets.find(std::string(host::deviceIdKey) + serverSuffix);
                if (device == storedSecrets.end()) continue;
                const auto isAccount = [&](const Login& login) {
                    return IsSamePlayer(login.accountId, account);
                };
                if (std::ranges::any_of(logins, isAccount)) continue;
                logins.push_back(
                    {account, device->second, std::string(uncertainServerPrefix) + serverSuffix});
            }
        }
    }
}

void ProfileManager::SelectServer(const std::string& accountsId, const std::string& serverId) {
    legacyServerName = serverId.empty() ? std::string(uncertainServerPrefix)
                                        : Format("{0} at {1}", uncertainServerPrefix, serverId);
    currentServer = accountsId.empty() ? legacyServerName : "at " + accountsId;
}

std::string ProfileManager::GetDeviceId() const {
    const std::string key(host::deviceIdKey);
    return host::DeviceId(currentServer == defaultServer ? key : key + " " + currentServer);
}

bool ProfileManager::IsOnCurrentServer(const Login& login) const {
    return login.server == currentServer || login.server == legacyServerName;
}

std::vector<Login> ProfileManager::GetLogins() const {
    std::vector<Login> serverLogins = logins;
    std::erase_if(serverLogins, [this](const Login& login) {
        return !IsOnCurrentServer(login) && !login.server.starts_with(uncertainServerPrefix);
    });
    const auto uncertainLogins = std::ranges::stable_partition(
        serverLogins, [this](const Login& login) { return IsOnCurrentServer(login); });
    std::ranges::stable_partition(serverLogins.begin(), uncertainLogins.begin(), std::identity(),
                                  &Login::hasPriority);
    std::ranges::stable_partition(serverLogins, std::logical_not(), &Login::wasRejected);
    return serverLogins;
}

std::string ProfileManager::GetDeviceIdFor(const std::string& accountId) const {
    const std::vector<Login> serverLogins = GetLogins();
    const auto knownLogin = std::ranges::find_if(
        serverLogins, [&](const Login& login) { return IsSamePlayer(login.accountId, accountId); });
    return knownLogin == serverLogins.end() ? GetDeviceId() : knownLogin->deviceId;
}

Login ProfileManager::GetLastLogin() const {
    const auto last = std::ranges::find_if(
        logins, [this](const Login& login) { return IsOnCurrentServer(login); });
    return last == logins.end() ? Login() : *last;
}

Player& ProfileManager::Me() {
    if (!player) throw std::logic_error("No player is signed in");
    return *player;
}

void ProfileManager::createMe(const NetProfile& profile) {
    if (profile.uuid != Service<host::Preferences>().GetString(ownerKey)) {
        SwitchAccount(profile.uuid);
    }
    auto newPlayer = std::make_unique<Player>(profile);
    previousPlayer = std::exchange(player, std::move(newPlayer));
    if (!std::exchange(isSignedIn, true)) signInTime = profile.serverTimeStamp;
    // Creating or transferring an account resets `hasPriority` for all typed-in accounts. Signing
    // in to one of them resets it for that account and all later ones in the list.
    bool shouldResetPriority = std::exchange(requestOTP, false) || requestedAccountId.empty();
    for (Login& login : logins) {
        login.wasRejected = false;
        if (!IsOnCurrentServer(login)) continue;
        shouldResetPriority |= login.hasPriority && IsSamePlayer(login.accountId, profile.uuid);
        if (shouldResetPriority) login.hasPriority = false;
    }
    const std::string device = GetDeviceIdFor(profile.uuid);
    std::erase_if(logins, [&](const Login& known) {
        return IsSamePlayer(known.accountId, profile.uuid) && known.deviceId == device;
    });
    logins.insert(logins.begin(), {profile.uuid, device, currentServer});
    save();
    OnSignedIn(*player, profile);
}

void ProfileManager::SwitchAccount(const std::string& next) {
    Service<PlayerProfileCacheDatabase>().clean();
    auto& preferences = Service<host::Preferences>();
    preferences.SwitchAccount(accountKeyPrefixes, preferences.GetString(ownerKey), next);
    preferences.SetString(ownerKey, next);
    preferences.Save();
    LocalDataMgr::Instance().ReloadAccountValues();
    OnAccountChanged();
}

void ProfileManager::clear() {
    if (player) player->clear();
    isSignedIn = false;
    OnSignedOut();
}

void ProfileManager::setOTP(MP_OTP password) {
    otp = std::make_shared<MP_OTP>(std::move(password));
    save();
}

bool ProfileManager::AddUnconfirmedLogin(const std::string& accountId) {
    logins.insert(logins.begin(),
                  {accountId, GetDeviceIdFor(accountId), currentServer, true, true});
    const bool isSaved = save();
    if (!isSaved) RemoveUnconfirmedLogin();
    return isSaved;
}

void ProfileManager::RemoveUnconfirmedLogin() {
    logins.erase(logins.begin());
    save();
}

void ProfileManager::MarkRejected(const Login& login, bool isAccountUnknown) {
    const auto storedLogin = std::ranges::find(logins, login);
    if (storedLogin == logins.end()) return;
    storedLogin->wasRejected = true;
    if (!isAccountUnknown || !storedLogin->hasPriority || !IsOnCurrentServer(*storedLogin)) return;
    storedLogin->hasPriority = false;
    // Moves the login to the front, so that `GetLastLogin` returns it. The player is then notified
    // if another account signs in instead.
    std::rotate(logins.begin(), storedLogin, storedLogin + 1);
    save();
}

bool ProfileManager::save() {
    isLoginStored = false;
    try {
        auto& secrets = Service<host::SecretStore>();
        secrets.Set(loginsKey,
                    WriteJson(logins).dump(-1, ' ', false, Json::error_handler_t::replace));
        if (currentServer == defaultServer) {
            secrets.Set(uuidKey, UniqueIdentifier());
            secrets.Set(otpKey, otp->otppw.value_or(""));
        }
        isLoginStored = true;
    } catch (const std::exception& error) {
        Log::Exception("Can't save the login", error);
    }
    return isLoginStored;
}

Player& Me() {
    return Service<ProfileManager>().Me();
}

}  // namespace ruvo
