#pragma once

#include "host/render/Sprite.h"
#include "host/ui/Graphic.h"
#include "host/ui/LayoutGroup.h"

namespace ruvo::host {

/// A sprite, stretched over the rectangle; its border keeps its width. Without one, plain colour.
class Image : public Graphic {
public:
    /// Which part is shown when it is filled.
    enum class Fill : uint8_t { All, FromLeft, FromRight, FromBottom, FromTop };

    const SpritePtr& GetSprite() const { return sprite; }
    void SetSprite(SpritePtr value);
    /// Shown in place of the sprite until it is taken away.
    const SpritePtr& OverrideSprite() const { return overrideSprite; }
    void SetOverrideSprite(SpritePtr value);
    void SetFill(Fill value);
    /// From 0 to 1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);
    /// Gives the rectangle the size of the sprite.
    void SetNativeSize();

protected:
    void Build(Shapes& shapes) override;

private:
    void BuildPanorama(Mesh& mesh, const Rect& rect, float width, const Rect& uv) const;
    void BuildFrame(Mesh& mesh, const Rect& rect, const Sprite& shown, const Rect& uv) const;

    SpritePtr sprite;
    SpritePtr overrideSprite;
    Fill fill = Fill::All;
    float fillAmount = 1;
    bool preserveAspect = false;
    /// As high as the rectangle and as wide as it likes: mirrored at its ends, it goes on.
    bool panorama = false;

public:
    static constexpr auto fields = Fields(
        Field("sprite", &Image::sprite), Field("fill", &Image::fill),
        Field("fillAmount", &Image::fillAmount), Field("preserveAspect", &Image::preserveAspect),
        Field("panorama", &Image::panorama), Graphic::fields);
};

/// A part of a texture, which repeats at its ends.
class RawImage : public Graphic {
public:
    const TexturePtr& GetTexture() const { return texture; }
    void SetTexture(TexturePtr value);
    /// The part that is shown: its lower left corner and its size, as shares of the texture.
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

/// A shape with equal angles between its corners; the first one points up. Each corner stands at
/// its own share of the radius.
class Polygon : public Graphic {
public:
    const std::vector<float>& Corners() const { return corners; }
    void SetCorners(std::vector<float> shares);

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
