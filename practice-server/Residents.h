#pragma once

#include <filesystem>

namespace ruvo::practice {

/// Players whom nobody plays, so that who is alone can still trade, invade, climb the rankings and
/// join an alliance. Call it before a server works in the folder.
void MoveInResidents(const std::filesystem::path& folder);

}  // namespace ruvo::practice
