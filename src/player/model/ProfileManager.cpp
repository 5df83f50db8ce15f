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

ProfileManager::ProfileManager() : server(defaultServer), legacyServerName(uncertainServerPrefix) {
    const auto& secrets = Service<host::SecretStore>();
    try {
        ReadLogins();
    } catch (const std::exception&) {
        // The exception isn't logged, because its message could contain a secret.
        Log::Error("Can't read all stored logins");
    }
    otp = std::make_shared<MP_OTP>(secrets.Get(otpKey).value_or(""));
    auto& preferences = Service<host::Preferences>();
    if (preferences.Has(ownerKey)) return;
    // Earlier versions stored the owner in the secret store.
    preferences.SetString(ownerKey, secrets.Get("last-account").value_or(UniqueIdentifier()));
}

void ProfileManager::ReadLogins() {
    const auto& secrets = Service<host::SecretStore>();
    logins = ParseJsonAs<std::vector<Login>>(secrets.Get(loginsKey).value_or("[]"), loginsKey);
    // Migrates the logins of earlier versions. These stored two secrets per server, such as
    // "token-key at ID", and kept copies.
    for (const auto& kept : secrets.AllCopies()) {
        for (const std::string_view kind : {uuidKey, std::string_view("awaited-account")}) {
            for (const auto& [key, account] : kept) {
                if (!key.starts_with(kind) || account.empty()) continue;
                const std::string place = key.substr(kind.size());
                const auto device = kept.find(std::string(host::deviceKey) + place);
                if (device == kept.end()) continue;
                const auto isAccount = [&](const Login& login) {
                    return IsSamePlayer(login.account, account);
                };
                if (std::ranges::any_of(logins, isAccount)) continue;
                logins.push_back(
                    {account, device->second, std::string(uncertainServerPrefix) + place});
            }
        }
    }
}

void ProfileManager::SelectServer(const std::string& accountsId, const std::string& serverId) {
    legacyServerName = serverId.empty() ? std::string(uncertainServerPrefix)
                                        : Format("{0} at {1}", uncertainServerPrefix, serverId);
    server = accountsId.empty() ? legacyServerName : "at " + accountsId;
}

std::string ProfileManager::DeviceId() const {
    const std::string key(host::deviceKey);
    return host::DeviceId(server == defaultServer ? key : key + " " + server);
}

bool ProfileManager::IsOnCurrentServer(const Login& login) const {
    return login.server == server || login.server == legacyServerName;
}

std::vector<Login> ProfileManager::Logins() const {
    std::vector<Login> here = logins;
    std::erase_if(here, [this](const Login& login) {
        return !IsOnCurrentServer(login) && !login.server.starts_with(uncertainServerPrefix);
    });
    const auto others = std::ranges::stable_partition(
        here, [this](const Login& login) { return IsOnCurrentServer(login); });
    std::ranges::stable_partition(here.begin(), others.begin(), std::identity(), &Login::isFirst);
    std::ranges::stable_partition(here, std::logical_not(), &Login::wasRejected);
    return here;
}

std::string ProfileManager::GetDeviceIdFor(const std::string& account) const {
    const std::vector<Login> here = Logins();
    const auto known = std::ranges::find_if(
        here, [&](const Login& login) { return IsSamePlayer(login.account, account); });
    return known == here.end() ? DeviceId() : known->device;
}

Login ProfileManager::LastLogin() const {
    const auto last =
        std::ranges::find_if(logins, [this](const Login& l) { return IsOnCurrentServer(l); });
    return last == logins.end() ? Login() : *last;
}

Player& ProfileManager::Me() {
    if (!player) throw std::logic_error("No player is signed in");
    return *player;
}

void ProfileManager::createMe(const NetProfile& profile) {
    if (profile.uuid != Service<host::Preferences>().GetString(ownerKey)) {
        ChangeAccount(profile.uuid);
    }
    auto newPlayer = std::make_unique<Player>(profile);
    previousPlayer = std::exchange(player, std::move(newPlayer));
    if (!std::exchange(isSignedIn, true)) signInTime = profile.serverTimeStamp;
    // Creating or transferring an account resets `isFirst` for all typed-in accounts. Signing in to
    // one of them resets it for that account and all later ones in the list.
    bool isOver = std::exchange(requestOTP, false) || requestedAccount.empty();
    for (Login& login : logins) {
        login.wasRejected = false;
        if (!IsOnCurrentServer(login)) continue;
        isOver |= login.isFirst && IsSamePlayer(login.account, profile.uuid);
        if (isOver) login.isFirst = false;
    }
    const std::string device = GetDeviceIdFor(profile.uuid);
    std::erase_if(logins, [&](const Login& known) {
        return IsSamePlayer(known.account, profile.uuid) && known.device == device;
    });
    logins.insert(logins.begin(), {profile.uuid, device, server});
    save();
    OnSignedIn(*player, profile);
}

void ProfileManager::ChangeAccount(const std::string& next) {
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

bool ProfileManager::AddUnconfirmedLogin(const std::string& account) {
    logins.insert(logins.begin(), {account, GetDeviceIdFor(account), server, true, true});
    const bool isNoted = save();
    if (!isNoted) RemoveUnconfirmedLogin();
    return isNoted;
}

void ProfileManager::RemoveUnconfirmedLogin() {
    logins.erase(logins.begin());
    save();
}

void ProfileManager::MarkRejected(const Login& login, bool isUnknown) {
    const auto known = std::ranges::find(logins, login);
    if (known == logins.end()) return;
    known->wasRejected = true;
    if (!isUnknown || !known->isFirst || !IsOnCurrentServer(*known)) return;
    known->isFirst = false;
    // Moves the login to the front, so that `LastLogin` returns it. The player is then notified if
    // another account signs in instead.
    std::rotate(logins.begin(), known, known + 1);
    save();
}

bool ProfileManager::save() {
    isStored = false;
    try {
        auto& secrets = Service<host::SecretStore>();
        secrets.Set(loginsKey,
                    WriteJson(logins).dump(-1, ' ', false, Json::error_handler_t::replace));
        if (server == defaultServer) {
            secrets.Set(uuidKey, UniqueIdentifier());
            secrets.Set(otpKey, otp->otppw.value_or(""));
        }
        isStored = true;
    } catch (const std::exception& error) {
        Log::Exception("Can't save the login", error);
    }
    return isStored;
}

Player& Me() {
    return Service<ProfileManager>().Me();
}

}  // namespace ruvo
