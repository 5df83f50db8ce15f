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

void Image::SetFill(Fill value) {
    fill = value;
    MarkDirty();
}

void Image::SetFillAmount(float value) {
    const float limited = std::clamp(value, 0.0f, 1.0f);
    if (std::exchange(fillAmount, limited) != limited) MarkDirty();
}

void Image::SetNativeSize() {
    if (sprite) GetRectTransform().SetSize({sprite->Width(), sprite->Height()});
}

namespace {

/// Returns the factor that shrinks a sprite's border to fit the rectangle, or 1 if it already fits.
float BorderScale(const Edges& border, const Rect& rect) {
    const float x = rect.Width() / std::max(border.left + border.right, 1.0f);
    const float y = rect.Height() / std::max(border.top + border.bottom, 1.0f);
    return std::min({1.0f, x, y});
}

}  // namespace

void Image::Build(Shapes& shapes) {
    const SpritePtr& shown = overrideSprite ? overrideSprite : sprite;
    Rect rect = GetRectTransform().GetRect();
    if (rect.Width() <= 0 || rect.Height() <= 0) return;
    // Omits icons without a sprite instead of drawing a plain rectangle.
    if (!shown && preserveAspect) return;
    const bool isFrame = shown && shown->Border() != Edges();
    if (shown && preserveAspect) {
        const Vector2 natural(shown->Width(), shown->Height());
        const Vector2 scales = rect.Size() / natural;
        const Vector2 half = natural * std::min(scales.x, scales.y) / 2.0f;
        rect = {rect.Center() - half, rect.Center() + half};
    }
    Atlas::Region region;
    Vector2 size = rect.Size();
    if (shown) {
        if (isFrame)
            size = Vector2(shown->Width(), shown->Height()) * BorderScale(shown->Border(), rect);
        if (panorama) size.x = size.y * shown->Width() / shown->Height();
        region = Service<Atlas>().Get(*shown, size * ImagePixelsPerUnit());
    }
    Vector2 from(0), to(1);
    if (fill == Fill::FromLeft) to.x = fillAmount;
    if (fill == Fill::FromRight) from.x = 1 - fillAmount;
    if (fill == Fill::FromBottom) to.y = fillAmount;
    if (fill == Fill::FromTop) from.y = 1 - fillAmount;
    if (from.x >= to.x || from.y >= to.y) return;
    const Rect part{rect.At(from), rect.At(to)};
    Mesh& mesh = shapes.GetMeshForTexture(region.texture);
    if (panorama) return BuildPanorama(mesh, rect, size.x, region.uv);
    // Resizes the frame of a progress bar instead of clipping it, so that both ends stay round.
    if (isFrame) return BuildNineSlice(mesh, part, *shown, region.uv);
    mesh.AddQuad(part, {region.uv.At(from), region.uv.At(to)}, GetColor().Packed());
}

void Image::BuildPanorama(Mesh& mesh, const Rect& rect, float width, const Rect& uv) const {
    const auto most = static_cast<int>(std::ceil(rect.Width() / width / 2 - 0.5f));
    for (int i = -most; i <= most; ++i) {
        const float left = rect.Center().x + (static_cast<float>(i) - 0.5f) * width;
        Rect piece{{std::max(left, rect.min.x), rect.min.y},
                   {std::min(left + width, rect.max.x), rect.max.y}};
        Rect part{uv.At({(piece.min.x - left) / width, 0}),
                  uv.At({(piece.max.x - left) / width, 1})};
        if (i % 2 != 0) {
            part.min.x = uv.min.x + uv.max.x - part.min.x;
            part.max.x = uv.min.x + uv.max.x - part.max.x;
        }
        mesh.AddQuad(piece, part, GetColor().Packed());
    }
}

void Image::BuildNineSlice(Mesh& mesh, const Rect& rect, const Sprite& shown,
                           const Rect& uv) const {
    const Edges& border = shown.Border();
    const float scale = BorderScale(border, rect);
    const float xs[] = {rect.min.x, rect.min.x + border.left * scale,
                        rect.max.x - border.right * scale, rect.max.x};
    const float ys[] = {rect.min.y, rect.min.y + border.bottom * scale,
                        rect.max.y - border.top * scale, rect.max.y};
    const float us[] = {0, border.left / shown.Width(), 1 - border.right / shown.Width(), 1};
    const float vs[] = {0, border.bottom / shown.Height(), 1 - border.top / shown.Height(), 1};
    const uint32_t color = GetColor().Packed();
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect piece{{xs[column], ys[row]}, {xs[column + 1], ys[row + 1]}};
            if (piece.Width() <= 0 || piece.Height() <= 0) continue;
            mesh.AddQuad(
                piece, {uv.At({us[column], vs[row]}), uv.At({us[column + 1], vs[row + 1]})}, color);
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

void RawImage::Build(Shapes& shapes) {
    BuildMesh(shapes.GetMeshForTexture(texture));
}

void RawImage::BuildMesh(Mesh& mesh) {
    const Rect uv{{uvRect.x, uvRect.y}, {uvRect.x + uvRect.z, uvRect.y + uvRect.w}};
    mesh.AddQuad(GetRectTransform().GetRect(), uv, GetColor().Packed());
}

void Polygon::SetCorners(std::vector<float> fractions) {
    corners = std::move(fractions);
    MarkDirty();
}

void Polygon::Build(Shapes& shapes) {
    if (corners.size() < 3) return;
    Mesh& mesh = shapes.GetMeshForTexture(nullptr);
    const Rect rect = GetRectTransform().GetRect();
    const Vector2 radius = rect.Size() / 2.0f;
    const uint32_t color = GetColor().Packed();
    const uint32_t center = mesh.Add({rect.Center(), {}, color});
    const auto count = static_cast<uint32_t>(corners.size());
    for (uint32_t i = 0; i < count; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / count;
        const Vector2 direction(std::sin(angle), std::cos(angle));
        const uint32_t corner =
            mesh.Add({rect.Center() + direction * radius * corners[i], {}, color});
        mesh.AddTriangle(center, corner, center + 1 + (i + 1) % count);
    }
}

}  // namespace ruvo::host
