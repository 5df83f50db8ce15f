#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ruvo::practice {

/// The static tables, with the chapters of events open one after the other, each for a week, in
/// which its news page is shown, too. The first to open is the one whose turn it is; once all have
/// had theirs, new tables are needed.
std::string WithEventTurns(std::string_view tables, int64_t now);
/// Another number whenever the next event's turn has come.
int64_t EventTurn(int64_t now);
/// When that will be.
int64_t NextEventTurn(int64_t now);

}  // namespace ruvo::practice
