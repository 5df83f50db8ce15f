#pragma once

namespace ruvo {

/// Registers the components in folders named `waiting`, which the game doesn't use yet, and adds
/// their templates.
void RegisterWaitingComponents();

}  // namespace ruvo
