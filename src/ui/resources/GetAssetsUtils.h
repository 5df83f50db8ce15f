#pragma once

#include <concepts>
#include <string_view>

#include "host/objects/Node.h"
#include "host/render/Sprite.h"

/// Where screens get what they are made of: from the downloads or, what they lack, from what came
/// with the program.
namespace ruvo::GetAssetsUtils {

/// By which path the host knows an asset.
std::string FindPath(std::string_view resourcePath);

/// The template at a path such as "Prefab/Cell/SkillCell"; none, with a log entry, when there is no
/// such template or when it can't be read.
const host::Node* GetTemplate(std::string_view resourcePath);

/// The picture at a path without its ending, or none.
host::SpritePtr GetSprite(std::string_view resourcePath);

/// Logs that a template lacks a component.
void TellMissing(std::string_view resourcePath, std::string_view component);

/// The component at the top of a template, to be copied with `Clone`; a missing one is logged, too.
template <std::derived_from<host::Component> T>
const T* GetAsset(std::string_view resourcePath) {
    const host::Node* const found = GetTemplate(resourcePath);
    const T* const component = found ? found->Peek<T>() : nullptr;
    if (found && !component) TellMissing(resourcePath, host::detail::ShortTypeName(typeid(T)));
    return component;
}

}  // namespace ruvo::GetAssetsUtils
