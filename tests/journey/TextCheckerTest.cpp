#include <gmock/gmock.h>

#include "tests/host_ui/Fixture.h"
#include "tests/screens/TextChecker.h"

namespace ruvo {
namespace {

using TextsOnScreen = host::TemplateFiles;

TEST_F(TextsOnScreen, UnreadableTextsAreReported) {
    constexpr const char* twoLineText = "Three words here";
    struct Case {
        const char* text;
        const char* layoutJson;
        bool hasProblem;
    };
    const Case cases[] = {
        {twoLineText, R"("size": [400, 60])", false},
        {twoLineText, R"("size": [400, 60], "x": 300)", true},
        {twoLineText, R"("size": [400, 60], "x": 900)", false},
        {twoLineText, R"("size": [100, 40])", true},
        {twoLineText, R"("size": [400, 60], "Text": { "size": 14 })", true},
        {twoLineText, R"("size": [400, 60], "scale": [0.5, 0.5, 1])", true},
        {twoLineText, R"("size": [100, 40], "CanvasGroup": { "alpha": 0 })", false},
        {twoLineText, R"("size": [100, 40], "Text": { "wrap": false })", true},
        {"Incomprehensibility", R"("size": [60, 40], "Text": { "shrink": true })", true},
        {"Incomprehensible Ada", R"("size": [60, 40], "Text": { "shrink": true })", true},
        {"Incomprehensible Ada", R"("size": [200, 200])", false},
        {"すてきなプレゼント", R"("size": [100, 200])", true},
        {"すてきなプレゼント", R"("size": [160, 200])", false},
        {"shop/buy", R"("size": [400, 60])", true},
    };
    for (const auto& [text, layoutJson, hasProblem] : cases) {
        TextChecker checker(app);
        checker.AllowLineBreaksIn("Ada");
        host::Node& node = Load(std::string("{") + layoutJson + "}");
        node.GetOrAdd<host::Text>().SetText(text);
        app.RunFor(1);
        EXPECT_EQ(!checker.Problems().empty(), hasProblem) << text << " " << layoutJson;
        node.DestroyImmediate();
    }
}

}  // namespace
}  // namespace ruvo
