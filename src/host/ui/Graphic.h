#pragma once

#include <tuple>
#include <utility>
#include <vector>

#include "host/render/Atlas.h"
#include "host/time/Tween.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// The meshes that make up a graphic, one per texture.
class MeshSet {
public:
    /// Returns the mesh for the given texture, creating it if necessary. Pass null for untextured
    /// triangles. The reference is only valid until the next call.
    Mesh& GetMeshForTexture(const TexturePtr& texture);
    void Clear() { entries.clear(); }
    /// Ensures that outlines are drawn behind the glyphs of all meshes.
    void MoveOutlinesToBack();

    struct Entry {
        TexturePtr texture;
        Mesh mesh;
    };
    std::vector<Entry> entries;
};

/// Base class for visible UI elements.
class Graphic : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    Color GetColor() const { return color; }
    void SetColor(Color value);
    /// Fades to the given tint in unscaled time. The tint is multiplied by the graphic's colour.
    void CrossFade(Color tint, float seconds);

    /// Returns true if the graphic receives touches. If false, touches pass through to the objects
    /// behind it.
    bool IsRaycastTarget() const { return isRaycastTarget; }
    void SetRaycastTarget(bool value) { isRaycastTarget = value; }
    /// Returns true if a point, in local coordinates, is inside the graphic.
    virtual bool Contains(Vector2 localPoint) const;

    /// Marks the mesh as dirty. It is rebuilt before the next draw.
    void MarkDirty();

    RectTransform& GetRectTransform() const { return *RectTransform::Of(&GetNode()); }
    float PixelsPerUnit() const;

protected:
    /// Returns the resolution at which to rasterise images, in pixels per canvas unit.
    float ImagePixelsPerUnit() const { return PixelsPerUnit() * drawCache.detail; }
    /// Adds the graphic's triangles to `meshes`. Vertex positions are relative to the rectangle's
    /// pivot.
    virtual void Build(MeshSet& meshes) = 0;
    /// Returns the rectangle with its edges snapped to whole pixels from the pivot.
    Rect PixelSnappedRect() const;

    /// The parts of a graphic that are snapped to whole pixels. With `None`, edges are antialiased
    /// instead. Rotated graphics are never snapped.
    enum class PixelSnapping { None, Vertices, Pivot };
    virtual PixelSnapping GetPixelSnapping() const { return PixelSnapping::Vertices; }

private:
    friend class Canvases;
    /// The graphic's cached meshes, with the transform, tint and size that they were built for.
    struct DrawCache {
        Matrix matrix{0};
        Color tint;
        Vector2 size{-1};
        float detail = 1;
        bool isAxisAligned = true;
        MeshSet meshes;
        /// The screen-space vertices of each mesh, in pixels.
        std::vector<std::vector<Vertex>> vertices;
        /// The bounding box of `vertices`.
        Rect area;
    };

    Color color;
    bool isRaycastTarget = true;
    bool isDirty = true;
    /// The current tint, animated by `CrossFade`.
    Color fade;
    TweenHandle fadeTween;
    DrawCache drawCache;

public:
    static constexpr auto fields =
        Fields(Field("color", &Graphic::color), Field("raycastTarget", &Graphic::isRaycastTarget));
};

/// Base class for effects that modify a graphic's mesh.
class MeshEffect : public Component {
public:
    virtual void ModifyMesh(Mesh& mesh) = 0;

protected:
    void MarkDirty();
};

/// Draws an outline by placing tinted, slightly offset copies of the graphic behind it.
class Outline : public MeshEffect {
public:
    void ModifyMesh(Mesh& mesh) override;

    void SetEffectColor(Color value);
    Vector2 EffectDistance() const { return effectDistance; }
    void SetEffectDistance(Vector2 value);

protected:
    /// Turns the vertices in the range [start, end) into a shadow, offset by (x, y), and appends
    /// copies of the original vertices. `weight` scales the shadow's opacity: two overlapping
    /// shadows of weight 0.5 look like one of weight 1.
    void ApplyShadow(std::vector<Vertex>& vertices, std::size_t start, std::size_t end, float x,
                     float y, float weight = 1) const;
    /// Returns the number of steps to divide `offset` into so that no step exceeds
    /// `maxPixelsPerStep`, clamped to the range 1 to 4.
    int32_t GetStepCount(Vector2 offset, float maxPixelsPerStep) const;

private:
    Color effectColor{0, 0, 0, 0.5f};
    Vector2 effectDistance{1, -1};
    bool usesGraphicAlpha = true;

public:
    static constexpr auto fields = Fields(Field("effectColor", &Outline::effectColor),
                                          Field("effectDistance", &Outline::effectDistance),
                                          Field("useGraphicAlpha", &Outline::usesGraphicAlpha));
};

}  // namespace ruvo::host
