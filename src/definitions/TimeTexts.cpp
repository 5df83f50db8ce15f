#include "definitions/TimeTexts.h"

#include <algorithm>

#include "base/Services.h"
#include "core/DateTimeHelper.h"
#include "definitions/LanguageMgr.h"
#include "definitions/ServerTime.h"

namespace ruvo::Def {

namespace {

/// A duration in several units. Each value is the total duration, truncated to that unit.
struct TimeLeft {
    int64_t days, hours, minutes, seconds;
};

/// Returns the time left until `timestamp`, which is clamped to the valid range.
TimeLeft GetTimeLeft(int64_t timestamp) {
    const int64_t date =
        std::clamp(timestamp, DateTimeHelper::minUnixTime, DateTimeHelper::maxUnixTime);
    const TimeSpan left = DateTimeHelper::FromUnixTime(date) - Service<ServerTime>().Now();
    const int64_t seconds = left.ticks / TimeSpan::ticksPerSecond;
    return {seconds / 86400, seconds / 3600, seconds / 60, seconds};
}

std::string FormatUnit(int64_t number, std::string_view unit) {
    return std::to_string(number) + std::string(unit);
}

std::string GetLessThanMinuteText() {
    return LanguageMgr::getText("common/lessThan") + FormatUnit(1, Service<LanguageMgr>().min);
}

}  // namespace

std::string GetTimeRemain(int64_t timestamp) {
    return GetTimeRemainLongFormat(timestamp, 1);
}

std::string GetTimeRemainLongFormat(int64_t timestamp, int limit) {
    const TimeLeft left = GetTimeLeft(timestamp);
    if (left.minutes < 1) return GetLessThanMinuteText();
    const LanguageMgr& units = Service<LanguageMgr>();
    std::string text;
    const auto add = [&](int64_t whole, int64_t part, std::string_view unit) {
        if (whole > 0 && limit-- > 0) text += FormatUnit(part, unit);
    };
    add(left.days, left.days, units.day);
    add(left.hours, left.hours % 24, units.hr);
    add(left.minutes, left.minutes % 60, units.min);
    return text;
}

std::string GetLastLoginString(int64_t timestamp, std::string_view keyNow) {
    const TimeLeft left = GetTimeLeft(timestamp);
    if (left.seconds == 0) {
        return LanguageMgr::getText(keyNow.empty() ? "common/lastlogin/now" : keyNow);
    }
    const LanguageMgr& units = Service<LanguageMgr>();
    std::string text = "0";
    if (left.days < 0) {
        text = FormatUnit(-left.days, units.day);
    } else if (left.hours < 0) {
        text = FormatUnit(-left.hours, units.hr);
    } else if (left.minutes < 0) {
        text = FormatUnit(-left.minutes, units.min);
    } else if (left.seconds < 0) {
        text = FormatUnit(-left.seconds, units.sec);
    }
    return text + LanguageMgr::getText("common/lastlogin/unit");
}

std::string GetHatchTimeLeft(int64_t timestamp) {
    const TimeLeft left = GetTimeLeft(timestamp);
    if (timestamp == -1 || left.seconds <= 0) return LanguageMgr::getText("hatch/timeup");
    return LanguageMgr::GetTimeFormat(left.seconds, 20);
}

}  // namespace ruvo::Def
