#pragma once

#include <tuple>
#include <utility>
#include <vector>

#include "host/render/Atlas.h"
#include "host/time/Tween.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// The meshes of a graphic, one per texture.
class Shapes {
public:
    /// Returns the mesh for a texture, creating it on first use. Null stands for plain colour.
    Mesh& GetMeshForTexture(const TexturePtr& texture);
    void Clear() { parts.clear(); }
    /// Makes outlines draw below all glyphs, even below those on other textures.
    void MoveOutlinesBelow();

    struct Part {
        TexturePtr texture;
        Mesh mesh;
    };
    std::vector<Part> parts;
};

/// The base class of visible UI elements.
class Graphic : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    Color GetColor() const { return color; }
    void SetColor(Color value);
    /// Fades to a tint that is multiplied with the colour. Runs in real time.
    void CrossFade(Color tint, float seconds);

    /// If false, touches pass through the graphic to the objects behind it.
    bool IsRaycastTarget() const { return raycastTarget; }
    void SetRaycastTarget(bool value) { raycastTarget = value; }
    virtual bool Contains(Vector2 local) const;

    /// Schedules a rebuild of the mesh before the next draw.
    void MarkDirty();

    RectTransform& GetRectTransform() const { return *RectTransform::Of(&GetNode()); }
    float PixelsPerUnit() const;

protected:
    /// Returns the resolution for rendering images. It is lower if the object is scaled down a lot.
    float ImagePixelsPerUnit() const { return PixelsPerUnit() * drawCache.detail; }
    /// Adds the graphic's triangles to `shapes`, relative to the rectangle's pivot.
    virtual void Build(Shapes& shapes) = 0;
    /// Returns the rectangle with its edges rounded to whole pixels.
    Rect PixelAdjustedRect() const;

    /// Controls snapping to whole pixels, which keeps edges and text sharp. `Corners` snaps every
    /// vertex, `Origin` only the pivot. With `None`, and always on rotated objects, edges are
    /// anti-aliased instead.
    enum class Snap { None, Corners, Origin };
    virtual Snap GetSnap() const { return Snap::Corners; }

private:
    friend class Canvases;
    struct DrawCache {
        Matrix matrix{0};
        Color tint;
        Vector2 size{-1};
        float detail = 1;
        bool isUpright = true;
        Shapes shapes;
        /// The transformed vertices in pixels, and their bounding box.
        std::vector<std::vector<Vertex>> vertices;
        Rect area;
    };

    Color color;
    bool raycastTarget = true;
    bool isDirty = true;
    Color fade;
    TweenHandle fading;
    DrawCache drawCache;

public:
    static constexpr auto fields =
        Fields(Field("color", &Graphic::color), Field("raycastTarget", &Graphic::raycastTarget));
};

/// The base class of effects that modify a graphic's mesh.
class MeshEffect : public Component {
public:
    virtual void ModifyMesh(Mesh& mesh) = 0;

protected:
    void MarkDirty();
};

/// Draws an outline as tinted copies below the graphic. Higher resolutions need more copies.
class Outline : public MeshEffect {
public:
    void ModifyMesh(Mesh& mesh) override;

    void SetEffectColor(Color value);
    Vector2 EffectDistance() const { return effectDistance; }
    void SetEffectDistance(Vector2 value);

protected:
    /// Turns the vertices in the range [start, end) into a shadow with the offset (x, y), and
    /// appends the originals. Two overlapping shadows of weight 0.5 look like one of weight 1.
    void ApplyShadow(std::vector<Vertex>& vertices, std::size_t start, std::size_t end, float x,
                     float y, float weight = 1) const;
    /// Returns how many steps, from 1 to 4, are needed between two copies that are `offset` apart.
    /// If a step is longer than `maxPixels`, the individual copies become visible.
    int32_t CountSteps(Vector2 offset, float maxPixels) const;

private:
    Color effectColor{0, 0, 0, 0.5f};
    Vector2 effectDistance{1, -1};
    bool useGraphicAlpha = true;

public:
    static constexpr auto fields = Fields(Field("effectColor", &Outline::effectColor),
                                          Field("effectDistance", &Outline::effectDistance),
                                          Field("useGraphicAlpha", &Outline::useGraphicAlpha));
};

}  // namespace ruvo::host
