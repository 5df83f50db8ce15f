#pragma once

#include <optional>

#include "base/Event.h"
#include "core/Dictionary.h"
#include "social/model/Mail.h"

namespace ruvo {

/// Singleton that manages the daily login reward.
class DailyRewardManager {
public:
    /// Key for the reward's day within the seven-day cycle, starting at 1.
    static constexpr DataKey<int32_t> kDay{"days"};

    DailyRewardManager();

    /// Checks new mail for a daily reward and stores it for `Trigger`.
    void CheckDailyBonus(const MailList& mails);
    /// Shows the popup for the pending reward. Returns false if there is no pending reward or the
    /// tutorial isn't finished yet.
    bool Trigger();

private:
    /// The day of the pending reward, or `std::nullopt` if none.
    std::optional<int32_t> pendingRewardDay;
    Subscription signOutSubscription;
};

}  // namespace ruvo
