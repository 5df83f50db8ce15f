#pragma once

#include <optional>
#include <string_view>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "connection/model/IBoundable.h"
#include "social/model/MailCacheManager.h"

namespace ruvo {

/// The player's mailbox. Claimed mail counts as read and is moved to a history on the device.
class MailsManager : public IBoundable {
public:
    static constexpr std::string_view MailInvadedTitle = "mail/invaded/title";
    static constexpr std::string_view MailDailyRewardTitle = "mail/daily_reward_title";
    static constexpr std::string_view MailStarRewardTitle = "mail/star_reward_title";

    /// Returns an empty string if the mail has no such parameter.
    static std::string_view GetParameter(const Mail& mail, std::size_t index);
    /// Returns `std::nullopt` if the parameter is missing or not an integer.
    static std::optional<int32_t> GetNumber(const Mail& mail, std::size_t index);
    /// Uses the server's clock, not the device's.
    static bool IsExpired(const Mail& mail);

    /// Adds unread mail. Existing entries are left unchanged.
    void addMails(const MailList& newMails);
    bool hasMail(std::string_view id) const { return mails.Contains(id); }
    /// Returns null if there is no unread mail with this ID.
    std::shared_ptr<Mail> getMail(std::string_view id) const;
    void readMail(const MailList& list);
    void RemoveExpiredMail();
    void RemoveMail(const MailList& list);
    /// Clears the mailbox in memory. The history on the device is kept.
    void clear();

    /// Returns all unread mail, newest first.
    MailList getMails() const;
    /// Returns all read mail, most recently read first.
    MailList getReadedMails();

    int32_t GetMax() const override { return 200; }
    int32_t GetCount() const override { return static_cast<int32_t>(mails.Count()); }

    Event<const MailList&> OnMailDatasetChanged;

private:
    OrderedMap<std::string, std::shared_ptr<Mail>> mails;
    MailCacheManager cache;
};

}  // namespace ruvo
