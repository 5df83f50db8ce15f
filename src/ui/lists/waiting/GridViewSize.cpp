#include "ui/lists/waiting/GridViewSize.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"

namespace ruvo {

void Def::SetGridViewSizeX(GridView& uiGridView, float maxWidth, Vector2 cellSize,
                           Vector2 padding) {
    const float gap = padding.x * 0.5f;
    const int columnCount = std::max(1, Floor(maxWidth / (cellSize.x + gap)));
    uiGridView.SetColumnCount(columnCount);
    // Anchored to a single point, so that the width doesn't change with the window.
    host::RectTransform& view = *uiGridView.containner->Parent();
    const float anchorX = std::lerp(view.AnchorMin().x, view.AnchorMax().x, view.Pivot().x);
    view.SetAnchors({anchorX, view.AnchorMin().y}, {anchorX, view.AnchorMax().y});
    view.SetSize({gap + (cellSize.x + gap) * static_cast<float>(columnCount), view.Height()});
}

}  // namespace ruvo
