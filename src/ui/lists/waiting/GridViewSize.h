#pragma once

#include "ui/lists/GridView.h"

namespace ruvo::Def {

/// Resizes a vertical grid to show as many columns as fit within `maxWidth`, but at least one.
void SetGridViewSizeX(GridView& uiGridView, float maxWidth, Vector2 cellSize, Vector2 padding);

}  // namespace ruvo::Def
