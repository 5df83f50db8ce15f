#pragma once

#include <optional>

#include "base/Event.h"
#include "core/Dictionary.h"
#include "social/model/Mail.h"

namespace ruvo {

/// A singleton that manages the daily login reward.
class DailyRewardManager {
public:
    /// Key for the 1-based day of the reward within the seven-day cycle.
    static constexpr DataKey<int32_t> kDay{"days"};

    DailyRewardManager();

    /// Looks for a daily reward in new mail and stores it for `Trigger`.
    void CheckDailyBonus(const MailList& mails);
    /// Shows the popup for the pending reward. Returns false if no reward is pending or the
    /// tutorial isn't finished yet.
    bool Trigger();

private:
    /// The day of the pending reward, or `std::nullopt` if there is none.
    std::optional<int32_t> pendingRewardDay;
    Subscription signOutSubscription;
};

}  // namespace ruvo
