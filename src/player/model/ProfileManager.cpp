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

void ForgetAccount() {
    Service<PlayerProfileCacheDatabase>().clean();
    MailCacheManager::Forget();
    AllianceManager::Forget();
    LocalDataMgr::Instance().ForgetAccount();
    Service<host::Preferences>().Remove("RuvoHistory");
}

}  // namespace

ProfileManager::ProfileManager() {
    const auto& secrets = Service<host::SecretStore>();
    uuid = secrets.Get(uuidKey).value_or("");
    otp = std::make_shared<MP_OTP>(secrets.Get(otpKey).value_or(""));
    awaited = secrets.Get(awaitedKey).value_or("");
}

Player& ProfileManager::Me() {
    if (!player) throw std::logic_error("Nobody has signed in.");
    return *player;
}

void ProfileManager::createMe(const NetProfile& profile) {
    if (profile.uuid != uuid) {
        ForgetAccount();
        OnAccountChanged();
    }
    auto newPlayer = std::make_unique<Player>(profile);
    formerPlayer = std::exchange(player, std::move(newPlayer));
    if (!std::exchange(isSignedIn, true)) signedInSince = profile.serverTimeStamp;
    requestOTP = false;
    uuid = profile.uuid;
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
        const std::string former = secrets.Get(uuidKey).value_or("");
        if (!former.empty() && former != uuid) secrets.KeepCopy();
        secrets.Set(uuidKey, uuid);
        secrets.Set(otpKey, otp->otppw.value_or(""));
        awaited.empty() ? secrets.Remove(awaitedKey) : secrets.Set(awaitedKey, awaited);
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
