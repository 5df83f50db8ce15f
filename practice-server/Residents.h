#pragma once

#include <filesystem>
#include <string>

namespace ruvo::practice {

/// Creates or updates the residents. These built-in players allow a single player to trade, invade,
/// climb the rankings and join an alliance. Call this before a server uses the folder. Returns an
/// ID that identifies this set of accounts, including copies of it.
std::string UpdateResidents(const std::filesystem::path& folder);

}  // namespace ruvo::practice
