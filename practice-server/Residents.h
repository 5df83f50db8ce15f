#pragma once

#include <filesystem>
#include <string>

namespace ruvo::practice {

/// Players whom nobody plays, so that who is alone can still trade, invade, climb the rankings and
/// join an alliance. Call it before a server works in the folder. Gives an id that tells these
/// accounts, with all their copies, from those of others.
std::string MoveInResidents(const std::filesystem::path& folder);

}  // namespace ruvo::practice
