#include <gmock/gmock.h>

#include "base/Errors.h"
#include "host/objects/ComponentRegistry.h"
#include "host/ui/Dropdown.h"
#include "host/ui/ScrollArea.h"
#include "host/ui/Selectable.h"
#include "host/ui/Text.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

/// Returns an object's rectangle, relative to its parent's centre.
Rect GetLocalBounds(const Node& node) {
    const RectTransform& rect = *RectTransform::Of(&node);
    const Rect localRect = rect.GetRect();
    const Vector2 position(rect.LocalPosition());
    return {localRect.min + position, localRect.max + position};
}

TEST_F(TemplateFiles, CreateObjectsWithMembersAndReferences) {
    Node& root = Load(R"({
        "layer": "UI",
        "ScrollArea": {"content": "View/Content", "movement": "clamped", "enabled": false},
        "/View": {"/Content": {"Image": {"color": "$accent"}}},
        "/View/Hidden": {"active": false}
    })");

    EXPECT_EQ(root.Name(), "Test");
    EXPECT_EQ(root.layer, "UI");
    const auto& scroll = *root.Get<ScrollArea>();
    EXPECT_EQ(scroll.Content(), RectTransform::Of(root.Find("View/Content")));
    EXPECT_EQ(scroll.GetMovement(), ScrollArea::Movement::Clamped);
    EXPECT_FALSE(scroll.IsEnabled());
    EXPECT_EQ(root.Find("View/Content")->Get<Image>()->GetColor(), (Color{1, 0, 0, 1}));
    EXPECT_FALSE(root.Find("View/Hidden")->IsActive());
}

TEST_F(TemplateFiles, PiecesAcceptParametersAndOverrides) {
    Write("Pieces/button.json", R"({
        "parameters": {"text": "?", "color": "$accent", "icon": null},
        "size": [100, 40],
        "Button": {"colors": {"fadeDuration": 3}},
        "Image": {"color": "$color", "sprite": "$icon"},
        "/Text": {"Text": {"text": "$text", "size": 20}}
    })");
    Node& root = Load(R"({
        "/Ok": {"is": "button", "text": "Fine", "color": "#0000ff", "width": 300,
                "Button": {"colors": {"colorMultiplier": 2}},
                "/Text": {"Text": {"size": 30}}, "/Badge": {}},
        "/Row*": {"is": "button", "repeat": 3}
    })");

    const Node& ok = *root.Find("Ok");
    const auto& text = *ok.Find("Text")->Get<Text>();
    EXPECT_EQ(text.GetText(), "Fine");
    EXPECT_EQ(ok.Get<Image>()->GetColor(), (Color{0, 0, 1, 1}));

    // Overrides replace single members. The others keep the piece's values.
    EXPECT_EQ(RectTransform::Of(&ok)->Size(), Vector2(300, 40));
    EXPECT_EQ(text.FontSize(), 30);
    const ColorBlock& colors = ok.Get<Button>()->Colors();
    EXPECT_EQ(colors.fadeDuration, 3);
    EXPECT_EQ(colors.colorMultiplier, 2);
    EXPECT_TRUE(ok.Find("Badge"));

    EXPECT_EQ(root.Find("Row2/Text")->Get<Text>()->GetText(), "?") << "the default text";
    EXPECT_EQ(root.ChildCount(), 4) << "one button and three rows";
}

TEST_F(TemplateFiles, MarginsAndSizeDetermineRectangles) {
    // The parent is 200 × 100, so its edges are at ±100 and ±50.
    const struct {
        const char* members;
        Rect expected;
    } cases[] = {
        {R"("top": 0)", {{-100, -50}, {100, 50}}},
        {R"("left": 10, "right": 20, "top": 5, "height": 30)", {{-90, 15}, {80, 45}}},
        {R"("size": [40, 20])", {{-20, -10}, {20, 10}}},
        {R"("size": [40, 20], "x": 30, "bottom": 0)", {{10, -50}, {50, -30}}},
        {R"("margin": 10, "right": 50)", {{-90, -40}, {50, 40}}},
        // The pivot doesn't move the rectangle.
        {R"("size": [40, 20], "right": 0, "pivot": [0, 1])", {{60, -10}, {100, 10}}},
        {R"("left": 60, "bottom": 10)", {{-40, -40}, {100, 50}}},
        {R"("x": 10)", {{-90, -50}, {110, 50}}},
        // Margins limit the size.
        {R"("width": 100, "margin": 16)", {{-50, -34}, {50, 34}}},
        {R"("size": [300, 40], "margin": 16)", {{-84, -20}, {84, 20}}},
    };
    for (const auto& [members, expected] : cases) {
        Node& root = Load(std::string(R"({"size": [200, 100], "/A": {)") + members + "}}");
        const Rect bounds = GetLocalBounds(*root.Find("A"));
        EXPECT_EQ(bounds.min, expected.min) << members;
        EXPECT_EQ(bounds.max, expected.max) << members;
    }
}

