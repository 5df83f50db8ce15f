#pragma once

#include <vector>

#include "base/Event.h"
#include "host/ui/Canvas.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

/// Triangles for the whole interface, in pixels, to be drawn in the order of the steps.
struct DrawList {
    /// Hides what lies beyond the round corners of a rectangle, unless the radius is 0.
    struct Corners {
        Rect area;
        float radius = 0;
        bool operator==(const Corners&) const = default;
    };
    struct Step {
        TexturePtr texture;
        Rect clip;
        Corners corners;
        /// Whose picture it belongs to; none for what lies over everything.
        const Camera* camera = nullptr;
        uint32_t firstIndex = 0, endIndex = 0;
        bool operator==(const Step&) const = default;
    };
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Step> steps;
    /// Grows when anything of it changes, but for what its textures hold.
    uint64_t version = 0;
};

/// All canvases: arranges what stands on them, prepares their drawing, and finds what lies under a
/// finger.
class Canvases {
public:
    Canvases();

    void Add(Canvas& canvas) { canvases.push_back(&canvas); }
    void Remove(Canvas& canvas) { std::erase(canvases, &canvas); }

    /// Once a frame, before the drawing. Costs next to nothing while nothing changes.
    void Arrange();
    const DrawList& Paint();

    /// Whether one canvas is drawn over another one.
    bool IsAbove(const Canvas& canvas, const Canvas& other) const;
    /// The topmost graphic that takes touches at a point of the screen.
    Graphic* FindAt(Vector2 point, const Canvas* ignored = nullptr) const;

private:
    /// What an object takes over from those above it.
    struct Surroundings {
        Matrix matrix{1};
        Vector2 size{0}, pivot{0};
        /// The share of their pixels that pictures need. Each object counts by itself, so that
        /// those in a popup are not drawn anew while it grows.
        float detail = 1;
        float alpha = 1;
        bool isTouchable = true;
        Rect clip;
        /// Of the innermost mask that has any.
        DrawList::Corners corners;
        const Camera* camera = nullptr;
    };
    struct Root {
        Canvas* canvas;
        Surroundings surroundings;
    };

    static void ArrangeBelow(RectTransform& rect);
    /// The canvases that are drawn on their own, from the lowest to the topmost.
    std::vector<Root> SortedRoots() const;
    static Surroundings Enter(const RectTransform& rect, const Surroundings& outside);
    /// The active child that is drawn and touched along with its parent, or none.
    static const RectTransform* ChildOnSameRoot(const Node& node, int index);
    static Graphic* FindAt(const RectTransform& rect, const Surroundings& outside, Vector2 point);

    void Paint(const RectTransform& rect, const Surroundings& outside);
    void Paint(Graphic& graphic, const Surroundings& here);
    void Rebuild(Graphic& graphic, const Surroundings& here);
    const Atlas::Region& PlainColor() const;

    std::vector<Canvas*> canvases;
    uint64_t arrangedChanges = ~uint64_t{0};
    uint64_t paintedChanges = ~uint64_t{0};
    /// Of the atlas, when they were painted last.
    uint32_t generation = 0;
    /// The last one, and the one before, whose memory the next one takes.
    DrawList drawList, earlier;
    Subscription layoutTurn, resized;
};

}  // namespace ruvo::host
