#include "host/ui/Image.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Services.h"

namespace ruvo::host {

void Image::SetSprite(SpritePtr value) {
    sprite = std::move(value);
    MarkDirty();
}

void Image::SetOverrideSprite(SpritePtr value) {
    overrideSprite = std::move(value);
    MarkDirty();
}

void Image::SetFillMode(FillMode value) {
    fill = value;
    MarkDirty();
}

void Image::SetFillAmount(float value) {
    const float clampedValue = std::clamp(value, 0.0f, 1.0f);
    if (std::exchange(fillAmount, clampedValue) != clampedValue) MarkDirty();
}

void Image::SetNativeSize() {
    if (sprite) GetRectTransform().SetSize({sprite->Width(), sprite->Height()});
}

namespace {

/// Returns the factor that shrinks a sprite's border to fit the rectangle, or 1 if it already fits.
float BorderScale(const EdgeInsets& border, const Rect& rect) {
    const float x = rect.Width() / std::max(border.left + border.right, 1.0f);
    const float y = rect.Height() / std::max(border.top + border.bottom, 1.0f);
    return std::min({1.0f, x, y});
}

}  // namespace

void Image::Build(MeshSet& meshes) {
    const SpritePtr& visibleSprite = overrideSprite ? overrideSprite : sprite;
    Rect rect = GetRectTransform().GetRect();
    if (rect.Width() <= 0 || rect.Height() <= 0) return;
    // Omits icons without a sprite instead of drawing a plain rectangle.
    if (!visibleSprite && preservesAspectRatio) return;
    const bool hasBorder = visibleSprite && visibleSprite->Border() != EdgeInsets();
    if (visibleSprite && preservesAspectRatio) {
        const Vector2 naturalSize(visibleSprite->Width(), visibleSprite->Height());
        const Vector2 scales = rect.Size() / naturalSize;
        const Vector2 halfSize = naturalSize * std::min(scales.x, scales.y) / 2.0f;
        rect = {rect.Center() - halfSize, rect.Center() + halfSize};
    }
    Atlas::Region region;
    Vector2 size = rect.Size();
    if (visibleSprite) {
        if (hasBorder)
            size = Vector2(visibleSprite->Width(), visibleSprite->Height()) *
                   BorderScale(visibleSprite->Border(), rect);
        if (tilesHorizontally) size.x = size.y * visibleSprite->Width() / visibleSprite->Height();
        region = Service<Atlas>().Get(*visibleSprite, size * ImagePixelsPerUnit());
    }
    Vector2 from(0), to(1);
    if (fill == FillMode::FromLeft) to.x = fillAmount;
    if (fill == FillMode::FromRight) from.x = 1 - fillAmount;
    if (fill == FillMode::FromBottom) to.y = fillAmount;
    if (fill == FillMode::FromTop) from.y = 1 - fillAmount;
    if (from.x >= to.x || from.y >= to.y) return;
    const Rect filledRect{rect.PointAt(from), rect.PointAt(to)};
    Mesh& mesh = meshes.GetMeshForTexture(region.texture);
    if (tilesHorizontally) return BuildHorizontalTiles(mesh, rect, size.x, region.uv);
    // Resizes the frame of a progress bar instead of clipping it, so that both ends stay round.
    if (hasBorder) return BuildNineSlice(mesh, filledRect, *visibleSprite, region.uv);
    mesh.AddQuad(filledRect, {region.uv.PointAt(from), region.uv.PointAt(to)}, GetColor().Pack());
}

void Image::BuildHorizontalTiles(Mesh& mesh, const Rect& rect, float tileWidth,
                                 const Rect& uv) const {
    const auto tilesPerSide = static_cast<int>(std::ceil(rect.Width() / tileWidth / 2 - 0.5f));
    for (int i = -tilesPerSide; i <= tilesPerSide; ++i) {
        const float left = rect.Center().x + (static_cast<float>(i) - 0.5f) * tileWidth;
        Rect tileRect{{std::max(left, rect.min.x), rect.min.y},
                      {std::min(left + tileWidth, rect.max.x), rect.max.y}};
        Rect tileUv{uv.PointAt({(tileRect.min.x - left) / tileWidth, 0}),
                    uv.PointAt({(tileRect.max.x - left) / tileWidth, 1})};
        if (i % 2 != 0) {
            tileUv.min.x = uv.min.x + uv.max.x - tileUv.min.x;
            tileUv.max.x = uv.min.x + uv.max.x - tileUv.max.x;
        }
        mesh.AddQuad(tileRect, tileUv, GetColor().Pack());
    }
}

void Image::BuildNineSlice(Mesh& mesh, const Rect& rect, const Sprite& visibleSprite,
                           const Rect& uv) const {
    const EdgeInsets& border = visibleSprite.Border();
    const float scale = BorderScale(border, rect);
    const float xs[] = {rect.min.x, rect.min.x + border.left * scale,
                        rect.max.x - border.right * scale, rect.max.x};
    const float ys[] = {rect.min.y, rect.min.y + border.bottom * scale,
                        rect.max.y - border.top * scale, rect.max.y};
    const float us[] = {0, border.left / visibleSprite.Width(),
                        1 - border.right / visibleSprite.Width(), 1};
    const float vs[] = {0, border.bottom / visibleSprite.Height(),
                        1 - border.top / visibleSprite.Height(), 1};
    const uint32_t color = GetColor().Pack();
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect tileRect{{xs[column], ys[row]}, {xs[column + 1], ys[row + 1]}};
            if (tileRect.Width() <= 0 || tileRect.Height() <= 0) continue;
            mesh.AddQuad(
                tileRect,
                {uv.PointAt({us[column], vs[row]}), uv.PointAt({us[column + 1], vs[row + 1]})},
                color);
        }
    }
}

void RawImage::SetTexture(TexturePtr value) {
    texture = std::move(value);
    MarkDirty();
}

void RawImage::SetUvRect(Vector4 value) {
    if (std::exchange(uvRect, value) != value) MarkDirty();
}

void RawImage::Build(MeshSet& meshes) {
    BuildMesh(meshes.GetMeshForTexture(texture));
}

void RawImage::BuildMesh(Mesh& mesh) {
    const Rect uv{{uvRect.x, uvRect.y}, {uvRect.x + uvRect.z, uvRect.y + uvRect.w}};
    mesh.AddQuad(GetRectTransform().GetRect(), uv, GetColor().Pack());
}

void Polygon::SetCornerDistances(std::vector<float> distances) {
    cornerDistances = std::move(distances);
    MarkDirty();
}

void Polygon::Build(MeshSet& meshes) {
    if (cornerDistances.size() < 3) return;
    Mesh& mesh = meshes.GetMeshForTexture(nullptr);
    const Rect rect = GetRectTransform().GetRect();
    const Vector2 radius = rect.Size() / 2.0f;
    const uint32_t color = GetColor().Pack();
    const uint32_t center = mesh.Add({rect.Center(), {}, color});
    const auto count = static_cast<uint32_t>(cornerDistances.size());
    for (uint32_t i = 0; i < count; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / count;
        const Vector2 direction(std::sin(angle), std::cos(angle));
        const uint32_t corner =
            mesh.Add({rect.Center() + direction * radius * cornerDistances[i], {}, color});
        mesh.AddTriangle(center, corner, center + 1 + (i + 1) % count);
    }
}

}  // namespace ruvo::host
