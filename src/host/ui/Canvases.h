#pragma once

#include <vector>

#include "base/Event.h"
#include "host/ui/Canvas.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

/// The triangles of the entire UI, in pixels. Each step is one draw call.
struct DrawList {
    /// A clip rectangle with rounded corners. Ignored if the radius is 0.
    struct RoundedClip {
        Rect area;
        float radius = 0;
        bool operator==(const RoundedClip&) const = default;
    };
    struct Step {
        TexturePtr texture;
        Rect clip;
        RoundedClip roundedClip;
        /// The canvas's camera, or null for an overlay.
        const Camera* camera = nullptr;
        uint32_t firstIndex = 0, endIndex = 0;
        bool operator==(const Step&) const = default;
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Step> steps;
    /// Incremented whenever the list changes, but not when only the content of a texture does.
    uint64_t version = 0;
};

/// Manages the layout, drawing and hit testing of all enabled canvases.
class Canvases {
public:
    Canvases();

    void Add(Canvas& canvas) { canvases.push_back(&canvas); }
    void Remove(Canvas& canvas) { std::erase(canvases, &canvas); }

    /// Updates the layout of all canvases if anything has changed. Called before drawing a frame.
    void Arrange();
    const DrawList& Paint();

    /// True if `canvas` is drawn above `other`.
    bool IsAbove(const Canvas& canvas, const Canvas& other) const;
    /// Returns the topmost touchable graphic at a screen position, or null. Skips `ignored`.
    Graphic* FindAt(Vector2 point, const Canvas* ignored = nullptr) const;

private:
    /// The transform, opacity and clipping accumulated from an object's ancestors.
    struct InheritedState {
        Matrix matrix{1};
        Vector2 size{0}, pivot{0};
        /// The resolution factor for images. It changes in steps, so that images aren't rendered
        /// again in every frame while a popup grows.
        float detail = 1;
        float alpha = 1;
        bool isTouchable = true;
        Rect clip;
        /// The innermost mask with rounded corners.
        DrawList::RoundedClip roundedClip;
        const Camera* camera = nullptr;
    };
    struct Root {
        Canvas* canvas;
        InheritedState inheritedState;
    };

    static void ArrangeDescendants(RectTransform& rect);
    /// Returns the canvases with their own sorting, from back to front.
    std::vector<Root> SortedRoots() const;
    static InheritedState InheritState(const RectTransform& rect, const InheritedState& outside);
    /// Returns a child's rectangle, or null if the child is inactive or has its own sorting.
    static const RectTransform* ChildOnSameRoot(const Node& node, int index);
    static Graphic* FindAt(const RectTransform& rect, const InheritedState& outside, Vector2 point);

    void Paint(const RectTransform& rect, const InheritedState& outside);
    void Paint(Graphic& graphic, const InheritedState& here);
    void Rebuild(Graphic& graphic, const InheritedState& here);
    const Atlas::Region& PlainColorRegion() const;

    std::vector<Canvas*> canvases;
    uint64_t arrangedChanges = ~uint64_t{0};
    uint64_t paintedChanges = ~uint64_t{0};
    /// The atlas generation at the last `Paint`.
    uint32_t generation = 0;
    /// The current and the previous draw list. They are swapped in each `Paint` to reuse memory.
    DrawList drawList, previousDrawList;
    Subscription layoutPhase, resized;
};

}  // namespace ruvo::host
