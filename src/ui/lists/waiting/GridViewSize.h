#pragma once

#include "ui/lists/GridView.h"

namespace ruvo::Def {

/// Fits as many columns as possible into the width `maxX` of a vertical grid, but at least one.
/// Resizes the view to match.
void SetGridViewSizeX(GridView& uiGridView, float maxX, Vector2 cellSize, Vector2 padding);

}  // namespace ruvo::Def
