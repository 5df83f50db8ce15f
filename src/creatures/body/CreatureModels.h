#pragma once

#include <string_view>

#include "creatures/body/AnimatControl.h"

/// Functions that find and create 3D models of creatures by name.
namespace ruvo::Def {

/// Returns the template of a model, or null if it doesn't exist.
const AnimatControl* GetRuvo3DModel(std::string_view src);
/// Creates a model with a shadow. Logs a warning and returns null if the model doesn't exist.
AnimatControl* GetRuvo3DModelInstance(std::string_view src, host::Node* parent = nullptr);

}  // namespace ruvo::Def
