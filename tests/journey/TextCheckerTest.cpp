#include <gmock/gmock.h>

#include "tests/host_ui/Fixture.h"
#include "tests/screens/TextChecker.h"

namespace ruvo {
namespace {

using TextsOnScreen = host::TemplateFiles;

TEST_F(TextsOnScreen, ReadabilityProblemsAreReported) {
    constexpr const char* lines = "Three words here";
    struct Case {
        const char* text;
        const char* look;
        bool isWrong;
    };
    const Case cases[] = {
        {lines, R"("size": [400, 60])", false},
        {lines, R"("size": [400, 60], "x": 300)", true},
        {lines, R"("size": [400, 60], "x": 900)", false},
        {lines, R"("size": [100, 40])", true},
        {lines, R"("size": [400, 60], "Text": { "size": 14 })", true},
        {lines, R"("size": [400, 60], "scale": [0.5, 0.5, 1])", true},
        {lines, R"("size": [100, 40], "CanvasGroup": { "alpha": 0 })", false},
        {lines, R"("size": [100, 40], "Text": { "wrap": false })", true},
        {"Incomprehensibility", R"("size": [60, 40], "Text": { "shrink": true })", true},
        {"Incomprehensible Ada", R"("size": [60, 40], "Text": { "shrink": true })", true},
        {"Incomprehensible Ada", R"("size": [200, 200])", false},
        {"すてきなプレゼント", R"("size": [100, 200])", true},
        {"すてきなプレゼント", R"("size": [160, 200])", false},
        {"shop/buy", R"("size": [400, 60])", true},
    };
    for (const auto& [text, look, isWrong] : cases) {
        TextChecker watch(app);
        watch.AllowLineBreaksIn("Ada");
        host::Node& node = Load(std::string("{") + look + "}");
        node.GetOrAdd<host::Text>().SetText(text);
        app.RunFor(1);
        EXPECT_EQ(!watch.Problems().empty(), isWrong) << text << " " << look;
        node.DestroyImmediate();
    }
}

}  // namespace
}  // namespace ruvo
