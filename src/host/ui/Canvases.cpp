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

auto GetSortKey(const Canvas& canvas, const std::vector<Camera*>& cameras) {
    // Overlay canvases have no camera and are drawn last.
    const auto camera = std::ranges::find(cameras, canvas.GetCamera());
    const auto layer = std::ranges::find(sortingLayers, canvas.SortingLayer());
    std::vector<int> siblingIndices;
    for (const Node* node = &canvas.GetNode(); node; node = node->Parent()) {
        siblingIndices.push_back(node->SiblingIndex());
    }
    std::ranges::reverse(siblingIndices);
    return std::tuple(camera - cameras.begin(), layer - sortingLayers.begin(),
                      canvas.SortingOrder(), Service<Scenes>().IndexOf(canvas.GetNode().GetScene()),
                      std::move(siblingIndices));
}

bool IsAxisAligned(const Matrix& matrix) {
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
    : layoutSubscription(
          Application::Current().Subscribe(FramePhase::Layout, [this] { UpdateLayout(); })),
      resizeSubscription(Service<Screen>().Resized.Subscribe([this] {
          Service<Atlas>().Clear();
          layoutContentVersion = drawListContentVersion = ~uint64_t{0};
      })) {}

void Canvases::UpdateLayout() {
    const auto& scenes = Service<Scenes>();
    // Runs up to three passes, since one change may cause another, e.g. if a longer text enlarges
    // its panel.
    for (int pass = 0; pass < 3 && layoutContentVersion != scenes.ContentVersion(); ++pass) {
        layoutContentVersion = scenes.ContentVersion();
        // Iterates over a copy, since size handlers may enable or disable canvases.
        for (const auto& canvas : std::vector<Ref<Canvas>>(canvases.begin(), canvases.end())) {
            if (!canvas) continue;
            RectTransform& rect = *RectTransform::Of(&canvas->GetNode());
            if (!rect.Parent()) UpdateLayoutRecursively(rect);
        }
    }
}

void Canvases::UpdateLayoutRecursively(RectTransform& rect) {
    const Node& node = rect.GetNode();
    if (!node.IsActiveInHierarchy()) return;
    if (rect.layoutGroup) rect.layoutGroup->UpdateLayout();
    const Vector2 size = rect.SizeWithoutLayout();
    if (std::exchange(rect.lastLayoutSize, size) != size) {
        if (rect.graphic) rect.graphic->MarkDirty();
        for (ResizeHandler* handler : node.GetAll<ResizeHandler>()) handler->OnSizeChanged();
    }
    for (int i = 0; i < node.ChildCount(); ++i) {
        if (RectTransform* child = RectTransform::Of(&node.Child(i)))
            UpdateLayoutRecursively(*child);
    }
}

const RectTransform* Canvases::GetChildOnSameCanvas(const Node& node, int index) {
    const RectTransform* child = RectTransform::Of(&node.Child(index));
    if (!child || !child->GetNode().IsActive()) return nullptr;
    const Canvas* canvas = child->canvas.Get();
    return canvas && canvas->IsRunning() && canvas->HasOwnSorting() ? nullptr : child;
}

Canvases::InheritedState Canvases::ComputeState(const RectTransform& rect,
                                                const InheritedState& parentState) {
    InheritedState state = parentState;
    const Transform& transform = rect.GetNode().transform;
    Vector3 position(0), scale = transform.Scale();
    if (const Canvas* root = rect.AsRootCanvas()) {
        state.size = root->ScreenSize();
        position = Vector3(root->ScreenCenter(), 0);
        scale = Vector3(root->PixelsPerUnit());
    } else {
        const Vector2 fraction = rect.anchorMax - rect.anchorMin;
        const Vector2 anchor = rect.anchorMin + fraction * rect.pivot;
        state.size = glm::min(parentState.size * fraction + rect.sizeDelta, rect.maxSize);
        position = Vector3((anchor - parentState.pivot) * parentState.size + rect.anchoredPosition,
                           rect.depth);
        state.detail *= DetailForScale(std::abs(scale.x));
    }
    state.pivot = rect.pivot;
    // Most objects are only translated, so this avoids a full matrix multiplication.
    state.matrix[3] +=
        state.matrix[0] * position.x + state.matrix[1] * position.y + state.matrix[2] * position.z;
    if (transform.Rotation() != Quaternion(1, 0, 0, 0)) {
        state.matrix = state.matrix * glm::mat4_cast(transform.Rotation());
    }
    if (scale != Vector3(1)) state.matrix = glm::scale(state.matrix, scale);

    if (rect.group && rect.group->IsEnabled()) {
        state.alpha *= rect.group->Alpha();
        state.isTouchable = state.isTouchable && rect.group->BlocksRaycasts();
    }
    if (rect.mask && rect.mask->IsEnabled()) {
        const Vector2 a(state.matrix * Vector4(-state.size * state.pivot, 0, 1));
        const Vector2 b(state.matrix * Vector4(state.size * (Vector2(1) - state.pivot), 0, 1));
        const Rect area{glm::min(a, b), glm::max(a, b)};
        state.clip = state.clip.Intersect(area);
        if (rect.mask->CornerRadius() > 0) {
            const float radius = rect.mask->CornerRadius() * glm::length(Vector3(state.matrix[0]));
            state.roundedClip = {{glm::round(area.min), glm::round(area.max)},
                                 std::min({radius, area.Width() / 2, area.Height() / 2})};
        }
    }
    return state;
}

std::vector<Canvases::Root> Canvases::GetSortedRoots() const {
    const std::vector<Camera*> cameras = Service<Cameras>().InDrawOrder();
    std::vector<std::pair<decltype(GetSortKey(*canvases.front(), cameras)), Root>> keyedRoots;
    for (Canvas* canvas : canvases) {
        const Camera* camera = canvas->GetCamera();
        if (!canvas->HasOwnSorting() || (camera && !camera->IsRunning())) continue;
        InheritedState parentState;
        parentState.camera = camera;
        std::vector<const RectTransform*> ancestors;
        const RectTransform* rect = RectTransform::Of(&canvas->GetNode())->Parent();
        for (; rect; rect = rect->Parent()) ancestors.push_back(rect);
        for (; !ancestors.empty(); ancestors.pop_back())
            parentState = ComputeState(*ancestors.back(), parentState);
        // Masks don't clip canvases with their own sorting, e.g. the list of an open dropdown.
        parentState.clip = {Vector2(0), Service<Screen>().Size()};
        parentState.roundedClip = {};
        keyedRoots.emplace_back(GetSortKey(*canvas, cameras), Root{canvas, parentState});
    }
    std::ranges::sort(keyedRoots, {}, &decltype(keyedRoots)::value_type::first);
    std::vector<Root> roots;
    for (const auto& [key, root] : keyedRoots) roots.push_back(root);
    return roots;
}

bool Canvases::IsAbove(const Canvas& canvas, const Canvas& other) const {
    const std::vector<Camera*> cameras = Service<Cameras>().InDrawOrder();
    return GetSortKey(canvas, cameras) > GetSortKey(other, cameras);
}

Graphic* Canvases::HitTest(Vector2 point, const Canvas* ignoredCanvas) const {
    const std::vector<Root> roots = GetSortedRoots();
    for (auto root = roots.rbegin(); root != roots.rend(); ++root) {
        if (root->canvas == ignoredCanvas) continue;
        const RectTransform& rect = *RectTransform::Of(&root->canvas->GetNode());
        if (Graphic* found = HitTest(rect, root->inheritedState, point)) return found;
    }
    return nullptr;
}

Graphic* Canvases::HitTest(const RectTransform& rect, const InheritedState& parentState,
                           Vector2 point) {
    const InheritedState state = ComputeState(rect, parentState);
    if (!state.clip.Contains(point)) return nullptr;
    const Node& node = rect.GetNode();
    for (int i = node.ChildCount() - 1; i >= 0; --i) {
        const RectTransform* child = GetChildOnSameCanvas(node, i);
        Graphic* const found = child ? HitTest(*child, state, point) : nullptr;
        if (found) return found;
    }
    Graphic* const graphic = rect.graphic.Get();
    const bool isTouchable =
        graphic && graphic->IsRunning() && graphic->IsRaycastTarget() && state.isTouchable;
    const glm::mat2 linear{Vector2(state.matrix[0]), Vector2(state.matrix[1])};
    // Objects that are scaled to 0 can't be touched.
    if (!isTouchable || glm::determinant(linear) == 0) return nullptr;
    const Vector2 localPoint = glm::inverse(linear) * (point - Vector2(state.matrix[3]));
    return graphic->Contains(localPoint) ? graphic : nullptr;
}

const DrawList& Canvases::UpdateDrawList() {
    const auto& scenes = Service<Scenes>();
    if (drawListContentVersion == scenes.ContentVersion()) return drawList;
    auto& atlas = Service<Atlas>();
    atlas.ClearIfFull();
    if (std::exchange(atlasGeneration, atlas.Generation()) != atlas.Generation()) {
        // Includes inactive graphics, since they would otherwise keep the old textures in memory.
        for (Graphic* const graphic : scenes.FindComponents<Graphic>(true)) graphic->drawCache = {};
    }
    std::swap(drawList, previousDrawList);
    drawList.vertices.clear();
    drawList.indices.clear();
    drawList.steps.clear();
    for (const Root& root : GetSortedRoots()) {
        DrawHierarchy(*RectTransform::Of(&root.canvas->GetNode()), root.inheritedState);
    }
    // Many changes have no visible effect, e.g. moving a transparent object.
    const bool isUnchanged = drawList.steps == previousDrawList.steps &&
                             drawList.indices == previousDrawList.indices &&
                             drawList.vertices == previousDrawList.vertices;
    drawList.version = previousDrawList.version + (isUnchanged ? 0 : 1);
    // Releases the textures that are no longer drawn.
    previousDrawList.steps.clear();
    drawListContentVersion = scenes.ContentVersion();
    return drawList;
}

void Canvases::DrawHierarchy(const RectTransform& rect, const InheritedState& parentState) {
    const InheritedState state = ComputeState(rect, parentState);
    if (state.alpha <= 0 || state.clip.Width() <= 0 || state.clip.Height() <= 0) return;
    if (rect.graphic && rect.graphic->IsRunning()) DrawGraphic(*rect.graphic, state);
    const Node& node = rect.GetNode();
    for (int i = 0; i < node.ChildCount(); ++i) {
        if (const RectTransform* child = GetChildOnSameCanvas(node, i))
            DrawHierarchy(*child, state);
    }
}

const Atlas::Region& Canvases::GetWhiteRegion() const {
    constexpr Atlas::Key key{0, 0};
    auto& atlas = Service<Atlas>();
    if (const auto* region = atlas.Find(key)) return *region;
    Bitmap pixels(4, 4);
    std::ranges::fill(pixels.data, 0xffffffff);
    return atlas.Add(key, pixels);
}

void Canvases::RebuildMeshes(Graphic& graphic, const InheritedState& state) {
    auto& cache = graphic.drawCache;
    cache.isAxisAligned = IsAxisAligned(state.matrix);
    cache.detail = state.detail;
    cache.meshes.Clear();
    try {
        graphic.Build(cache.meshes);
        if (!cache.isAxisAligned || graphic.GetPixelSnapping() == Graphic::PixelSnapping::None) {
            for (auto& [texture, mesh] : cache.meshes.entries) {
                // Images already fade out over half a pixel at their edges, so they need less
                // feathering.
                const float featherWidth = texture ? 0.5f : 1;
                mesh.FeatherEdges(featherWidth / graphic.PixelsPerUnit(), cache.isAxisAligned);
            }
        }
        for (MeshEffect* effect : graphic.GetNode().GetAll<MeshEffect>()) {
            if (!effect->IsRunning()) continue;
            for (MeshSet::Entry& part : cache.meshes.entries) effect->ModifyMesh(part.mesh);
        }
        cache.meshes.MoveOutlinesToBack();
    } catch (...) {
        Log::CurrentException("Can't draw \"" + graphic.GetNode().Name() + "\"");
    }
    for (MeshSet::Entry& part : cache.meshes.entries) {
        if (part.texture) continue;
        const Atlas::Region& whiteRegion = GetWhiteRegion();
        part.texture = whiteRegion.texture;
        for (Vertex& vertex : part.mesh.vertices) vertex.uv = whiteRegion.uv.Center();
    }
    cache.size = state.size;
    cache.matrix = Matrix(0);
    graphic.isDirty = false;
}

void Canvases::DrawGraphic(Graphic& graphic, const InheritedState& state) {
    auto& cache = graphic.drawCache;
    if (graphic.isDirty || cache.size != state.size ||
        cache.isAxisAligned != IsAxisAligned(state.matrix) || cache.detail < state.detail) {
        RebuildMeshes(graphic, state);
    }
    const Color tint = graphic.fade.WithAlpha(graphic.fade.a * std::min(state.alpha, 1.0f));
    if (cache.matrix != state.matrix || cache.tint != tint) {
        cache.matrix = state.matrix;
        cache.tint = tint;
        const auto snap =
            cache.isAxisAligned ? graphic.GetPixelSnapping() : Graphic::PixelSnapping::None;
        const glm::mat2 linear{Vector2(state.matrix[0]), Vector2(state.matrix[1])};
        Vector2 origin(state.matrix[3]);
        if (snap == Graphic::PixelSnapping::Pivot) origin = glm::round(origin);
        constexpr float maxFloat = std::numeric_limits<float>::max();
        cache.area = {Vector2(maxFloat), Vector2(-maxFloat)};
        cache.vertices.resize(cache.meshes.entries.size());
        for (std::size_t i = 0; i < cache.vertices.size(); ++i) {
            const Mesh& mesh = cache.meshes.entries[i].mesh;
            auto& vertices = cache.vertices[i];
            vertices = mesh.vertices;
            for (Vertex& vertex : vertices) {
                vertex.position = linear * vertex.position + origin;
                if (snap == Graphic::PixelSnapping::Vertices)
                    vertex.position = glm::round(vertex.position);
                cache.area.min = glm::min(cache.area.min, vertex.position);
                cache.area.max = glm::max(cache.area.max, vertex.position);
            }
            if (tint != white) mesh.Tint(vertices, tint);
        }
    }
    const Rect visibleArea = cache.area.Intersect(state.clip);
    if (visibleArea.Width() <= 0 || visibleArea.Height() <= 0) return;
    for (std::size_t i = 0; i < cache.vertices.size(); ++i) {
        const MeshSet::Entry& entry = cache.meshes.entries[i];
        if (entry.mesh.IsEmpty()) continue;
        auto& steps = drawList.steps;
        if (steps.empty() || steps.back().texture != entry.texture ||
            steps.back().clip != state.clip || steps.back().roundedClip != state.roundedClip ||
            steps.back().camera != state.camera) {
            const auto start = static_cast<uint32_t>(drawList.indices.size());
            steps.push_back(
                {entry.texture, state.clip, state.roundedClip, state.camera, start, start});
        }
        const auto firstVertex = static_cast<uint32_t>(drawList.vertices.size());
        drawList.vertices.insert(drawList.vertices.end(), cache.vertices[i].begin(),
                                 cache.vertices[i].end());
        for (const uint32_t index : entry.mesh.indices)
            drawList.indices.push_back(firstVertex + index);
        steps.back().endIndex = static_cast<uint32_t>(drawList.indices.size());
    }
}

}  // namespace ruvo::host
