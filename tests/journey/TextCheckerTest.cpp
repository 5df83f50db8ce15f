#include <gmock/gmock.h>

#include "tests/host_ui/Fixture.h"
#include "tests/screens/TextChecker.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct TextsOnScreen : host::TemplateFiles {
    /// Shows a text in an object with the given template for a second.
    std::set<std::string> FindProblems(const std::string& text, std::string_view templateJson) {
        TextChecker checker(app);
        checker.AllowLineBreaksIn("Ada");
        host::Node& node = Load(templateJson);
        node.GetOrAdd<host::Text>().SetText(text);
        app.RunFor(1);
        node.DestroyImmediate();
        return checker.Problems();
    }
};

TEST_F(TextsOnScreen, TextCutOffByScreenEdgeIsReported) {
    EXPECT_THAT(FindProblems("Three words here", R"({"size": [400, 60]})"), IsEmpty());
    EXPECT_THAT(FindProblems("Three words here", R"({"size": [400, 60], "x": 300})"),
                ElementsAre(HasSubstr("sticks out of the screen")));
    EXPECT_THAT(FindProblems("Three words here", R"({"size": [400, 60], "x": 900})"), IsEmpty())
        << "a text outside the screen may still slide in";
}

TEST_F(TextsOnScreen, TextTooLargeForItsRectangleIsReported) {
    EXPECT_THAT(FindProblems("Three words here", R"({"size": [100, 40]})"),
                ElementsAre(HasSubstr("high in 40")));
    EXPECT_THAT(FindProblems("Three words here", R"({"size": [100, 40], "Text": {"wrap": false}})"),
                ElementsAre(HasSubstr("wide in 100")));
}

TEST_F(TextsOnScreen, InvisibleTextIsIgnored) {
    EXPECT_THAT(
        FindProblems("Three words here", R"({"size": [100, 40], "CanvasGroup": {"alpha": 0}})"),
        IsEmpty());
}

TEST_F(TextsOnScreen, SmallTextIsReported) {
    EXPECT_THAT(FindProblems("Three words here", R"({"size": [400, 60], "Text": {"size": 14}})"),
                ElementsAre(HasSubstr("is only 14.0 large")));
    EXPECT_THAT(FindProblems("Three words here", R"({"size": [400, 60], "scale": [0.5, 0.5, 1]})"),
                ElementsAre(HasSubstr("is only")));
}

TEST_F(TextsOnScreen, BreakInsideWordIsReported) {
    EXPECT_THAT(FindProblems("Incomprehensible", R"({"size": [200, 200]})"),
                ElementsAre(HasSubstr("is broken inside a word")));
    EXPECT_THAT(FindProblems("Incomprehensible Ada", R"({"size": [200, 200]})"), IsEmpty())
        << "names may contain very long words";
}

TEST_F(TextsOnScreen, BreakInsideJapaneseWordIsReported) {
    EXPECT_THAT(FindProblems("すてきなプレゼント", R"({"size": [160, 200]})"), IsEmpty());
    EXPECT_THAT(FindProblems("すてきなプレゼント", R"({"size": [100, 200]})"),
                ElementsAre(HasSubstr("is broken inside a word")));
}

TEST_F(TextsOnScreen, TruncatedTextIsReported) {
    const std::string shrinkingText = R"({"size": [60, 40], "Text": {"shrink": true}})";
    EXPECT_THAT(FindProblems("Incomprehensibility", shrinkingText),
                ElementsAre(HasSubstr("is cut off")));
    EXPECT_THAT(FindProblems("Incomprehensible Ada", shrinkingText),
                ElementsAre(HasSubstr("is cut off")));
}

TEST_F(TextsOnScreen, KeyWithoutTextIsReported) {
    EXPECT_THAT(FindProblems("shop/buy", R"({"size": [400, 60]})"),
                ElementsAre(HasSubstr("is a key without a text")));
}

}  // namespace
}  // namespace ruvo
