#pragma once

#include <tuple>
#include <utility>
#include <vector>

#include "host/render/Atlas.h"
#include "host/time/Tween.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

/// The triangles of one graphic, by texture.
class Shapes {
public:
    /// None stands for plain colour.
    Mesh& For(const TexturePtr& texture);
    void Clear() { parts.clear(); }
    /// The edge of a letter must not cover one that lies on another texture.
    void PutEdgesFirst();

    struct Part {
        TexturePtr texture;
        Mesh mesh;
    };
    std::vector<Part> parts;
};

/// Something drawn in the rectangle of its object.
class Graphic : public Component {
public:
    using Requires = std::tuple<RectTransform>;

    void OnAdded() override;

    Color GetColor() const { return color; }
    void SetColor(Color value);
    /// Tints what is drawn without changing the colour, in real time.
    void CrossFade(Color tint, float seconds);

    /// Whether touches land on it, or go through to what lies behind.
    bool IsRaycastTarget() const { return raycastTarget; }
    void SetRaycastTarget(bool value) { raycastTarget = value; }
    virtual bool Contains(Vector2 local) const;

    /// The mesh is built anew before the next drawing.
    void MarkDirty();

    RectTransform& GetRectTransform() const { return *RectTransform::Of(&GetNode()); }
    float PixelsPerUnit() const;

protected:
    /// Less where objects above show it much smaller.
    float PicturePixelsPerUnit() const { return PixelsPerUnit() * painted.detail; }
    /// Draws itself relative to the rectangle's pivot.
    virtual void Build(Shapes& shapes) = 0;
    /// The rectangle with its edges on whole pixels.
    Rect PixelAdjustedRect() const;

    /// How corners are rounded to whole pixels, so that edges and letters stay sharp. Where none
    /// are, as in all that is turned, the edges are smoothed.
    enum class Snap { None, Corners, Origin };
    virtual Snap GetSnap() const { return Snap::Corners; }

private:
    friend class Canvases;
    struct Painted {
        Matrix matrix{0};
        Color tint;
        Vector2 size{-1};
        float detail = 1;
        bool isUpright = true;
        Shapes shapes;
        /// In pixels, ready to be drawn, and the area that they fill.
        std::vector<std::vector<Vertex>> vertices;
        Rect area;
    };

    Color color;
    bool raycastTarget = true;
    bool isDirty = true;
    Color fade;
    TweenHandle fading;
    Painted painted;

public:
    static constexpr auto fields =
        Fields(Field("color", &Graphic::color), Field("raycastTarget", &Graphic::raycastTarget));
};

/// Changes the triangles of the graphic on its object after they were built.
class MeshEffect : public Component {
public:
    virtual void ModifyMesh(Mesh& mesh) = 0;

protected:
    void MarkDirty();
};

/// A plain outline: copies in another colour below the graphic, four of them in a small window.
class Outline : public MeshEffect {
public:
    void ModifyMesh(Mesh& mesh) override;

    void SetEffectColor(Color value);
    Vector2 EffectDistance() const { return effectDistance; }
    void SetEffectDistance(Vector2 value);

protected:
    /// Turns the vertices from `start` to `end` into a shadow moved by (x, y), and appends the
    /// untouched ones. Two of half the weight look like one.
    void ApplyShadow(std::vector<Vertex>& vertices, std::size_t start, std::size_t end, float x,
                     float y, float weight = 1) const;
    /// Into how many steps the way from one copy to the next is divided, four at most. On large
    /// windows the copies would else be seen one by one.
    int32_t StepsOf(Vector2 way, float mostPixels) const;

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
