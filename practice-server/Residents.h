#pragma once

#include <filesystem>
#include <string>

namespace ruvo::practice {

/// Creates or updates the NPC accounts that a single player can trade with, invade and join in an
/// alliance. Returns the account database's ID, which copies of the folder share. Must be called
/// before a server opens the folder.
std::string UpdateNpcAccounts(const std::filesystem::path& folder);

}  // namespace ruvo::practice
