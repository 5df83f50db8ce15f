#include "player/model/ProfileManager.h"

#include <stdexcept>

#include "alliance/model/AllianceManager.h"
#include "app/model/LocalDataMgr.h"
#include "base/Log.h"
#include "base/Services.h"
#include "host/device/Preferences.h"
#include "host/device/SecretStore.h"
#include "player/model/NetProfile.h"
#include "social/model/MailCacheManager.h"
#include "social/model/PlayerProfileCacheDatabase.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

namespace {

constexpr std::string_view uuidKey = "token-key";
constexpr std::string_view otpKey = "otp-pw";
constexpr std::string_view awaitedKey = "awaited-account";
constexpr std::string_view lastPlayerKey = "last-account";
/// Whether it is known to which server the login without a server's id belongs.
constexpr std::string_view isPlacedKey = "token-is-placed";

std::string KeyOf(std::string_view secret, std::string_view server) {
    return server.empty() ? std::string(secret) : Format("{0} at {1}", secret, server);
}

void ForgetAccount() {
    Service<PlayerProfileCacheDatabase>().clean();
    MailCacheManager::Forget();
    AllianceManager::Forget();
    LocalDataMgr::Instance().ForgetAccount();
    Service<host::Preferences>().Remove("RuvoHistory");
}

}  // namespace

ProfileManager::ProfileManager() {
    Load();
    lastPlayer = Service<host::SecretStore>().Get(lastPlayerKey).value_or(uuid);
}

void ProfileManager::Load() {
    const auto& secrets = Service<host::SecretStore>();
    uuid = secrets.Get(KeyOf(uuidKey, visited)).value_or("");
    otp = std::make_shared<MP_OTP>(secrets.Get(KeyOf(otpKey, visited)).value_or(""));
    awaited = secrets.Get(KeyOf(awaitedKey, visited)).value_or("");
}

void ProfileManager::Visit(const std::string& id) {
    if (id == visited) return;
    auto& secrets = Service<host::SecretStore>();
    const std::string unplaced = secrets.Get(isPlacedKey) ? "" : secrets.Get(uuidKey).value_or("");
    if (!unplaced.empty() && !secrets.Get(KeyOf(uuidKey, id))) {
        // It was made before servers said who they are, and may be for this one.
        secrets.Set(KeyOf(host::deviceKey, id), host::DeviceId());
        secrets.Set(KeyOf(awaitedKey, id), unplaced);
    }
    visited = id;
    Load();
}

std::string ProfileManager::DeviceId() const {
    return host::DeviceId(KeyOf(host::deviceKey, visited));
}

Player& ProfileManager::Me() {
    if (!player) throw std::logic_error("Nobody has signed in.");
    return *player;
}

void ProfileManager::createMe(const NetProfile& profile) {
    if (profile.uuid != lastPlayer) {
        ForgetAccount();
        OnAccountChanged();
    }
    auto newPlayer = std::make_unique<Player>(profile);
    formerPlayer = std::exchange(player, std::move(newPlayer));
    if (!std::exchange(isSignedIn, true)) signedInSince = profile.serverTimeStamp;
    requestOTP = false;
    uuid = lastPlayer = profile.uuid;
    awaited.clear();
    save();
    OnSignedIn(*player, profile);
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

bool ProfileManager::AwaitAccount(std::string account) {
    awaited = std::move(account);
    return save();
}

bool ProfileManager::save() {
    isStored = false;
    try {
        auto& secrets = Service<host::SecretStore>();
        const std::string former = secrets.Get(KeyOf(uuidKey, visited)).value_or("");
        if (!former.empty() && former != uuid) secrets.KeepCopy();
        secrets.Set(KeyOf(uuidKey, visited), uuid);
        secrets.Set(KeyOf(otpKey, visited), otp->otppw.value_or(""));
        awaited.empty() ? secrets.Remove(KeyOf(awaitedKey, visited))
                        : secrets.Set(KeyOf(awaitedKey, visited), awaited);
        secrets.Set(lastPlayerKey, lastPlayer);
        if (secrets.Get(uuidKey) == uuid) secrets.Set(isPlacedKey, "true");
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
