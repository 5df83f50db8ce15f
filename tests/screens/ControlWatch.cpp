#include "tests/screens/ControlWatch.h"

#include <cmath>
#include <optional>
#include <vector>

#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Screen.h"
#include "host/objects/Scenes.h"
#include "host/ui/Canvases.h"
#include "host/ui/Selectable.h"
#include "tests/screens/Seen.h"

namespace ruvo {

namespace {

using host::Graphic;
using host::Node;

bool IsDescendantOf(const Node* node, const Node& root) {
    while (node && node != &root) node = node->Parent();
    return node;
}

/// Makes mostly opaque panels raycast targets for the lifetime of the object.
class ScopedRaycastTargets {
public:
    ScopedRaycastTargets() {
        constexpr float minAlpha = 0.6f;
        for (host::Image* const image : Service<host::Scenes>().FindComponents<host::Image>()) {
            const host::SpritePtr& sprite = image->GetSprite();
            const bool isPanel = !sprite || sprite->Border() != EdgeInsets();
            if (image->IsRaycastTarget() || !isPanel ||
                image->GetColor().a * EffectiveAlpha(image->GetNode()) < minAlpha) {
                continue;
            }
            image->SetRaycastTarget(true);
            changed.push_back(image);
        }
    }
    ~ScopedRaycastTargets() {
        for (host::Image* const image : changed) image->SetRaycastTarget(false);
    }
    ScopedRaycastTargets(const ScopedRaycastTargets&) = delete;
    ScopedRaycastTargets& operator=(const ScopedRaycastTargets&) = delete;

