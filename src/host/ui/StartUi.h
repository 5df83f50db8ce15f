#pragma once

namespace ruvo::host {

/// Initialises the UI system: registers components, enables rectangles in templates, and starts
/// input handling. Called once at startup.
void StartUi();

}  // namespace ruvo::host
