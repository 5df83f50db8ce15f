#pragma once

#include "ui/lists/GridView.h"

namespace ruvo::Def {

/// Gives a vertical grid as many columns as fit into a width, at least one, and the view just the
/// width that they need.
void SetGridViewSizeX(GridView& uiGridView, float maxX, Vector2 cellSize, Vector2 padding);

}  // namespace ruvo::Def