    bool IsNormallyIgnored(const Graphic& graphic) const {
        return std::ranges::count(changed, &graphic) > 0;
    }

private:
    std::vector<host::Image*> changed;
};

bool Contains(const Rect& ancestor, const Rect& inner) {
    constexpr float tolerance = 2;
    return inner.min.x >= ancestor.min.x - tolerance && inner.max.x <= ancestor.max.x + tolerance &&
           inner.min.y >= ancestor.min.y - tolerance && inner.max.y <= ancestor.max.y + tolerance;
}

/// Returns an object that covers the control, or null if at most one of nine points is covered.
const Node* FindOccluder(const Node& control, const Rect& visibleArea,
                         const ScopedRaycastTargets& targets) {
    constexpr float nearEdge = 0.2f, farEdge = 0.8f;
    constexpr int maxCoveredPoints = 1;
    int coveredPoints = 0;
    const Node* occluder = nullptr;
    for (const float x : {nearEdge, 0.5f, farEdge}) {
        for (const float y : {nearEdge, 0.5f, farEdge}) {
            const Graphic* const hit =
                Service<host::Canvases>().HitTest(visibleArea.PointAt({x, y}));
            if (!hit || IsDescendantOf(&hit->GetNode(), control)) continue;
            // This is a badge on the control itself.
            if (targets.IsNormallyIgnored(*hit) &&
                Contains(visibleArea, ScreenBounds(hit->GetNode()))) {
                continue;
            }
            ++coveredPoints;
            occluder = &hit->GetNode();
        }
    }
    return coveredPoints > maxCoveredPoints ? occluder : nullptr;
}

/// Returns an object that covers part of the text, or null. Ignores texts that can't be hit by
/// raycasts.
const Node* FindOccluder(host::Text& text) {
    const host::RectTransform& textRect = text.GetRectTransform();
    const Rect glyphArea = ScreenBounds(textRect, GlyphBounds(text).Intersect(textRect.GetRect()));
    if (glyphArea.Width() <= 0 || glyphArea.Height() <= 0) return nullptr;
    const bool wasTarget = text.IsRaycastTarget();
    text.SetRaycastTarget(true);
    bool isPartlyVisible = false;
    const Node* occluder = nullptr;
    for (const float x : {0.1f, 0.5f, 0.9f}) {
        for (const float y : {0.1f, 0.5f, 0.9f}) {
            const Graphic* const hit = Service<host::Canvases>().HitTest(glyphArea.PointAt({x, y}));
            if (hit == &text) {
                isPartlyVisible = true;
            } else if (hit && !IsDescendantOf(&hit->GetNode(), text.GetNode())) {
                occluder = &hit->GetNode();
            }
        }
    }
    text.SetRaycastTarget(wasTarget);
    return isPartlyVisible ? occluder : nullptr;
}

/// Returns the relative luminance, from 0 to 1.
float Luminance(host::Color color) {
    const auto linearize = [](float channel) {
        return channel <= 0.04045f ? channel / 12.92f : std::pow((channel + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * linearize(color.r) + 0.7152f * linearize(color.g) +
           0.0722f * linearize(color.b);
}

/// Returns the contrast ratio, from 1 to 21 (black on white).
float ContrastRatio(host::Color firstColor, host::Color other) {
    const auto [darker, brighter] = std::minmax({Luminance(firstColor), Luminance(other)});
    return (brighter + 0.05f) / (darker + 0.05f);
}

/// Whether the middle of the sprite is translucent.
bool IsTranslucent(const host::Sprite& sprite) {
    const host::Bitmap pixels = host::LoadBitmap(sprite.File());
    return pixels.Row(pixels.height / 2)[pixels.width / 2] >> 24 < 0xff;
}

/// Returns the opaque image behind the text, or null if there is none.
const host::Image* FindBackground(host::Text& text) {
    const Vector2 center =
        ScreenBounds(text.GetRectTransform(), GlyphBounds(text)).PointAt({0.5f, 0.5f});
    const auto& canvases = Service<host::Canvases>();
    const bool wasTarget = text.IsRaycastTarget();
    text.SetRaycastTarget(true);
    const bool isUnobscured = canvases.HitTest(center) == &text;
    text.SetRaycastTarget(false);
    const auto* const background = dynamic_cast<const host::Image*>(canvases.HitTest(center));
    text.SetRaycastTarget(wasTarget);
    return isUnobscured && background && background->GetColor().a == 1 ? background : nullptr;
}

std::string FindProblem(const Node& control, const ScopedRaycastTargets& targets) {
    const Vector2 screen = Service<host::Screen>().Size();
    const EdgeInsets& insets = Service<host::Screen>().SafeAreaInsets();
    const Rect safeArea{{insets.left, insets.bottom},
                        {screen.x - insets.right, screen.y - insets.top}};
    const Rect bounds = ScreenBounds(control);
    Rect visibleArea = bounds;
    bool isScrollable = false;
    for (const Node* node = control.Parent(); node; node = node->Parent()) {
        isScrollable = isScrollable || IsScrollable(*node);
        if (node->Get<host::Mask>()) visibleArea = visibleArea.Intersect(ScreenBounds(*node));
    }
    // Ignores backgrounds, such as one that closes its popup when tapped.
    if (bounds.Width() > 0.9f * screen.x && bounds.Height() > 0.7f * screen.y) return "";
    if (isScrollable) {
        visibleArea = visibleArea.Intersect(safeArea);
        constexpr float minVisibleFraction = 0.9f;
        if (visibleArea.Width() < minVisibleFraction * bounds.Width() ||
            visibleArea.Height() < minVisibleFraction * bounds.Height()) {
            return "";
        }
    } else {
        if (!Contains({Vector2(0), screen}, bounds)) return "is outside the screen";
        if (!Contains(safeArea, bounds)) return "lies behind a notch";
        if (!Contains(visibleArea, bounds)) return "is cut off";
    }
    const Node* const occluder = FindOccluder(control, visibleArea, targets);
    return occluder ? "is covered by " + GetNodePath(*occluder) : "";
}

}  // namespace

std::set<std::string> FindUnreachableControls(const Node& root) {
    const ScopedRaycastTargets targets;
    std::set<std::string> problems;
    for (const auto* const control : root.GetAllInChildren<host::Selectable>()) {
        const Node& node = control->GetNode();
        if (!node.IsActiveInHierarchy() || EffectiveAlpha(node) == 0) continue;
        const std::string problem = FindProblem(node, targets);
        if (!problem.empty()) problems.insert(GetNodePath(node) + " " + problem);
    }
    return problems;
}

std::set<std::string> FindCoveredTexts(const Node& root) {
    const ScopedRaycastTargets targets;
    std::set<std::string> problems;
    for (host::Text* const text : root.GetAllInChildren<host::Text>()) {
        const Node& node = text->GetNode();
        if (!node.IsActiveInHierarchy() || text->GetText().empty() || EffectiveAlpha(node) == 0)
            continue;
        bool isScrollable = false;
        for (const Node* ancestor = &node; ancestor; ancestor = ancestor->Parent()) {
            isScrollable = isScrollable || IsScrollable(*ancestor);
        }
        const Node* const occluder = isScrollable ? nullptr : FindOccluder(*text);
        if (occluder)
            problems.insert(GetNodePath(node) + " is covered by " + GetNodePath(*occluder));
    }
    return problems;
}

std::set<std::string> FindLowContrastTexts(const Node& root) {
    const ScopedRaycastTargets targets;
    std::set<std::string> problems;
    for (host::Text* const text : root.GetAllInChildren<host::Text>()) {
        const Node& node = text->GetNode();
        // Disabled texts may be faint, and outlines provide contrast of their own.
        const bool isChecked = node.IsActiveInHierarchy() && !text->GetText().empty() &&
                               text->GetColor().a * EffectiveAlpha(node) == 1 &&
                               !node.Get<host::Outline>();
        if (!isChecked) continue;
        const host::Image* const background = FindBackground(*text);
        // Texts on an unknown or translucent background are skipped.
        if (!background || !IsDescendantOf(&background->GetNode(), root)) continue;
        constexpr float bodyTextSize = 26;
        const float minContrast = text->FontSize() < bodyTextSize ? 4.5f : 3;
        const float contrast = ContrastRatio(text->GetColor(), background->GetColor());
        if (contrast >= minContrast ||
            (background->GetSprite() && IsTranslucent(*background->GetSprite())))
            continue;
        problems.insert(Format("{0} differs by {1:0.0} from {2}, not by {3:0.0}", GetNodePath(node),
                               contrast, GetNodePath(background->GetNode()), minContrast));
    }
    return problems;
}

bool IsScreenCovered() {
    const ScopedRaycastTargets targets;
    const Vector2 size = Service<host::Screen>().Size();
    for (const float x : {0.002f, 0.5f, 0.998f}) {
        for (const float y : {0.002f, 0.5f, 0.998f}) {
            if (!Service<host::Canvases>().HitTest(size * Vector2(x, y))) return false;
        }
    }
    return true;
}

}  // namespace ruvo
