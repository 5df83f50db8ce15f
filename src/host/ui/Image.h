#pragma once

#include "host/render/Sprite.h"
#include "host/ui/Graphic.h"
#include "host/ui/LayoutGroup.h"

namespace ruvo::host {

/// Displays a sprite, stretched to fill the rectangle. Sprites with a border use nine-slice
/// scaling. Without a sprite, the rectangle is filled with the colour.
class Image : public Graphic {
public:
    /// The side from which the image fills up, as in a progress bar. `All` shows the entire image.
    enum class Fill : uint8_t { All, FromLeft, FromRight, FromBottom, FromTop };

    const SpritePtr& GetSprite() const { return sprite; }
    void SetSprite(SpritePtr value);
    /// A temporary replacement for the sprite, or null.
    const SpritePtr& OverrideSprite() const { return overrideSprite; }
    void SetOverrideSprite(SpritePtr value);
    void SetFill(Fill value);
    /// The visible fraction of the image, from 0 to 1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);
    /// Resizes the rectangle to the sprite's size.
    void SetNativeSize();

protected:
    void Build(Shapes& shapes) override;

private:
    void BuildPanorama(Mesh& mesh, const Rect& rect, float width, const Rect& uv) const;
    void BuildNineSlice(Mesh& mesh, const Rect& rect, const Sprite& shown, const Rect& uv) const;

    SpritePtr sprite;
    SpritePtr overrideSprite;
    Fill fill = Fill::All;
    float fillAmount = 1;
    bool preserveAspect = false;
    /// If true, the sprite keeps its aspect ratio and repeats horizontally, alternately mirrored.
    bool panorama = false;

public:
    static constexpr auto fields = Fields(
        Field("sprite", &Image::sprite), Field("fill", &Image::fill),
        Field("fillAmount", &Image::fillAmount), Field("preserveAspect", &Image::preserveAspect),
        Field("panorama", &Image::panorama), Graphic::fields);
};

/// Displays a texture or a part of it. Textures from assets repeat beyond their edges.
class RawImage : public Graphic {
public:
    const TexturePtr& GetTexture() const { return texture; }
    void SetTexture(TexturePtr value);
    /// The visible part of the texture in UV coordinates: the lower left corner (x, y) and the size
    /// (z, w).
    Vector4 UvRect() const { return uvRect; }
    void SetUvRect(Vector4 value);

protected:
    void Build(Shapes& shapes) override;
    virtual void BuildMesh(Mesh& mesh);

private:
    TexturePtr texture;
    Vector4 uvRect{0, 0, 1, 1};

public:
    static constexpr auto fields = Fields(Field("texture", &RawImage::texture),
                                          Field("uvRect", &RawImage::uvRect), Graphic::fields);
};

/// A polygon for radar charts. `Corners` contains the distance of each corner from the centre, as a
/// fraction of the radius, clockwise from the top.
class Polygon : public Graphic {
public:
    const std::vector<float>& Corners() const { return corners; }
    void SetCorners(std::vector<float> fractions);

protected:
    void Build(Shapes& shapes) override;
    Snap GetSnap() const override { return Snap::None; }

private:
    std::vector<float> corners{1, 1, 1, 1, 1};

public:
    static constexpr auto fields = Fields(Field("corners", &Polygon::corners), Graphic::fields);
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::Image::Fill> = {"all", "fromLeft", "fromRight",
                                                            "fromBottom", "fromTop"};

}  // namespace ruvo
