#include "ui/lists/waiting/GridViewSize.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"

namespace ruvo {

void Def::SetGridViewSizeX(GridView& uiGridView, float maxX, Vector2 cellSize, Vector2 padding) {
    const float gap = padding.x * 0.5f;
    const int columns = std::max(1, Floor(maxX / (cellSize.x + gap)));
    uiGridView.SetColumn(columns);
    // Anchored to a single point, so that the width doesn't change with the window.
    host::RectTransform& view = *uiGridView.containner->Parent();
    const float middle = std::lerp(view.AnchorMin().x, view.AnchorMax().x, view.Pivot().x);
    view.SetAnchors({middle, view.AnchorMin().y}, {middle, view.AnchorMax().y});
    view.SetSize({gap + (cellSize.x + gap) * static_cast<float>(columns), view.Height()});
}

}  // namespace ruvo
