#pragma once

#include <string_view>

#include "creatures/body/AnimatControl.h"

/// The bodies of creatures, by the names of their models.
namespace ruvo::Def {

/// The template, or none.
const AnimatControl* GetRuvo3DModel(std::string_view src);
/// A new one with its shadow, or none when there is no such model.
AnimatControl* GetRuvo3DModelInstance(std::string_view src, host::Node* parent = nullptr);

}  // namespace ruvo::Def
