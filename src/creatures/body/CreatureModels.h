#pragma once

#include <string_view>

#include "creatures/body/AnimatControl.h"

/// Functions for finding and instantiating 3D creature models by name.
namespace ruvo::Def {

/// Returns a model's template, or null if the model doesn't exist.
const AnimatControl* GetRuvo3DModel(std::string_view modelName);
/// Instantiates a model and adds a shadow. Returns null and logs a warning if the model doesn't
/// exist.
AnimatControl* GetRuvo3DModelInstance(std::string_view modelName, host::Node* parent = nullptr);

}  // namespace ruvo::Def
