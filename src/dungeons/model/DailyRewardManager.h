#pragma once

#include <optional>

#include "base/Event.h"
#include "core/Dictionary.h"
#include "social/model/Mail.h"

namespace ruvo {

/// Manages the daily login reward. The server announces it by mail, and the home screen triggers
/// its popup. A singleton.
class DailyRewardManager {
public:
    /// The day within the login week, starting at 1.
    static constexpr DataKey<int32_t> kDay{"days"};

    DailyRewardManager();

    /// Checks new mails for a daily reward, and stores it until it can be shown.
    void CheckDailyBonus(const MailList& mails);
    /// Shows the pending reward. Returns false if there is none or the tutorial isn't finished yet.
    bool Trigger();

private:
    /// The day of the reward that hasn't been shown yet, if any.
    std::optional<int32_t> pendingDay;
    Subscription signOutSubscription;
};

}  // namespace ruvo
