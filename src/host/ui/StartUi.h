#pragma once

namespace ruvo::host {

/// Initialises the UI system. Must be called exactly once, at startup.
void StartUi();

}  // namespace ruvo::host
