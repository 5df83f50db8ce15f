#include "tests/screens/TextChecker.h"

#include <algorithm>
#include <regex>

#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Screen.h"
#include "host/objects/Scenes.h"
#include "host/time/Clock.h"
#include "tests/screens/Seen.h"

namespace ruvo {

namespace {

/// Whether the text was truncated with an ellipsis.
bool IsTruncated(const host::Text& text) {
    constexpr std::string_view dots = "…";
    const auto& letters = text.Layout().glyphs;
    return !letters.empty() && !text.GetText().ends_with(dots) &&
           letters.back().glyph.index == text.GetFont()->Find(U'…', false).index;
}

}  // namespace

TextChecker::TextChecker(host::Application& app) {
    subscription = app.Subscribe(host::FramePhase::Layout, [this] {
        constexpr double interval = 0.3;
        const double now = Service<host::Clock>().RealTime();
        if (now < lastCheckTime + interval) return;
        lastCheckTime = now;
        CheckTexts();
    });
}

void TextChecker::CheckTexts() {
    std::set<std::string> found;
    for (const host::Text* const text : Service<host::Scenes>().FindComponents<host::Text>()) {
        const std::string& content = text->GetText();
        if (content.empty()) continue;
        const std::string problem = FindProblem(*text);
        if (problem.empty()) continue;
        // Including the position excludes moving texts, since it will differ at the next check.
        const Vector2 place = text->GetRectTransform().ToScreen();
        const std::string line =
            Format("{0}: \"{1}\" {2}", PathOf(text->GetNode()), content, problem);
        const std::string still = Format("{0} at {1:0},{2:0}", line, place.x, place.y);
        if (last.contains(still)) problems.insert(line);
        found.insert(still);
    }
    last = std::move(found);
}

std::string TextChecker::FindProblem(const host::Text& text) const {
    constexpr float hardlySeen = 0.05f, tolerance = 2;
    const host::RectTransform& place = text.GetRectTransform();
    if (text.GetColor().a * EffectiveAlpha(text.GetNode()) < hardlySeen || !place.GetCanvas())
        return "";
    const Rect letters = GlyphBounds(text);
    if (letters.max.x <= letters.min.x) return "";
    const Rect seen = ScreenBounds(place, letters);
    const Rect screen{Vector2(0), Service<host::Screen>().Size()};
    // The text is outside the screen, and may still slide in.
    if (!Overlaps(seen, screen)) return "";

    static const std::regex key("[a-z][A-Za-z]+(/[A-Za-z0-9_]+)+");
    if (std::regex_match(text.GetText(), key)) return "is a key without a text";
    if (IsTruncated(text)) return "is cut off";
    const host::TextLayout& layout = text.Layout();
    const Vector2 size = place.Size();
    const float lineHeight = layout.size.y / static_cast<float>(layout.lines.size());
    const bool hasName = std::ranges::any_of(names, [&](const std::string& name) {
        return text.GetText().find(name) != std::string::npos;
    });
    const auto broken = std::ranges::find_if(layout.lines, &host::TextLayout::Line::endsInWord);
    if (broken != layout.lines.end() && !hasName) {
        return Format("is broken inside a word, before \"{0}\"",
                      text.GetText().substr(broken->sourceEnd));
    }
    if (size.x > 0 && layout.size.x > size.x + tolerance) {
        return Format("is {0:0} wide in {1:0}", layout.size.x, size.x);
    }
    if (size.y > 0 && layout.size.y > size.y + lineHeight / 2) {
        return Format("is {0:0} high in {1:0}", layout.size.y, size.y);
    }
    // In canvas units. On a small screen, this is 9 pixels.
    constexpr float readable = 16;
    const auto largest =
        std::ranges::max(layout.glyphs, {}, &host::TextLayout::PositionedGlyph::size);
    const float scale = seen.Height() / letters.Height() / place.GetCanvas()->PixelsPerUnit();
    if (largest.size * scale < readable) {
        return Format("is only {0:0.0} large", largest.size * scale);
    }
    const auto sticksOut = [&](const Rect& limits) {
        return seen.min.x < limits.min.x - tolerance || seen.max.x > limits.max.x + tolerance ||
               seen.min.y < limits.min.y - tolerance || seen.max.y > limits.max.y + tolerance;
    };
    for (const host::Node* node = text.GetNode().Parent(); node; node = node->Parent()) {
        if (IsScrollable(*node)) return "";
        if (!node->Get<host::Mask>()) continue;
        const Rect limits = ScreenBounds(*node);
        if (!Overlaps(seen, limits)) return "";
        if (sticksOut(limits)) return "sticks out of " + node->Name();
    }
    return sticksOut(screen) ? "sticks out of the screen" : "";
}

}  // namespace ruvo
