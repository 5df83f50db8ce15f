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
/// The account at home, and its last one-time password.
constexpr std::string_view uuidKey = "token-key", otpKey = "otp-pw";

/// What servers are called in `Login`: the program's own one, a friend's ("at ID"), and one whose
/// id may change or is unknown ("perhaps at ID", "perhaps").
constexpr std::string_view home = "home", perhaps = "perhaps";

/// Whose letters and choices the device keeps under keys with these beginnings. That stands in the
/// same file, so that a killed program leaves both or neither.
constexpr std::string_view ownerKey = "Owner";
constexpr std::string_view ofAccount[] = {
    "mail:",        "RuvoHistory",         "Alliance",
    "LastSelect",   "BattleSelectTeamIdx", "TempAggressionBattleBg",
    "ActiveDouble", "HatchingEggPos"};

}  // namespace

ProfileManager::ProfileManager() : server(home), formerName(perhaps) {
    const auto& secrets = Service<host::SecretStore>();
    try {
        ReadLogins();
    } catch (const std::exception&) {
        // What is wrong with them could show a secret.
        Log::Error("Not all logins can be read.");
    }
    otp = std::make_shared<MP_OTP>(secrets.Get(otpKey).value_or(""));
    auto& preferences = Service<host::Preferences>();
    if (preferences.Has(ownerKey)) return;
    // Versions before had it with the secrets.
    preferences.SetString(ownerKey, secrets.Get("last-account").value_or(UniqueIdentifier()));
}

void ProfileManager::ReadLogins() {
    const auto& secrets = Service<host::SecretStore>();
    logins = ParseJsonAs<std::vector<Login>>(secrets.Get(loginsKey).value_or("[]"), loginsKey);
    // Versions before had two secrets for each server, such as "token-key at ID", and kept copies.
    for (const auto& kept : secrets.WithFormer()) {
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
                logins.push_back({account, device->second, std::string(perhaps) + place});
            }
        }
    }
}

void ProfileManager::Visit(const std::string& accountsId, const std::string& serverId) {
    formerName = serverId.empty() ? std::string(perhaps) : Format("{0} at {1}", perhaps, serverId);
    server = accountsId.empty() ? formerName : "at " + accountsId;
}

std::string ProfileManager::DeviceId() const {
    const std::string key(host::deviceKey);
    return host::DeviceId(server == home ? key : key + " " + server);
}

bool ProfileManager::IsHere(const Login& login) const {
    return login.server == server || login.server == formerName;
}

std::vector<Login> ProfileManager::Logins() const {
    std::vector<Login> here = logins;
    std::erase_if(here, [this](const Login& login) {
        return !IsHere(login) && !login.server.starts_with(perhaps);
    });
    const auto others =
        std::ranges::stable_partition(here, [this](const Login& login) { return IsHere(login); });
    std::ranges::stable_partition(here.begin(), others.begin(), std::identity(), &Login::isFirst);
    std::ranges::stable_partition(here, std::logical_not(), &Login::wasRefused);
    return here;
}

std::string ProfileManager::DeviceFor(const std::string& account) const {
    const std::vector<Login> here = Logins();
    const auto known = std::ranges::find_if(
        here, [&](const Login& login) { return IsSamePlayer(login.account, account); });
    return known == here.end() ? DeviceId() : known->device;
}

Login ProfileManager::LastLogin() const {
    const auto last = std::ranges::find_if(logins, [this](const Login& l) { return IsHere(l); });
    return last == logins.end() ? Login() : *last;
}

Player& ProfileManager::Me() {
    if (!player) throw std::logic_error("Nobody has signed in.");
    return *player;
}

void ProfileManager::createMe(const NetProfile& profile) {
    if (profile.uuid != Service<host::Preferences>().GetString(ownerKey)) {
        ChangeAccount(profile.uuid);
    }
    auto newPlayer = std::make_unique<Player>(profile);
    formerPlayer = std::exchange(player, std::move(newPlayer));
    if (!std::exchange(isSignedIn, true)) signedInSince = profile.serverTimeStamp;
    // Whoever begins anew or brings an account over waits for none that was typed before. Those
    // stand behind it.
    bool isOver = std::exchange(requestOTP, false) || requestedAccount.empty();
    for (Login& login : logins) {
        login.wasRefused = false;
        if (!IsHere(login)) continue;
        isOver |= login.isFirst && IsSamePlayer(login.account, profile.uuid);
        if (isOver) login.isFirst = false;
    }
    const std::string device = DeviceFor(profile.uuid);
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
    preferences.ChangeOwner(ofAccount, preferences.GetString(ownerKey), next);
    preferences.SetString(ownerKey, next);
    preferences.Save();
    LocalDataMgr::Instance().LoadAccount();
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

bool ProfileManager::AwaitAccount(const std::string& account) {
    logins.insert(logins.begin(), {account, DeviceFor(account), server, true, true});
    const bool isNoted = save();
    if (!isNoted) StopAwaiting();
    return isNoted;
}

void ProfileManager::StopAwaiting() {
    logins.erase(logins.begin());
    save();
}

void ProfileManager::PutBack(const Login& refused, bool isUnknown) {
    const auto known = std::ranges::find(logins, refused);
    if (known == logins.end()) return;
    known->wasRefused = true;
    if (!isUnknown || !known->isFirst || !IsHere(*known)) return;
    known->isFirst = false;
    // So that the player hears of it.
    std::rotate(logins.begin(), known, known + 1);
    save();
}

bool ProfileManager::save() {
    isStored = false;
    try {
        auto& secrets = Service<host::SecretStore>();
        secrets.Set(loginsKey,
                    WriteJson(logins).dump(-1, ' ', false, Json::error_handler_t::replace));
        if (server == home) {
            secrets.Set(uuidKey, UniqueIdentifier());
            secrets.Set(otpKey, otp->otppw.value_or(""));
        }
        isStored = true;
    } catch (const std::exception& error) {
        Log::Exception("The login cannot be remembered", error);
    }
    return isStored;
}

Player& Me() {
    return Service<ProfileManager>().Me();
}

}  // namespace ruvo