TEST_F(TemplateFiles, MovedPieceKeepsItsSize) {
    Write("Pieces/box.json", R"({"size": [100, 100]})");
    Node& root = Load(R"({"size": [500, 500], "/A": {"is": "box", "x": 30}})");
    const Rect bounds = GetLocalBounds(*root.Find("A"));
    EXPECT_EQ(bounds.min, Vector2(30 - 50, -50));
    EXPECT_EQ(bounds.max, Vector2(30 + 50, 50));
}

TEST_F(TemplateFiles, TemplatesCanRenameAndExtendObjectsOfPieces) {
    Write("Pieces/list.json", R"({
        "parameters": {"content": "Content"},
        "ScrollArea": {"content": "$content"},
        "/$content/First": {"/Inner": {}}
    })");
    Write("UILayer/Shop.json", R"({
        "/Rows": {"is": "list", "content": "Container", "/Container/Second": {}},
        "/Close": {"Button": {"targetGraphic": "/"}},
        "Image": {}
    })");
    const Node& root = Load(R"({"is": "UILayer/Shop", "/Close": {"width": 30}, "/More": {}})");

    const Node& rows = *root.Find("Rows");
    const Node& container = *rows.Find("Container");
    EXPECT_EQ(rows.Get<ScrollArea>()->Content(), RectTransform::Of(&container));
    EXPECT_EQ(container.ChildCount(), 2) << "First and Second";
    EXPECT_EQ(root.Find("Close")->Get<Button>()->TargetGraphic(), root.Get<Image>());
    EXPECT_EQ(root.ChildCount(), 3) << "Rows, Close and More";
}

/// A game-specific text component.
struct PriceText : Text {
    int32_t price = 0;
    static constexpr auto fields = Fields(Field("price", &PriceText::price), Text::fields);
};

TEST_F(TemplateFiles, DerivedClassReplacesBaseComponent) {
    Service<ComponentRegistry>().Register<PriceText>();
    Write("Pieces/label.json", R"({"Text": {"size": 20, "text": "Free"}})");
    Write("Pieces/price.json", R"({"is": "label", "PriceText": {"price": 5, "size": 25}})");
    Node& root = Load(R"({"is": "price", "Text": {"size": 30, "price": 6}})");

    ASSERT_EQ(root.GetAll<Text>().size(), 1u);
    const auto& text = *root.Get<PriceText>();
    EXPECT_EQ(text.price, 6);
    EXPECT_EQ(text.FontSize(), 30);
    EXPECT_EQ(text.GetText(), "Free");
}

TEST_F(TemplateFiles, ObjectCanHaveOnlyOneGraphic) {
    Node& root = Load(R"({"Text": {}})");
    EXPECT_THROW(root.Add<Image>(), std::logic_error);
    EXPECT_EQ(root.GetAll<Graphic>().size(), 1u);
}

TEST_F(TemplateFiles, RootWithoutSizeFillsTheCanvas) {
    const Node& root = Load(R"({"/Group": {"/Picture": {"Image": {}}}})");
    EXPECT_EQ(RectTransform::Of(root.Find("Group/Picture"))->Size(), Vector2(704, 1254));
}

TEST_F(TemplateFiles, RootOutsideCanvasHasNoRectangle) {
    Write("Scene.json", R"({"/Interface": {"Canvas": {}}, "/Eye": {"Camera": {}}})");
    EXPECT_FALSE(RectTransform::Of(&CreateFromTemplate("Scene")));
}

