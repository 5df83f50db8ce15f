#pragma once

namespace ruvo {

/// Registers components and templates that the game doesn't use yet. Most are in folders named
/// `waiting`.
void RegisterWaitingComponents();

}  // namespace ruvo
