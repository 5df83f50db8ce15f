#pragma once

#include "ui/lists/GridView.h"

namespace ruvo::Def {

/// Resizes a vertical grid to fit as many columns as possible within `maxWidth` plus one gap, with
/// a minimum of one.
void SetGridViewSizeX(GridView& uiGridView, float maxWidth, Vector2 cellSize, Vector2 padding);

}  // namespace ruvo::Def
