#pragma once

#include "host/render/Sprite.h"
#include "host/ui/Graphic.h"
#include "host/ui/LayoutGroup.h"

namespace ruvo::host {

/// Displays a sprite, scaled to fill the rectangle. Sprites with a border use nine-slice scaling.
/// Without a sprite, fills the rectangle with the graphic's colour, or draws nothing if
/// `preservesAspectRatio` is true.
class Image : public Graphic {
public:
    /// The edge from which the image is filled, e.g. in a progress bar. `Full` always shows the
    /// entire image.
    enum class FillMode : uint8_t { Full, FromLeft, FromRight, FromBottom, FromTop };

    const SpritePtr& GetSprite() const { return sprite; }
    void SetSprite(SpritePtr value);
    /// Returns the sprite that temporarily overrides the image's own sprite, or null.
    const SpritePtr& GetOverrideSprite() const { return overrideSprite; }
    void SetOverrideSprite(SpritePtr value);
    void SetFillMode(FillMode value);
    /// Returns the visible fraction of the image, from 0 to 1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);
    /// Resizes the rectangle to match the sprite's size.
    void SetNativeSize();

protected:
    void Build(MeshSet& meshes) override;

private:
    void BuildHorizontalTiles(Mesh& mesh, const Rect& rect, float tileWidth, const Rect& uv) const;
    void BuildNineSlice(Mesh& mesh, const Rect& rect, const Sprite& visibleSprite,
                        const Rect& uv) const;

    SpritePtr sprite;
    SpritePtr overrideSprite;
    FillMode fill = FillMode::Full;
    float fillAmount = 1;
    bool preservesAspectRatio = false;
    /// Whether to tile the sprite horizontally instead of stretching it. Every other tile is
    /// mirrored.
    bool tilesHorizontally = false;

public:
    static constexpr auto fields =
        Fields(Field("sprite", &Image::sprite), Field("fill", &Image::fill),
               Field("fillAmount", &Image::fillAmount),
               Field("preserveAspect", &Image::preservesAspectRatio),
               Field("panorama", &Image::tilesHorizontally), Graphic::fields);
};

/// Displays all or part of a texture. Textures loaded from assets are tiled if `UvRect` extends
/// beyond them.
class RawImage : public Graphic {
public:
    const TexturePtr& GetTexture() const { return texture; }
    void SetTexture(TexturePtr value);
    /// Returns the visible part of the texture in UV space, as (x, y, width, height). (x, y) is the
    /// bottom-left corner.
    Vector4 UvRect() const { return uvRect; }
    void SetUvRect(Vector4 value);

protected:
    void Build(MeshSet& meshes) override;
    virtual void BuildMesh(Mesh& mesh);

private:
    TexturePtr texture;
    Vector4 uvRect{0, 0, 1, 1};

public:
    static constexpr auto fields = Fields(Field("texture", &RawImage::texture),
                                          Field("uvRect", &RawImage::uvRect), Graphic::fields);
};

/// Draws a filled polygon, e.g. for a radar chart.
class Polygon : public Graphic {
public:
    /// Returns the corners' distances from the centre, as fractions of the radius, clockwise from
    /// the top.
    const std::vector<float>& CornerDistances() const { return cornerDistances; }
    void SetCornerDistances(std::vector<float> distances);

protected:
    void Build(MeshSet& meshes) override;
    PixelSnapping GetPixelSnapping() const override { return PixelSnapping::None; }

private:
    std::vector<float> cornerDistances{1, 1, 1, 1, 1};

public:
    static constexpr auto fields =
        Fields(Field("corners", &Polygon::cornerDistances), Graphic::fields);
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::Image::FillMode> = {"all", "fromLeft", "fromRight",
                                                                "fromBottom", "fromTop"};

}  // namespace ruvo
