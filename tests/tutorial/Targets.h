#pragma once

#include <cctype>
#include <sstream>

#include "base/Services.h"
#include "definitions/rows/Social.h"
#include "host/objects/Templates.h"

namespace ruvo {

/// Resolves the path of a tutorial target in the templates. Returns the first component of the path
/// that doesn't exist, or an empty string. Doesn't check list cells, since they are created at
/// runtime.
inline std::string FindMissingPathPart(const std::string& path) {
    const auto findTemplate = [](const std::string& name) -> const host::Node* {
        auto& templates = Service<host::Templates>();
        for (const char* const folder :
             {"UILayer/", "Prefab/HUD/", "Scenes/", "Prefab/Cell/", "Prefab/Battle/"}) {
            if (templates.Exists(folder + name)) return &templates.GetPrototype(folder + name);
        }
        return nullptr;
    };
    std::istringstream parts(path);
    const host::Node* node = nullptr;
    for (std::string part; std::getline(parts, part, '/');) {
        if (part == "UIHolder" && !node) continue;
        const host::Node* const child = node ? node->Find(part) : nullptr;
        const bool isCell = node && node->Name() == "Content" && std::isdigit(part[0]);
        if (!child && isCell) return "";
        node = child ? child : findTemplate(part);
        if (!node) return part;
    }
    return "";
}

}  // namespace ruvo
