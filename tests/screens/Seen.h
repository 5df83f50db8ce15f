#pragma once

#include <algorithm>
#include <string>

#include "host/ui/Canvas.h"
#include "host/ui/ScrollArea.h"
#include "host/ui/Text.h"
#include "social/invasion/GameDragLayer.h"
#include "ui/lists/GridView.h"
#include "ui/lists/LoopView.h"
#include "ui/lists/VExpandGridView.h"

namespace ruvo {

// Functions that calculate where and how objects appear on the screen.

inline std::string GetNodePath(const host::Node& node) {
    const host::Node* const parent = node.Parent();
    return (parent ? GetNodePath(*parent) + "/" : "") + node.Name();
}

/// Converts a rectangle from local coordinates to its bounding box on the screen, in pixels.
inline Rect ScreenBounds(const host::RectTransform& rectTransform, const Rect& localRect) {
    Rect bounds{Vector2(1e9f), Vector2(-1e9f)};
    for (const Vector2 corner :
         {localRect.min, localRect.max, Vector2(localRect.min.x, localRect.max.y),
          Vector2(localRect.max.x, localRect.min.y)}) {
        const Vector2 point = rectTransform.LocalToScreen(corner);
        bounds.min = {std::min(bounds.min.x, point.x), std::min(bounds.min.y, point.y)};
        bounds.max = {std::max(bounds.max.x, point.x), std::max(bounds.max.y, point.y)};
    }
    return bounds;
}

inline Rect ScreenBounds(const host::Node& node) {
    const auto& rectTransform = *host::RectTransform::Of(&node);
    return ScreenBounds(rectTransform, rectTransform.GetRect());
}

/// Returns the bounding box of the text's glyphs, relative to the pivot.
inline Rect GlyphBounds(const host::Text& text) {
    Rect bounds{Vector2(1e9f), Vector2(-1e9f)};
    const host::TextLayout& layout = text.Layout();
    for (const auto& line : layout.lines) {
        if (line.glyphBegin == line.glyphEnd) continue;
        const Rect firstCaret = text.GetCaretRect(layout.glyphs[line.glyphBegin].source);
        bounds.min = {std::min(bounds.min.x, firstCaret.min.x),
                      std::min(bounds.min.y, firstCaret.min.y)};
        bounds.max = {std::max(bounds.max.x, firstCaret.min.x + line.width),
                      std::max(bounds.max.y, firstCaret.max.y)};
    }
    return bounds;
}

inline bool Overlaps(const Rect& first, const Rect& other) {
    return first.min.x < other.max.x && other.min.x < first.max.x && first.min.y < other.max.y &&
           other.min.y < first.max.y;
}

/// Whether players can scroll or drag the content of this object.
inline bool IsScrollable(const host::Node& node) {
    return node.Get<host::ScrollArea>() || node.Get<GridView>() || node.Get<LoopView>() ||
           node.Get<VExpandGridView>() || node.Get<GameDragLayer>();
}

/// Returns the object's opacity, from 0 to 1, including the canvas groups of its ancestors.
inline float EffectiveAlpha(const host::Node& target) {
    float alpha = 1;
    for (const host::Node* node = &target; node; node = node->Parent()) {
        if (const auto* const group = node->Get<host::CanvasGroup>()) alpha *= group->Alpha();
        // The object is too small to be visible.
        if (node->transform.Scale().x < 0.05f) return 0;
    }
    return alpha;
}

}  // namespace ruvo
