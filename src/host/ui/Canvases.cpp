#include "host/ui/Canvases.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <limits>
#include <tuple>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Screen.h"
#include "host/objects/Scenes.h"
#include "host/render/Cameras.h"
#include "host/ui/LayoutGroup.h"

namespace ruvo::host {

namespace {

/// The sorting layers from back to front: screens, popups, and anything above them, e.g. cutscenes.
constexpr std::array<std::string_view, 3> sortingLayers = {"Default", "HUD", "Top"};

auto SortKey(const Canvas& canvas, const std::vector<Camera*>& cameras) {
    // Overlay canvases have no camera and are drawn last.
    const auto camera = std::ranges::find(cameras, canvas.GetCamera());
    const auto layer = std::ranges::find(sortingLayers, canvas.SortingLayer());
    std::vector<int> place;
    for (const Node* node = &canvas.GetNode(); node; node = node->Parent()) {
        place.push_back(node->SiblingIndex());
    }
    std::ranges::reverse(place);
    return std::tuple(camera - cameras.begin(), layer - sortingLayers.begin(),
                      canvas.SortingOrder(), Service<Scenes>().IndexOf(canvas.GetNode().GetScene()),
                      std::move(place));
}

bool IsUpright(const Matrix& matrix) {
    return matrix[0][1] == 0 && matrix[1][0] == 0;
}

/// Returns the resolution factor for images at a given scale. Textures look jagged if they are
/// scaled down a lot, and blurry if they are scaled down slightly. Objects at scale 0 get the full
/// resolution, since they are about to grow.
float DetailForScale(float scale) {
    if (scale == 0 || scale >= 0.45f) return 1;
    return scale >= 0.225f ? 0.5f : 0.25f;
}

}  // namespace

Canvases::Canvases()
    : layoutPhase(Application::Current().Subscribe(FramePhase::Layout, [this] { Arrange(); })),
      resized(Service<Screen>().Resized.Subscribe([this] {
          Service<Atlas>().Clear();
          arrangedChanges = paintedChanges = ~uint64_t{0};
      })) {}

void Canvases::Arrange() {
    const auto& scenes = Service<Scenes>();
    // One change may cause another, e.g. if a longer text enlarges its panel.
    for (int round = 0; round < 3 && arrangedChanges != scenes.ChangeCount(); ++round) {
        arrangedChanges = scenes.ChangeCount();
        // Iterates over a copy, since size handlers may enable or disable canvases.
        for (const auto& canvas : std::vector<Ref<Canvas>>(canvases.begin(), canvases.end())) {
            if (!canvas) continue;
            RectTransform& rect = *RectTransform::Of(&canvas->GetNode());
            if (!rect.Parent()) ArrangeDescendants(rect);
        }
    }
}

void Canvases::ArrangeDescendants(RectTransform& rect) {
    const Node& node = rect.GetNode();
    if (!node.IsActiveInHierarchy()) return;
    if (rect.layout) rect.layout->UpdateLayout();
    const Vector2 size = rect.SizeWithoutLayout();
    if (std::exchange(rect.lastSize, size) != size) {
        if (rect.graphic) rect.graphic->MarkDirty();
        for (SizeHandler* handler : node.GetAll<SizeHandler>()) handler->OnSizeChanged();
    }
    for (int i = 0; i < node.ChildCount(); ++i) {
        if (RectTransform* child = RectTransform::Of(&node.Child(i))) ArrangeDescendants(*child);
    }
}

const RectTransform* Canvases::ChildOnSameRoot(const Node& node, int index) {
    const RectTransform* child = RectTransform::Of(&node.Child(index));
    if (!child || !child->GetNode().IsActive()) return nullptr;
    const Canvas* canvas = child->canvas.Get();
    return canvas && canvas->IsRunning() && canvas->HasOwnSorting() ? nullptr : child;
}

Canvases::InheritedState Canvases::InheritState(const RectTransform& rect,
                                                const InheritedState& outside) {
    InheritedState here = outside;
    const Transform& transform = rect.GetNode().transform;
    Vector3 position(0), scale = transform.Scale();
    if (const Canvas* root = rect.RootCanvas()) {
        here.size = root->ScreenSize();
        position = Vector3(root->ScreenCenter(), 0);
        scale = Vector3(root->PixelsPerUnit());
    } else {
        const Vector2 fraction = rect.anchorMax - rect.anchorMin;
        const Vector2 anchor = rect.anchorMin + fraction * rect.pivot;
        here.size = glm::min(outside.size * fraction + rect.sizeDelta, rect.sizeLimit);
        position =
            Vector3((anchor - outside.pivot) * outside.size + rect.anchoredPosition, rect.depth);
        here.detail *= DetailForScale(std::abs(scale.x));
    }
    here.pivot = rect.pivot;
    // Most objects are only translated, so this avoids a full matrix multiplication.
    here.matrix[3] +=
        here.matrix[0] * position.x + here.matrix[1] * position.y + here.matrix[2] * position.z;
    if (transform.Rotation() != Quaternion(1, 0, 0, 0)) {
        here.matrix = here.matrix * glm::mat4_cast(transform.Rotation());
    }
    if (scale != Vector3(1)) here.matrix = glm::scale(here.matrix, scale);

    if (rect.group && rect.group->IsEnabled()) {
        here.alpha *= rect.group->Alpha();
        here.isTouchable = here.isTouchable && rect.group->BlocksRaycasts();
    }
    if (rect.mask && rect.mask->IsEnabled()) {
        const Vector2 a(here.matrix * Vector4(-here.size * here.pivot, 0, 1));
        const Vector2 b(here.matrix * Vector4(here.size * (Vector2(1) - here.pivot), 0, 1));
        const Rect area{glm::min(a, b), glm::max(a, b)};
        here.clip = here.clip.Intersect(area);
        if (rect.mask->Radius() > 0) {
            const float radius = rect.mask->Radius() * glm::length(Vector3(here.matrix[0]));
            here.roundedClip = {{glm::round(area.min), glm::round(area.max)},
                                std::min({radius, area.Width() / 2, area.Height() / 2})};
        }
    }
    return here;
}

std::vector<Canvases::Root> Canvases::SortedRoots() const {
    const std::vector<Camera*> cameras = Service<Cameras>().InDrawingOrder();
    std::vector<std::pair<decltype(SortKey(*canvases.front(), cameras)), Root>> keyed;
    for (Canvas* canvas : canvases) {
        const Camera* camera = canvas->GetCamera();
        if (!canvas->HasOwnSorting() || (camera && !camera->IsRunning())) continue;
        InheritedState outside;
        outside.camera = camera;
        std::vector<const RectTransform*> above;
        const RectTransform* rect = RectTransform::Of(&canvas->GetNode())->Parent();
        for (; rect; rect = rect->Parent()) above.push_back(rect);
        for (; !above.empty(); above.pop_back()) outside = InheritState(*above.back(), outside);
        // Masks don't clip canvases with their own sorting, e.g. the list of an open dropdown.
        outside.clip = {Vector2(0), Service<Screen>().Size()};
        outside.roundedClip = {};
        keyed.emplace_back(SortKey(*canvas, cameras), Root{canvas, outside});
    }
    std::ranges::sort(keyed, {}, &decltype(keyed)::value_type::first);
    std::vector<Root> roots;
    for (const auto& [key, root] : keyed) roots.push_back(root);
    return roots;
}

bool Canvases::IsAbove(const Canvas& canvas, const Canvas& other) const {
    const std::vector<Camera*> cameras = Service<Cameras>().InDrawingOrder();
    return SortKey(canvas, cameras) > SortKey(other, cameras);
}

Graphic* Canvases::FindAt(Vector2 point, const Canvas* ignored) const {
    const std::vector<Root> roots = SortedRoots();
    for (auto root = roots.rbegin(); root != roots.rend(); ++root) {
        if (root->canvas == ignored) continue;
        const RectTransform& rect = *RectTransform::Of(&root->canvas->GetNode());
        if (Graphic* found = FindAt(rect, root->inheritedState, point)) return found;
    }
    return nullptr;
}

Graphic* Canvases::FindAt(const RectTransform& rect, const InheritedState& outside, Vector2 point) {
    const InheritedState here = InheritState(rect, outside);
    if (!here.clip.Contains(point)) return nullptr;
    const Node& node = rect.GetNode();
    for (int i = node.ChildCount() - 1; i >= 0; --i) {
        const RectTransform* child = ChildOnSameRoot(node, i);
        Graphic* const found = child ? FindAt(*child, here, point) : nullptr;
        if (found) return found;
    }
    Graphic* const graphic = rect.graphic.Get();
    const bool takes =
        graphic && graphic->IsRunning() && graphic->IsRaycastTarget() && here.isTouchable;
    const glm::mat2 linear{Vector2(here.matrix[0]), Vector2(here.matrix[1])};
    // Objects that are scaled to 0 can't be touched.
    if (!takes || glm::determinant(linear) == 0) return nullptr;
    const Vector2 local = glm::inverse(linear) * (point - Vector2(here.matrix[3]));
    return graphic->Contains(local) ? graphic : nullptr;
}

const DrawList& Canvases::Paint() {
    const auto& scenes = Service<Scenes>();
    if (paintedChanges == scenes.ChangeCount()) return drawList;
    auto& atlas = Service<Atlas>();
    atlas.ClearIfFull();
    if (std::exchange(generation, atlas.Generation()) != atlas.Generation()) {
        // Includes inactive graphics, since they would otherwise keep the old textures in memory.
        for (Graphic* const graphic : scenes.FindComponents<Graphic>(true)) graphic->drawCache = {};
    }
    std::swap(drawList, previousDrawList);
    drawList.vertices.clear();
    drawList.indices.clear();
    drawList.steps.clear();
    for (const Root& root : SortedRoots()) {
        Paint(*RectTransform::Of(&root.canvas->GetNode()), root.inheritedState);
    }
    // Many changes have no visible effect, e.g. moving a transparent object.
    const bool isSame = drawList.steps == previousDrawList.steps &&
                        drawList.indices == previousDrawList.indices &&
                        drawList.vertices == previousDrawList.vertices;
    drawList.version = previousDrawList.version + (isSame ? 0 : 1);
    // Releases the textures that are no longer drawn.
    previousDrawList.steps.clear();
    paintedChanges = scenes.ChangeCount();
    return drawList;
}

void Canvases::Paint(const RectTransform& rect, const InheritedState& outside) {
    const InheritedState here = InheritState(rect, outside);
    if (here.alpha <= 0 || here.clip.Width() <= 0 || here.clip.Height() <= 0) return;
    if (rect.graphic && rect.graphic->IsRunning()) Paint(*rect.graphic, here);
    const Node& node = rect.GetNode();
    for (int i = 0; i < node.ChildCount(); ++i) {
        if (const RectTransform* child = ChildOnSameRoot(node, i)) Paint(*child, here);
    }
}

const Atlas::Region& Canvases::PlainColorRegion() const {
    constexpr Atlas::Key key{0, 0};
    auto& atlas = Service<Atlas>();
    if (const auto* region = atlas.Find(key)) return *region;
    Pixels pixels(4, 4);
    std::ranges::fill(pixels.data, 0xffffffff);
    return atlas.Add(key, pixels);
}

void Canvases::Rebuild(Graphic& graphic, const InheritedState& here) {
    auto& painted = graphic.drawCache;
    painted.isUpright = IsUpright(here.matrix);
    painted.detail = here.detail;
    painted.shapes.Clear();
    try {
        graphic.Build(painted.shapes);
        if (!painted.isUpright || graphic.GetSnap() == Graphic::Snap::None) {
            for (auto& [texture, mesh] : painted.shapes.parts) {
                // Images already fade out over half a pixel at their edges.
                const float pixels = texture ? 0.5f : 1;
                mesh.FeatherEdges(pixels / graphic.PixelsPerUnit(), painted.isUpright);
            }
        }
        for (MeshEffect* effect : graphic.GetNode().GetAll<MeshEffect>()) {
            if (!effect->IsRunning()) continue;
            for (Shapes::Part& part : painted.shapes.parts) effect->ModifyMesh(part.mesh);
        }
        painted.shapes.MoveOutlinesBelow();
    } catch (...) {
        Log::CurrentException("Can't draw \"" + graphic.GetNode().Name() + "\"");
    }
    for (Shapes::Part& part : painted.shapes.parts) {
        if (part.texture) continue;
        const Atlas::Region& plain = PlainColorRegion();
        part.texture = plain.texture;
        for (Vertex& vertex : part.mesh.vertices) vertex.uv = plain.uv.Center();
    }
    painted.size = here.size;
    painted.matrix = Matrix(0);
    graphic.isDirty = false;
}

void Canvases::Paint(Graphic& graphic, const InheritedState& here) {
    auto& painted = graphic.drawCache;
    if (graphic.isDirty || painted.size != here.size ||
        painted.isUpright != IsUpright(here.matrix) || painted.detail < here.detail) {
        Rebuild(graphic, here);
    }
    const Color tint = graphic.fade.WithAlpha(graphic.fade.a * std::min(here.alpha, 1.0f));
    if (painted.matrix != here.matrix || painted.tint != tint) {
        painted.matrix = here.matrix;
        painted.tint = tint;
        const auto snap = painted.isUpright ? graphic.GetSnap() : Graphic::Snap::None;
        const glm::mat2 linear{Vector2(here.matrix[0]), Vector2(here.matrix[1])};
        Vector2 origin(here.matrix[3]);
        if (snap == Graphic::Snap::Origin) origin = glm::round(origin);
        constexpr float far = std::numeric_limits<float>::max();
        painted.area = {Vector2(far), Vector2(-far)};
        painted.vertices.resize(painted.shapes.parts.size());
        for (std::size_t i = 0; i < painted.vertices.size(); ++i) {
            const Mesh& mesh = painted.shapes.parts[i].mesh;
            auto& vertices = painted.vertices[i];
            vertices = mesh.vertices;
            for (Vertex& vertex : vertices) {
                vertex.position = linear * vertex.position + origin;
                if (snap == Graphic::Snap::Corners) vertex.position = glm::round(vertex.position);
                painted.area.min = glm::min(painted.area.min, vertex.position);
                painted.area.max = glm::max(painted.area.max, vertex.position);
            }
            if (tint != white) mesh.Tint(vertices, tint);
        }
    }
    const Rect seen = painted.area.Intersect(here.clip);
    if (seen.Width() <= 0 || seen.Height() <= 0) return;
    for (std::size_t i = 0; i < painted.vertices.size(); ++i) {
        const Shapes::Part& part = painted.shapes.parts[i];
        if (part.mesh.IsEmpty()) continue;
        auto& steps = drawList.steps;
        if (steps.empty() || steps.back().texture != part.texture ||
            steps.back().clip != here.clip || steps.back().roundedClip != here.roundedClip ||
            steps.back().camera != here.camera) {
            const auto start = static_cast<uint32_t>(drawList.indices.size());
            steps.push_back({part.texture, here.clip, here.roundedClip, here.camera, start, start});
        }
        const auto first = static_cast<uint32_t>(drawList.vertices.size());
        drawList.vertices.insert(drawList.vertices.end(), painted.vertices[i].begin(),
                                 painted.vertices[i].end());
        for (const uint32_t index : part.mesh.indices) drawList.indices.push_back(first + index);
        steps.back().endIndex = static_cast<uint32_t>(drawList.indices.size());
    }
}

}  // namespace ruvo::host
