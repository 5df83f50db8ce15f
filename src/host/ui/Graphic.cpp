#include "host/ui/Graphic.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <iterator>
#include <stdexcept>

#include "base/Numbers.h"
#include "host/ui/Canvas.h"

namespace ruvo::host {

Mesh& MeshSet::GetMeshForTexture(const TexturePtr& texture) {
    for (Entry& entry : entries) {
        if (entry.texture == texture) return entry.mesh;
    }
    return entries.emplace_back(texture).mesh;
}

void MeshSet::MoveOutlinesToBack() {
    if (entries.size() < 2) return;
    std::vector<Entry> ordered;
    for (Entry& entry : entries) ordered.push_back({entry.texture, entry.mesh.ExtractOutline()});
    std::ranges::move(entries, std::back_inserter(ordered));
    entries = std::move(ordered);
}

void Graphic::OnAdded() {
    Ref<Graphic>& existingGraphic = RectTransform::Of(&GetNode())->graphic;
    if (existingGraphic) {
        throw std::logic_error("Can't add " + Type().name + " to \"" + GetNode().Name() +
                               "\", which already has " + existingGraphic->Type().name);
    }
    existingGraphic = this;
}

void Graphic::SetColor(Color value) {
    if (std::exchange(color, value) != value) MarkDirty();
}

void Graphic::CrossFade(Color tint, float seconds) {
    const auto setTint = [this](Color value) {
        fade = value;
        GetNode().MarkChanged();
    };
    fadeTween.Stop();
    if (seconds <= 0) return setTint(tint);
    fadeTween = Play(Change(
                         *this, [this] { return fade; }, setTint, tint, seconds)
                         .Ease(Ease::Linear)
                         .InRealTime());
}

bool Graphic::Contains(Vector2 localPoint) const {
    return GetRectTransform().GetRect().Contains(localPoint);
}

void Graphic::MarkDirty() {
    isDirty = true;
    GetNode().MarkChanged();
}

float Graphic::PixelsPerUnit() const {
    const Canvas* canvas = GetRectTransform().GetCanvas();
    return canvas ? canvas->PixelsPerUnit() : 1;
}

Rect Graphic::PixelSnappedRect() const {
    const float scale = PixelsPerUnit();
    const Rect rect = GetRectTransform().GetRect();
    return {glm::round(rect.min * scale) / scale, glm::round(rect.max * scale) / scale};
}

void MeshEffect::MarkDirty() {
    if (auto* graphic = GetNode().Peek<Graphic>()) graphic->MarkDirty();
}

void Outline::SetEffectColor(Color value) {
    effectColor = value;
    MarkDirty();
}

void Outline::SetEffectDistance(Vector2 value) {
    effectDistance = value;
    MarkDirty();
}

void Outline::ApplyShadow(std::vector<Vertex>& vertices, std::size_t start, std::size_t end,
                          float x, float y, float weight) const {
    const float clear = std::pow(1 - effectColor.a, weight);
    const uint32_t shadow = effectColor.WithAlpha(1 - clear).Pack();
    for (std::size_t i = start; i < end; ++i) {
        vertices.push_back(vertices[i]);
        Vertex& vertex = vertices[i];
        vertex.position += Vector2(x, y);
        const uint32_t alpha =
            usesGraphicAlpha ? (shadow >> 24) * (vertex.color >> 24) / 255 : shadow >> 24;
        vertex.color = (shadow & 0xffffff) | alpha << 24;
    }
}

int32_t Outline::GetStepCount(Vector2 offset, float maxPixelsPerStep) const {
    const float length = std::max(std::abs(offset.x), std::abs(offset.y));
    const float pixels = length * GetNode().Peek<Graphic>()->PixelsPerUnit();
    return std::clamp(Ceil(pixels / maxPixelsPerStep), 1, 4);
}

void Outline::ModifyMesh(Mesh& mesh) {
    std::vector<Vertex> vertices;
    mesh.GetTriangles(vertices);
    const std::size_t count = vertices.size();
    std::size_t start = 0;
    // The maximum distance between copies, roughly the stroke width of small text.
    constexpr float maxPixels = 3.2f;
    const int32_t steps = GetStepCount(effectDistance * 2.0f, maxPixels);
    // On a straight edge, `steps` + 1 copies overlap. This weight makes them look like two.
    const float weight = 2 / static_cast<float>(steps + 1);
    for (int32_t row = 0; row <= steps; ++row) {
        for (int32_t column = 0; column <= steps; ++column) {
            if (row % steps != 0 && column % steps != 0) continue;
            const Vector2 direction =
                Vector2(column, row) / static_cast<float>(steps) * 2.0f - 1.0f;
            const Vector2 offset = effectDistance * direction;
            ApplyShadow(vertices, start, start + count, offset.x, offset.y, weight);
            start += count;
        }
    }
    mesh.SetTriangles(vertices, static_cast<uint32_t>(4 * steps));
}

}  // namespace ruvo::host
