#pragma once

#include <optional>

#include "base/Event.h"
#include "core/Dictionary.h"
#include "social/model/Mail.h"

namespace ruvo {

/// Shows the reward of the day, which the server announces by mail, when the home screen is ready
/// for it. Exists once.
class DailyRewardManager {
public:
    /// The day of the login week, from 1.
    static constexpr DataKey<int32_t> kDays{"days"};

    DailyRewardManager();

    /// Remembers the reward if there is one among the new mails.
    void CheckDailyBonus(const MailList& mails);
    /// Shows the last reward that waits. False when there is none or the tutorial still runs.
    bool Trigger();

private:
    /// The day of the login week, from 1.
    std::optional<int32_t> pendingDay;
    Subscription signedOut;
};

}  // namespace ruvo
