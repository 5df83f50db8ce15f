#pragma once

#include <optional>
#include <string_view>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "connection/model/IBoundable.h"
#include "social/model/MailCacheManager.h"

namespace ruvo {

/// The player's mailbox. A mail whose gifts have been claimed counts as read and goes to a history
/// on the device.
class MailsManager : public IBoundable {
public:
    static constexpr std::string_view MailInvadedTitle = "mail/invaded/title";
    static constexpr std::string_view MailDailyRewardTitle = "mail/daily_reward_title";
    static constexpr std::string_view MailStarRewardTitle = "mail/star_reward_title";

    /// Empty when the mail lacks it.
    static std::string_view GetParameter(const Mail& mail, std::size_t place);
    /// None when the mail lacks it or it is no whole number.
    static std::optional<int32_t> GetNumber(const Mail& mail, std::size_t place);
    /// By the server's clock.
    static bool IsExpired(const Mail& mail);

    /// Unread mails that are here already stay as they are.
    void addMails(const MailList& newMails);
    bool hasMail(std::string_view id) const { return mails.Contains(id); }
    /// The unread mail, or none.
    std::shared_ptr<Mail> getMail(std::string_view id) const;
    void readMail(const MailList& list);
    void RemoveExpiredMail();
    void RemoveMail(const MailList& list);
    /// The stored history stays.
    void clear();

    /// The unread ones, the newest first.
    MailList getMails() const;
    /// The last one read comes first.
    MailList getReadedMails();

    int32_t GetMax() const override { return 200; }
    int32_t GetCount() const override { return static_cast<int32_t>(mails.Count()); }

    Event<const MailList&> OnMailDatasetChanged;

private:
    OrderedMap<std::string, std::shared_ptr<Mail>> mails;
    MailCacheManager cache;
};

}  // namespace ruvo
