#pragma once

#include <vector>

#include "base/Event.h"
#include "host/ui/Canvas.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

/// The draw list for the entire UI. Positions are in screen pixels.
struct DrawList {
    /// A clip rect with rounded corners. Ignored if the radius is 0.
    struct RoundedClip {
        Rect area;
        float radius = 0;
        bool operator==(const RoundedClip&) const = default;
    };
    /// A draw call for a range of indices that share a texture, clip rect and camera.
    struct DrawCall {
        TexturePtr texture;
        Rect clip;
        RoundedClip roundedClip;
        /// The camera that renders the geometry, or null for overlay canvases.
        const Camera* camera = nullptr;
        uint32_t firstIndex = 0, endIndex = 0;
        bool operator==(const DrawCall&) const = default;
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<DrawCall> steps;
    /// Incremented whenever the draw list changes, but not if only a texture's pixels change.
    uint64_t version = 0;
};

/// Manages the layout, drawing and hit testing of all enabled canvases.
class Canvases {
public:
    Canvases();

    void Add(Canvas& canvas) { canvases.push_back(&canvas); }
    void Remove(Canvas& canvas) { std::erase(canvases, &canvas); }

    /// Updates the layout of all canvases if any object has changed. Called once per frame.
    void UpdateLayout();
    /// Returns the draw list of all canvases, rebuilding it first if any object has changed.
    const DrawList& UpdateDrawList();

    /// Returns true if `canvas` is drawn above `other`.
    bool IsAbove(const Canvas& canvas, const Canvas& other) const;
    /// Returns the topmost touchable graphic at a screen position, or null if there is none.
    /// Ignores the graphics on `ignoredCanvas`.
    Graphic* HitTest(Vector2 point, const Canvas* ignoredCanvas = nullptr) const;

private:
    /// The transform, opacity and clipping accumulated from an object and its ancestors.
    struct InheritedState {
        Matrix matrix{1};
        Vector2 size{0}, pivot{0};
        /// The resolution multiplier for images. Lower for objects that are scaled down. Changes in
        /// steps, so that images aren't re-rasterised every frame while a popup scales up.
        float detail = 1;
        float alpha = 1;
        bool isTouchable = true;
        Rect clip;
        /// The clip rect of the innermost mask with rounded corners.
        DrawList::RoundedClip roundedClip;
        const Camera* camera = nullptr;
    };
    /// A canvas that is sorted independently of its parent, and the state that it inherits from its
    /// ancestors.
    struct Root {
        Canvas* canvas;
        InheritedState inheritedState;
    };

    static void UpdateLayoutRecursively(RectTransform& rect);
    /// Returns all canvases that are sorted independently of their parents, from back to front.
    std::vector<Root> GetSortedRoots() const;
    /// Combines an object's own transform, opacity and clipping with its parent's state.
    static InheritedState ComputeState(const RectTransform& rect,
                                       const InheritedState& parentState);
    /// Returns the rectangle of the child at `index`, or null if the child is inactive or is a
    /// canvas with its own sorting.
    static const RectTransform* GetChildOnSameCanvas(const Node& node, int index);
    static Graphic* HitTest(const RectTransform& rect, const InheritedState& parentState,
                            Vector2 point);

    void DrawHierarchy(const RectTransform& rect, const InheritedState& parentState);
    void DrawGraphic(Graphic& graphic, const InheritedState& state);
    void RebuildMeshes(Graphic& graphic, const InheritedState& state);
    const Atlas::Region& GetWhiteRegion() const;

    std::vector<Canvas*> canvases;
    /// The value of `Scenes::ContentVersion` at the last layout update.
    uint64_t layoutContentVersion = ~uint64_t{0};
    /// The value of `Scenes::ContentVersion` when the draw list was last rebuilt.
    uint64_t drawListContentVersion = ~uint64_t{0};
    /// The texture atlas generation that the graphics' cached meshes were built for.
    uint32_t atlasGeneration = 0;
    /// The current and previous draw lists, swapped on each rebuild to reuse their memory.
    DrawList drawList, previousDrawList;
    Subscription layoutSubscription, resizeSubscription;
};

}  // namespace ruvo::host
