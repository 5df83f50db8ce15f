#pragma once

namespace ruvo::host {

/// Starts the interface toolkit: its components get their names for templates, templates can place
/// rectangles, and fingers reach what is drawn. Called once at the program's start.
void StartInterface();

}  // namespace ruvo::host
