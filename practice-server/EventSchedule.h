#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ruvo::practice {

/// Adds a schedule for event chapters and their news pages to the static data tables, and returns
/// the result. Each chapter is open for one week, starting with the current week. Call this again
/// at the end of the schedule.
std::string ScheduleEvents(std::string_view tables, int64_t now);
/// Returns the week number of `now`. A different event is open each week.
int64_t EventWeek(int64_t now);
/// Returns when the next event opens, in Unix seconds.
int64_t NextEventStart(int64_t now);

}  // namespace ruvo::practice
