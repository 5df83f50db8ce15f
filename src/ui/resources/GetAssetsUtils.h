#pragma once

#include <concepts>
#include <string_view>

#include "host/objects/Node.h"
#include "host/render/Sprite.h"

/// Loads assets. Downloaded assets take precedence over built-in ones.
namespace ruvo::GetAssetsUtils {

/// Returns the path of the downloaded asset, or `resourcePath` if there is none.
std::string FindPath(std::string_view resourcePath);

/// Returns the template at a path such as "Prefab/Cell/SkillCell". Returns null and logs an error
/// if it doesn't exist or can't be read.
const host::Node* GetTemplate(std::string_view resourcePath);

/// Returns the sprite at a path without a file extension, or null.
host::SpritePtr GetSprite(std::string_view resourcePath);

/// Logs that a template lacks a component.
void LogMissingComponent(std::string_view resourcePath, std::string_view component);

/// Returns the component on a template's root object, for use with `Clone`. Logs an error and
/// returns null if there is none.
template <std::derived_from<host::Component> T>
const T* GetAsset(std::string_view resourcePath) {
    const host::Node* const found = GetTemplate(resourcePath);
    const T* const component = found ? found->Peek<T>() : nullptr;
    if (found && !component)
        LogMissingComponent(resourcePath, host::detail::ShortTypeName(typeid(T)));
    return component;
}

}  // namespace ruvo::GetAssetsUtils
