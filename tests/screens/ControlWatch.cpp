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

bool IsBelow(const Node* node, const Node& top) {
    while (node && node != &top) node = node->Parent();
    return node;
}

/// Makes opaque panels raycast targets for the lifetime of the object.
class ScopedRaycastTargets {
public:
    ScopedRaycastTargets() {
        constexpr float solid = 0.6f;
        for (host::Image* const image : Service<host::Scenes>().FindComponents<host::Image>()) {
            const host::SpritePtr& sprite = image->GetSprite();
            const bool isFrame = !sprite || sprite->Border() != Edges();
            if (image->IsRaycastTarget() || !isFrame ||
                image->GetColor().a * EffectiveAlpha(image->GetNode()) < solid) {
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

    bool LetsFingersThrough(const Graphic& graphic) const {
        return std::ranges::count(changed, &graphic) > 0;
    }

private:
    std::vector<host::Image*> changed;
};

bool Contains(const Rect& outer, const Rect& inner) {
    constexpr float tolerance = 2;
    return inner.min.x >= outer.min.x - tolerance && inner.max.x <= outer.max.x + tolerance &&
           inner.min.y >= outer.min.y - tolerance && inner.max.y <= outer.max.y + tolerance;
}

/// Returns an object that covers a considerable part of the control, or null.
const Node* FindCover(const Node& control, const Rect& seen, const ScopedRaycastTargets& targets) {
    constexpr float near = 0.2f, far = 0.8f;
    constexpr int most = 1;
    int covered = 0;
    const Node* cover = nullptr;
    for (const float x : {near, 0.5f, far}) {
        for (const float y : {near, 0.5f, far}) {
            const Graphic* const found = Service<host::Canvases>().FindAt(seen.At({x, y}));
            if (!found || IsBelow(&found->GetNode(), control)) continue;
            // This is a badge on the control itself.
            if (targets.LetsFingersThrough(*found) &&
                Contains(seen, ScreenBounds(found->GetNode()))) {
                continue;
            }
            ++covered;
            cover = &found->GetNode();
        }
    }
    return covered > most ? cover : nullptr;
}

/// Returns an object that covers part of the text, or null. Ignores texts that can't be hit by
/// raycasts.
const Node* FindCover(host::Text& text) {
    const host::RectTransform& place = text.GetRectTransform();
    const Rect letters = ScreenBounds(place, GlyphBounds(text).Intersect(place.GetRect()));
    if (letters.Width() <= 0 || letters.Height() <= 0) return nullptr;
    const bool wasTarget = text.IsRaycastTarget();
    text.SetRaycastTarget(true);
    bool isSeen = false;
    const Node* cover = nullptr;
    for (const float x : {0.1f, 0.5f, 0.9f}) {
        for (const float y : {0.1f, 0.5f, 0.9f}) {
            const Graphic* const found = Service<host::Canvases>().FindAt(letters.At({x, y}));
            if (found == &text) {
                isSeen = true;
            } else if (found && !IsBelow(&found->GetNode(), text.GetNode())) {
                cover = &found->GetNode();
            }
        }
    }
    text.SetRaycastTarget(wasTarget);
    return isSeen ? cover : nullptr;
}

/// Returns the relative luminance, from 0 to 1.
float Luminance(host::Color color) {
    const auto light = [](float part) {
        return part <= 0.04045f ? part / 12.92f : std::pow((part + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * light(color.r) + 0.7152f * light(color.g) + 0.0722f * light(color.b);
}

/// Returns the contrast ratio, from 1 to 21 (black on white).
float ContrastRatio(host::Color one, host::Color other) {
    const auto [dark, bright] = std::minmax({Luminance(one), Luminance(other)});
    return (bright + 0.05f) / (dark + 0.05f);
}

/// Whether the middle of the sprite is translucent.
bool IsTranslucent(const host::Sprite& frame) {
    const host::Pixels pixels = host::LoadPixels(frame.File());
    return pixels.Row(pixels.height / 2)[pixels.width / 2] >> 24 < 0xff;
}

/// Returns the opaque image behind the text, or null if there is none.
const host::Image* FindBackground(host::Text& text) {
    const Vector2 middle =
        ScreenBounds(text.GetRectTransform(), GlyphBounds(text)).At({0.5f, 0.5f});
    const auto& canvases = Service<host::Canvases>();
    const bool wasTarget = text.IsRaycastTarget();
    text.SetRaycastTarget(true);
    const bool isOnTop = canvases.FindAt(middle) == &text;
    text.SetRaycastTarget(false);
    const auto* const background = dynamic_cast<const host::Image*>(canvases.FindAt(middle));
    text.SetRaycastTarget(wasTarget);
    return isOnTop && background && background->GetColor().a == 1 ? background : nullptr;
}

std::string FindProblem(const Node& control, const ScopedRaycastTargets& targets) {
    const Vector2 screen = Service<host::Screen>().Size();
    const Edges& notch = Service<host::Screen>().Insets();
    const Rect safe{{notch.left, notch.bottom}, {screen.x - notch.right, screen.y - notch.top}};
    const Rect place = ScreenBounds(control);
    Rect seen = place;
    bool scrolls = false;
    for (const Node* node = control.Parent(); node; node = node->Parent()) {
        scrolls = scrolls || IsScrollable(*node);
        if (node->Get<host::Mask>()) seen = seen.Intersect(ScreenBounds(*node));
    }
    // Ignores backgrounds, such as one that closes its popup when tapped.
    if (place.Width() > 0.9f * screen.x && place.Height() > 0.7f * screen.y) return "";
    if (scrolls) {
        seen = seen.Intersect(safe);
        constexpr float clearly = 0.9f;
        if (seen.Width() < clearly * place.Width() || seen.Height() < clearly * place.Height()) {
            return "";
        }
    } else {
        if (!Contains({Vector2(0), screen}, place)) return "is outside the screen";
        if (!Contains(safe, place)) return "lies behind a notch";
        if (!Contains(seen, place)) return "is cut off";
    }
    const Node* const cover = FindCover(control, seen, targets);
    return cover ? "is covered by " + PathOf(*cover) : "";
}

}  // namespace

std::set<std::string> UnreachableControls(const Node& top) {
    const ScopedRaycastTargets targets;
    std::set<std::string> found;
    for (const auto* const control : top.GetAllInChildren<host::Selectable>()) {
        const Node& node = control->GetNode();
        if (!node.IsActiveInHierarchy() || EffectiveAlpha(node) == 0) continue;
        const std::string problem = FindProblem(node, targets);
        if (!problem.empty()) found.insert(PathOf(node) + " " + problem);
    }
    return found;
}

std::set<std::string> CoveredTexts(const Node& top) {
    const ScopedRaycastTargets targets;
    std::set<std::string> found;
    for (host::Text* const text : top.GetAllInChildren<host::Text>()) {
        const Node& node = text->GetNode();
        if (!node.IsActiveInHierarchy() || text->GetText().empty() || EffectiveAlpha(node) == 0)
            continue;
        bool scrolls = false;
        for (const Node* outer = &node; outer; outer = outer->Parent()) {
            scrolls = scrolls || IsScrollable(*outer);
        }
        const Node* const cover = scrolls ? nullptr : FindCover(*text);
        if (cover) found.insert(PathOf(node) + " is covered by " + PathOf(*cover));
    }
    return found;
}

std::set<std::string> LowContrastTexts(const Node& top) {
    const ScopedRaycastTargets targets;
    std::set<std::string> found;
    for (host::Text* const text : top.GetAllInChildren<host::Text>()) {
        const Node& node = text->GetNode();
        // Disabled texts may be faint, and outlines provide contrast of their own.
        const bool isPlain = node.IsActiveInHierarchy() && !text->GetText().empty() &&
                             text->GetColor().a * EffectiveAlpha(node) == 1 &&
                             !node.Get<host::Outline>();
        if (!isPlain) continue;
        const host::Image* const background = FindBackground(*text);
        // Texts on an unknown or translucent background are skipped.
        if (!background || !IsBelow(&background->GetNode(), top)) continue;
        constexpr float body = 26;
        const float least = text->FontSize() < body ? 4.5f : 3;
        const float contrast = ContrastRatio(text->GetColor(), background->GetColor());
        if (contrast >= least ||
            (background->GetSprite() && IsTranslucent(*background->GetSprite())))
            continue;
        found.insert(Format("{0} differs by {1:0.0} from {2}, not by {3:0.0}", PathOf(node),
                            contrast, PathOf(background->GetNode()), least));
    }
    return found;
}

bool IsScreenCovered() {
    const ScopedRaycastTargets targets;
    const Vector2 size = Service<host::Screen>().Size();
    for (const float x : {0.002f, 0.5f, 0.998f}) {
        for (const float y : {0.002f, 0.5f, 0.998f}) {
            if (!Service<host::Canvases>().FindAt(size * Vector2(x, y))) return false;
        }
    }
    return true;
}

}  // namespace ruvo
