#include "social/model/MailCacheManager.h"

#include <ranges>

#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Preferences.h"

namespace ruvo {

namespace {

constexpr std::string_view mailIdsKey = "mail:keys";
constexpr std::string_view mailKey = "mail:data:{0}";
constexpr std::string_view giftKey = "mail:item:{0}";

std::vector<std::string> LoadMailIds() {
    std::vector<std::string> ids;
    const std::string keys = Service<host::Preferences>().GetString(mailIdsKey);
    for (const auto& part : keys | std::views::split(':')) {
        if (!part.empty()) ids.emplace_back(part.begin(), part.end());
    }
    return ids;
}

void SaveMail(const Mail& mail) {
    auto& preferences = Service<host::Preferences>();
    preferences.SetString(Format(mailKey, mail.id), WriteJson(mail).dump());
    if (mail.gift.empty()) return;
    preferences.SetString(Format(giftKey, mail.id), WriteJson(mail.gift.front()).dump());
}

template <class Mails>
void SaveMailIds(const Mails& mails) {
    std::string keys;
    for (const auto& [id, mail] : mails) keys += id + ':';
    auto& preferences = Service<host::Preferences>();
    preferences.SetString(mailIdsKey, keys);
    preferences.Save();
}

}  // namespace

std::vector<MailCacheManager::Record> MailCacheManager::getCachedList() {
    std::vector<Record> all;
    for (const auto& [id, mail] : assets) all.push_back(mail);
    return all;
}

void MailCacheManager::add(const MailList& mails) {
    bool hasNewMail = false;
    for (const Record& mail : mails) {
        if (!assets.Add(mail->id, mail)) continue;
        SaveMail(*mail);
        hasNewMail = true;
    }
    if (hasNewMail) SaveMailIds(assets);
}

MailCacheManager::Record MailCacheManager::get(std::string_view id) {
    const Record* found = assets.Find(id);
    return found ? *found : nullptr;
}

void MailCacheManager::save() {
    for (const auto& [id, mail] : assets) SaveMail(*mail);
    SaveMailIds(assets);
}

void MailCacheManager::load() {
    const auto& preferences = Service<host::Preferences>();
    for (const std::string& id : LoadMailIds()) {
        const std::string text = preferences.GetString(Format(mailKey, id));
        const std::string gift = preferences.GetString(Format(giftKey, id));
        if (text.empty()) continue;
        try {
            auto mail = std::make_shared<Mail>(ParseJsonAs<Mail>(text, "stored mail"));
            if (!gift.empty()) mail->gift = {ParseJsonAs<ItemInstance>(gift, "stored gift")};
            assets.Set(id, std::move(mail));
        } catch (const MalformedDataError& error) {
            Log::Exception("Skipping an invalid stored mail", error);
        }
    }
}

}  // namespace ruvo
