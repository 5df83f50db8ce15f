#include "social/model/MailsManager.h"

#include <algorithm>
#include <charconv>

#include "base/Services.h"
#include "definitions/ServerTime.h"

namespace ruvo {

std::string_view MailsManager::GetParameter(const Mail& mail, std::size_t index) {
    return index < mail.parameters.size() ? std::string_view(mail.parameters[index])
                                          : std::string_view();
}

std::optional<int32_t> MailsManager::GetIntParameter(const Mail& mail, std::size_t index) {
    std::string_view text = GetParameter(mail, index);
    if (text.starts_with("+") && !text.starts_with("+-")) text.remove_prefix(1);
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

bool MailsManager::IsExpired(const Mail& mail) {
    return mail.expireDate <= Service<ServerTime>().NowTicks();
}

void MailsManager::addMails(const MailList& newMails) {
    for (const auto& mail : newMails) mails.Add(mail->id, mail);
    OnMailDatasetChanged(newMails);
}

std::shared_ptr<Mail> MailsManager::getMail(std::string_view id) const {
    const auto* found = mails.Find(id);
    return found ? *found : nullptr;
}

void MailsManager::readMail(const MailList& list) {
    MailList newlyRead;
    for (const auto& mail : list) {
        if (!mails.Remove(mail->id)) continue;
        mail->claimDate = Service<ServerTime>().NowTicks();
        newlyRead.push_back(mail);
    }
    cache.add(newlyRead);
    OnMailDatasetChanged(list);
}

void MailsManager::RemoveExpiredMail() {
    MailList expired;
    for (const auto& [id, mail] : mails) {
        if (IsExpired(*mail)) expired.push_back(mail);
    }
    RemoveMail(expired);
}

void MailsManager::RemoveMail(const MailList& list) {
    for (const auto& mail : list) mails.Remove(mail->id);
    OnMailDatasetChanged(list);
}

void MailsManager::clear() {
    mails.Clear();
    cache.clean();
}

MailList MailsManager::getMails() const {
    MailList sorted;
    for (const auto& [id, mail] : mails) sorted.push_back(mail);
    std::ranges::stable_sort(sorted, std::greater(), &Mail::createDate);
    return sorted;
}

MailList MailsManager::getReadedMails() {
    MailList sorted = cache.getCachedList();
    std::ranges::stable_sort(sorted, std::greater(), &Mail::claimDate);
    return sorted;
}

}  // namespace ruvo
