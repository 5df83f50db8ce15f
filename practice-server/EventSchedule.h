#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ruvo::practice {

/// Adds a schedule for the event chapters and their news pages to the static data tables and
/// returns the updated JSON. One chapter is open each week, starting with the current week. Must be
/// called again when the last event ends.
std::string AddEventSchedule(std::string_view tablesJson, int64_t now);
/// Returns the number of full weeks since the Unix epoch.
int64_t GetEventWeek(int64_t now);
/// Returns the start time of the next event, as a Unix timestamp in seconds.
int64_t GetNextEventStart(int64_t now);

}  // namespace ruvo::practice
