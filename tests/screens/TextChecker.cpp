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
    constexpr std::string_view ellipsis = "…";
    const auto& glyphs = text.Layout().glyphs;
    return !glyphs.empty() && !text.GetText().ends_with(ellipsis) &&
           glyphs.back().glyph.index == text.GetFont()->Find(U'…', false).index;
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
    std::set<std::string> currentProblems;
    for (const host::Text* const text : Service<host::Scenes>().FindComponents<host::Text>()) {
        const std::string& content = text->GetText();
        if (content.empty()) continue;
        const std::string problem = FindProblem(*text);
        if (problem.empty()) continue;
        // Including the position excludes moving texts, since it will differ at the next check.
        const Vector2 position = text->GetRectTransform().LocalToScreen();
        const std::string description =
            Format("{0}: \"{1}\" {2}", GetNodePath(text->GetNode()), content, problem);
        const std::string positionedDescription =
            Format("{0} at {1:0},{2:0}", description, position.x, position.y);
        if (last.contains(positionedDescription)) problems.insert(description);
        currentProblems.insert(positionedDescription);
    }
    last = std::move(currentProblems);
}

std::string TextChecker::FindProblem(const host::Text& text) const {
    constexpr float minAlpha = 0.05f, tolerance = 2;
    const host::RectTransform& rectTransform = text.GetRectTransform();
    if (text.GetColor().a * EffectiveAlpha(text.GetNode()) < minAlpha || !rectTransform.GetCanvas())
        return "";
    const Rect glyphBounds = GlyphBounds(text);
    if (glyphBounds.max.x <= glyphBounds.min.x) return "";
    const Rect screenBounds = ScreenBounds(rectTransform, glyphBounds);
    const Rect screen{Vector2(0), Service<host::Screen>().Size()};
    // The text is outside the screen, and may still slide in.
    if (!Overlaps(screenBounds, screen)) return "";

    static const std::regex textKeyPattern("[a-z][A-Za-z]+(/[A-Za-z0-9_]+)+");
    if (std::regex_match(text.GetText(), textKeyPattern)) return "is a key without a text";
    if (IsTruncated(text)) return "is cut off";
    const host::TextLayout& layout = text.Layout();
    const Vector2 size = rectTransform.Size();
    const float lineHeight = layout.size.y / static_cast<float>(layout.lines.size());
    const bool hasName = std::ranges::any_of(names, [&](const std::string& name) {
        return text.GetText().find(name) != std::string::npos;
    });
    const auto brokenLine =
        std::ranges::find_if(layout.lines, &host::TextLayout::Line::endsMidWord);
    if (brokenLine != layout.lines.end() && !hasName) {
        return Format("is broken inside a word, before \"{0}\"",
                      text.GetText().substr(brokenLine->textEndOffset));
    }
    if (size.x > 0 && layout.size.x > size.x + tolerance) {
        return Format("is {0:0} wide in {1:0}", layout.size.x, size.x);
    }
    if (size.y > 0 && layout.size.y > size.y + lineHeight / 2) {
        return Format("is {0:0} high in {1:0}", layout.size.y, size.y);
    }
    // In canvas units. On a small screen, this is 9 pixels.
    constexpr float minReadableSize = 16;
    const auto largestGlyph =
        std::ranges::max(layout.glyphs, {}, &host::TextLayout::PositionedGlyph::size);
    const float scale =
        screenBounds.Height() / glyphBounds.Height() / rectTransform.GetCanvas()->PixelsPerUnit();
    if (largestGlyph.size * scale < minReadableSize) {
        return Format("is only {0:0.0} large", largestGlyph.size * scale);
    }
    const auto exceeds = [&](const Rect& area) {
        return screenBounds.min.x < area.min.x - tolerance ||
               screenBounds.max.x > area.max.x + tolerance ||
               screenBounds.min.y < area.min.y - tolerance ||
               screenBounds.max.y > area.max.y + tolerance;
    };
    for (const host::Node* node = text.GetNode().Parent(); node; node = node->Parent()) {
        if (IsScrollable(*node)) return "";
        if (!node->Get<host::Mask>()) continue;
        const Rect area = ScreenBounds(*node);
        if (!Overlaps(screenBounds, area)) return "";
        if (exceeds(area)) return "sticks out of " + node->Name();
    }
    return exceeds(screen) ? "sticks out of the screen" : "";
}

}  // namespace ruvo
