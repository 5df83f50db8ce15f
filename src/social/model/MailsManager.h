#pragma once

#include <optional>
#include <string_view>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "connection/model/IBoundable.h"
#include "social/model/MailCacheManager.h"

namespace ruvo {

/// Manages the player's mailbox. Claimed mail counts as read and is moved to a history stored on
/// the device.
class MailsManager : public IBoundable {
public:
    static constexpr std::string_view MailInvadedTitle = "mail/invaded/title";
    static constexpr std::string_view MailDailyRewardTitle = "mail/daily_reward_title";
    static constexpr std::string_view MailStarRewardTitle = "mail/star_reward_title";

    /// Returns the mail parameter at `index`, or an empty string if there is none.
    static std::string_view GetParameter(const Mail& mail, std::size_t index);
    /// Returns the mail parameter at `index` as an integer, or `std::nullopt` if it is missing or
    /// not an integer.
    static std::optional<int32_t> GetIntParameter(const Mail& mail, std::size_t index);
    /// Returns true if the mail has expired according to the server clock.
    static bool IsExpired(const Mail& mail);

    /// Adds unread mail, skipping messages that are already stored.
    void addMails(const MailList& newMails);
    bool hasMail(std::string_view id) const { return mails.Contains(id); }
    /// Returns the unread message with the given ID, or null if there is none.
    std::shared_ptr<Mail> getMail(std::string_view id) const;
    void readMail(const MailList& list);
    void RemoveExpiredMail();
    void RemoveMail(const MailList& list);
    /// Clears the in-memory mailbox, keeping the history on the device.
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