TEST_F(TemplateFiles, DropdownOpensInSortingLayerOfPopup) {
    Write("Popup.json", R"({
        "Canvas": {"sortingLayer": "HUD"}, "Image": {},
        "/Choice": {
            "size": [300, 60], "Image": {},
            "Dropdown": {"options": ["One", "Two"], "list": "List", "item": "List/Item"},
            "/List": {"active": false, "top": 70, "height": 120, "VerticalGroup": {},
                      "/Item": {"height": 60, "Image": {}, "Button": {}}}
        }
    })");
    const auto& dropdown = *CreateFromTemplate("Popup").Find("Choice")->Get<Dropdown>();
    Finger().Tap(dropdown.GetNode());
    ASSERT_TRUE(dropdown.IsOpen());

    // In a lower layer, the list would be behind the popup's image.
    Finger().Tap(*dropdown.GetNode().Find("Blocker/List/1"));
    EXPECT_EQ(dropdown.Value(), 1);
}

TEST_F(TemplateFiles, ErrorsIncludeFileObjectAndMember) {
    Write("Pieces/Look.json", R"({"accent": "#ff0000", "echo": "$echo"})");
    Write("Pieces/loop.json", R"({"/A": {"is": "loop"}})");
    Write("Pieces/sheet.json", R"({"parameters": {"accent": ""}})");
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {"{\n \"/A\": {,}}", "Test.json:2:9: "},
        {R"({"/A": {"Imagee": {}}})", "Test.json: /A: unknown component Imagee"},
        {R"({"/A": {"/B": {"Image": {"color": 3}}}})",
         "Test.json: /A/B: Image.color: expected a colour"},
        {R"({"/A": {"Image": {"colour": "$accent"}}})", "Test.json: /A: Image.colour: unknown"},
        {R"({"/A": {"widht": 3}})",
         "Test.json: /A: widht: unknown member; expected one of left, right"},
        {R"({"/A": {"position": [0, 0, 1], "sise": 3}})", "Test.json: /A: sise: unknown"},
        {R"({"/A": {"position": [0, 0, 1], "width": 3}})", "use x and y instead of position"},
        {R"({"/A": {"Image": {"color": "$nothing"}}})",
         "$nothing is neither a parameter nor defined in"},
        {R"({"/A": {"is": "buton"}})", "Test.json: /A: can't find the piece \"buton\""},
        {R"({"/A": {"is": 3}})", "Test.json: /A: is: expected a string, found 3"},
        {R"({"/A": {"repeat": 100000}})", "repeat: expected an integer from 0 to 255"},
        {R"({"/A": {"is": "loop"}})", "\"loop\" contains itself"},
        {R"({"Image": {"color": "$echo"}})", "$echo refers to itself"},
        {R"({"/A": {"is": "sheet"}})",
         "Pieces/sheet.json: parameters.accent: $accent is already defined in Pieces/Look.json"},
        {R"({"Text": {}, "Image": {}})", "Can't add Image to \"Test\", which already has Text"},
        {R"({"ScrollArea": {"content": "A/B"}, "/A": {}})",
         "Test.json: ScrollArea.content: can't find the object \"A/B\""},
        {R"({"Image": {"sprite": "Nowhere"}})", "can't find the sprite \"Nowhere\""},
        {R"({"/A": {}, "/A": {}})", "duplicate member \"/A\""},
    };
    for (const auto& [text, message] : cases) {
        EXPECT_THAT([&] { Load(text); },
                    testing::ThrowsMessage<MalformedDataError>(testing::HasSubstr(message)))
            << text;
    }
    EXPECT_EQ(canvas.ChildCount(), 0) << "invalid templates must leave no objects";
}

TEST_F(TemplateFiles, CorrectedFileIsReloaded) {
    EXPECT_THROW(Load(R"({"Image": })"), MalformedDataError);

    Write("Test.json", R"({"Image": {}})");
    // Otherwise, both versions might have the same modification time.
    const auto file = folder / "Test.json";
    last_write_time(file, last_write_time(file) + std::chrono::seconds(1));
    EXPECT_TRUE(Service<Templates>().ClearIfChanged());
    EXPECT_TRUE(CreateFromTemplate("Test", &canvas).Get<Image>());
    EXPECT_FALSE(Service<Templates>().ClearIfChanged()) << "the new version has been read";
}

TEST_F(TemplateFiles, OnlyAssetFolderNamesAreCaseInsensitive) {
    Write("UILayer/Shop.json", "{}");
    EXPECT_TRUE(Service<Templates>().Exists("uilayer/Shop"));
    EXPECT_FALSE(Service<Templates>().Exists("UILayer/shop"));
    EXPECT_THROW(Write("uiLayer/Shop.json", "{}"), MalformedDataError)
        << "two paths must not differ only in case";
}

}  // namespace
}  // namespace ruvo::host
