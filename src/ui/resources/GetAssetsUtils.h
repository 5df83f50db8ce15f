#pragma once

#include <concepts>
#include <string_view>

#include "host/objects/Node.h"
#include "host/render/Sprite.h"

/// Functions for loading assets. Downloaded assets take precedence over built-in ones until
/// `Assets::PreferBuiltIn` is called.
namespace ruvo::GetAssetsUtils {

/// Returns a downloaded asset's path without its file extension, or `resourcePath` if the asset
/// hasn't been downloaded.
std::string ResolvePath(std::string_view resourcePath);

/// Returns the template at a path such as "Prefab/Cell/SkillCell". Returns null and logs an error
/// if the template doesn't exist or can't be read.
const host::Node* GetTemplate(std::string_view resourcePath);

/// Returns the sprite at a path, or null if the sprite doesn't exist. The path must omit the file
/// extension.
host::SpritePtr GetSprite(std::string_view resourcePath);

/// Logs that a required component is missing from a template.
void LogMissingComponent(std::string_view resourcePath, std::string_view component);

/// Returns the component of type `T` on a template's root object. Returns null and logs an error if
/// the template or the component doesn't exist.
template <std::derived_from<host::Component> T>
const T* GetAsset(std::string_view resourcePath) {
    const host::Node* const root = GetTemplate(resourcePath);
    const T* const component = root ? root->Peek<T>() : nullptr;
    if (root && !component)
        LogMissingComponent(resourcePath, host::detail::ShortTypeName(typeid(T)));
    return component;
}

}  // namespace ruvo::GetAssetsUtils
