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

// Functions that determine how objects appear on the screen.

inline std::string PathOf(const host::Node& node) {
    const host::Node* const parent = node.Parent();
    return (parent ? PathOf(*parent) + "/" : "") + node.Name();
}

/// Returns the screen area of a local rectangle, in pixels.
inline Rect ScreenBounds(const host::RectTransform& place, const Rect& local) {
    Rect seen{Vector2(1e9f), Vector2(-1e9f)};
    for (const Vector2 corner : {local.min, local.max, Vector2(local.min.x, local.max.y),
                                 Vector2(local.max.x, local.min.y)}) {
        const Vector2 point = place.ToScreen(corner);
        seen.min = {std::min(seen.min.x, point.x), std::min(seen.min.y, point.y)};
        seen.max = {std::max(seen.max.x, point.x), std::max(seen.max.y, point.y)};
    }
    return seen;
}

inline Rect ScreenBounds(const host::Node& node) {
    const auto& place = *host::RectTransform::Of(&node);
    return ScreenBounds(place, place.GetRect());
}

/// Returns the bounds of the glyphs, relative to the pivot.
inline Rect GlyphBounds(const host::Text& text) {
    Rect letters{Vector2(1e9f), Vector2(-1e9f)};
    const host::TextLayout& layout = text.Layout();
    for (const auto& line : layout.lines) {
        if (line.firstGlyph == line.endGlyph) continue;
        const Rect first = text.CaretAt(layout.glyphs[line.firstGlyph].source);
        letters.min = {std::min(letters.min.x, first.min.x), std::min(letters.min.y, first.min.y)};
        letters.max = {std::max(letters.max.x, first.min.x + line.width),
                       std::max(letters.max.y, first.max.y)};
    }
    return letters;
}

inline bool Overlaps(const Rect& one, const Rect& other) {
    return one.min.x < other.max.x && other.min.x < one.max.x && one.min.y < other.max.y &&
           other.min.y < one.max.y;
}

/// Whether players can scroll or drag the content of this object.
inline bool IsScrollable(const host::Node& node) {
    return node.Get<host::ScrollArea>() || node.Get<GridView>() || node.Get<LoopView>() ||
           node.Get<VExpandGridView>() || node.Get<GameDragLayer>();
}

/// Returns the object's opacity, from 0 to 1, including all canvas groups above it.
inline float EffectiveAlpha(const host::Node& seen) {
    float alpha = 1;
    for (const host::Node* node = &seen; node; node = node->Parent()) {
        if (const auto* const group = node->Get<host::CanvasGroup>()) alpha *= group->Alpha();
        // The object is scaled down until it is invisible.
        if (node->transform.Scale().x < 0.05f) return 0;
    }
    return alpha;
}

}  // namespace ruvo
