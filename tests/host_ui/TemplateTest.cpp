#include "base/Errors.h"
#include "host/objects/ComponentTypes.h"
#include "host/ui/Dropdown.h"
#include "host/ui/ScrollArea.h"
#include "host/ui/Selectable.h"
#include "host/ui/Text.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

Rect PlaceOf(const Node& node) {
    const RectTransform& rect = *RectTransform::Of(&node);
    const Rect own = rect.GetRect();
    const Vector2 at(rect.LocalPosition());
    return {own.min + at, own.max + at};
}

TEST_F(TemplateFiles, ATreeIsMadeWithItsMembersAndReferences) {
    Node& root = Load(R"({
        "layer": "UI",
        "ScrollArea": {"content": "View/Content", "movement": "clamped", "enabled": false},
        "/View": {"/Content": {"Image": {"color": "$accent"}}},
        "/View/Hidden": {"active": false}
    })");
    const auto& scroll = *root.Get<ScrollArea>();
    EXPECT_EQ(root.Name(), "Test");
    EXPECT_EQ(root.layer, "UI");
    EXPECT_EQ(scroll.Content(), RectTransform::Of(root.Find("View/Content")));
    EXPECT_EQ(scroll.GetMovement(), ScrollArea::Movement::Clamped);
    EXPECT_FALSE(scroll.IsEnabled());
    EXPECT_EQ(root.Find("View/Content")->Get<Image>()->GetColor(), (Color{1, 0, 0, 1}));
    EXPECT_FALSE(root.Find("View/Hidden")->IsActive());
}

TEST_F(TemplateFiles, PiecesTakeParametersAndAreChangedWhereTheyAreUsed) {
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
    EXPECT_EQ(text.FontSize(), 30);
    EXPECT_EQ(ok.Get<Button>()->Colors().fadeDuration, 3);
    EXPECT_EQ(ok.Get<Button>()->Colors().colorMultiplier, 2);
    EXPECT_EQ(ok.Get<Image>()->GetColor(), (Color{0, 0, 1, 1}));
    EXPECT_EQ(RectTransform::Of(&ok)->Size(), Vector2(300, 40));
    EXPECT_TRUE(ok.Find("Badge"));
    EXPECT_EQ(root.Find("Row2/Text")->Get<Text>()->GetText(), "?");
    EXPECT_EQ(root.ChildCount(), 4);
}

TEST_F(TemplateFiles, RectanglesArePlacedByTheirDistances) {
    // Within a parent of 200 × 100, measured from its middle.
    const struct {
        const char* members;
        Rect expected;
    } cases[] = {
        {R"("top": 0)", {{-100, -50}, {100, 50}}},
        {R"("left": 10, "right": 20, "top": 5, "height": 30)", {{-90, 15}, {80, 45}}},
        {R"("size": [40, 20])", {{-20, -10}, {20, 10}}},
        {R"("size": [40, 20], "x": 30, "bottom": 0)", {{10, -50}, {50, -30}}},
        {R"("margin": 10, "right": 50)", {{-90, -40}, {50, 40}}},
        {R"("size": [40, 20], "right": 0, "pivot": [0, 1])", {{60, -10}, {100, 10}}},
        {R"("left": 60, "bottom": 10)", {{-40, -40}, {100, 50}}},
        {R"("x": 10)", {{-90, -50}, {110, 50}}},
        {R"("width": 100, "margin": 16)", {{-50, -34}, {50, 34}}},
        {R"("size": [300, 40], "margin": 16)", {{-84, -20}, {84, 20}}},
    };
    for (const auto& [members, expected] : cases) {
        Node& root = Load(std::string(R"({"size": [200, 100], "/A": {)") + members + "}}");
        const Rect place = PlaceOf(*root.Find("A"));
        EXPECT_EQ(place.min, expected.min) << members;
        EXPECT_EQ(place.max, expected.max) << members;
    }
}

TEST_F(TemplateFiles, WhoeverMovesAPieceKeepsItsSize) {
    Write("Pieces/box.json", R"({"size": [100, 100]})");
    Node& root = Load(R"({"size": [500, 500], "/A": {"is": "box", "x": 30}})");
    const Rect place = PlaceOf(*root.Find("A"));
    EXPECT_EQ(place.min, Vector2(-20, -50));
    EXPECT_EQ(place.max, Vector2(80, 50));
}

TEST_F(TemplateFiles, TheUserOfAPieceNamesItsObjectsAndExtendsWholeScreens) {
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
    EXPECT_EQ(rows.Get<ScrollArea>()->Content(), RectTransform::Of(rows.Find("Container")));
    EXPECT_EQ(rows.Find("Container")->ChildCount(), 2);
    EXPECT_EQ(root.Find("Close")->Get<Button>()->TargetGraphic(), root.Get<Image>());
    EXPECT_EQ(root.ChildCount(), 3);
}

/// A game's own kind of text.
struct PriceText : Text {
    int32_t price = 0;
    static constexpr auto fields = Fields(Field("price", &PriceText::price), Text::fields);
};

TEST_F(TemplateFiles, AClassAndOneDerivedFromItAreOneComponent) {
    Service<ComponentTypes>().Register<PriceText>();
    Write("Pieces/label.json", R"({"Text": {"size": 20, "text": "Free"}})");
    Write("Pieces/price.json", R"({"is": "label", "PriceText": {"price": 5, "size": 25}})");
    Node& root = Load(R"({"is": "price", "Text": {"size": 30, "price": 6}})");
    ASSERT_EQ(root.GetAll<Text>().size(), 1u);
    const auto& text = *root.Get<PriceText>();
    EXPECT_EQ(text.price, 6);
    EXPECT_EQ(text.FontSize(), 30);
    EXPECT_EQ(text.GetText(), "Free");
    EXPECT_THROW(root.Add<Image>(), std::logic_error);
    EXPECT_EQ(root.GetAll<Graphic>().size(), 1u);
}

TEST_F(TemplateFiles, ARootThatSaysNothingShowsItsChildren) {
    const Node& root = Load(R"({"/Group": {"/Picture": {"Image": {}}}})");
    EXPECT_EQ(RectTransform::Of(root.Find("Group/Picture"))->Size(), Vector2(704, 1254));
    // A scene's root is no part of its canvases.
    Write("Scene.json", R"({"/Interface": {"Canvas": {}}, "/Eye": {"Camera": {}}})");
    EXPECT_FALSE(RectTransform::Of(&CreateFromTemplate("Scene")));
}

TEST_F(TemplateFiles, ADropdownOpensInTheLayerOfItsPopup) {
    Write("Popup.json", R"({
        "Canvas": {"sortingLayer": "HUD"}, "Image": {},
        "/Choice": {
            "size": [300, 60], "Image": {},
            "Dropdown": {"options": ["One", "Two"], "list": "List", "item": "List/Item"},
            "/List": {"active": false, "top": 70, "height": 120, "VerticalGroup": {},
                      "/Item": {"height": 60, "Image": {}, "Button": {}}}
        }
    })");
    const Node& choice = *CreateFromTemplate("Popup").Find("Choice");
    Finger().Tap(choice);
    ASSERT_TRUE(choice.Get<Dropdown>()->IsOpen());
    Finger().Tap(*choice.Find("Blocker/List/1"));
    EXPECT_EQ(choice.Get<Dropdown>()->Value(), 1);
}

TEST_F(TemplateFiles, MistakesAreToldWithFileObjectAndMember) {
    Write("Pieces/Look.json", R"({"accent": "#ff0000", "echo": "$echo"})");
    Write("Pieces/loop.json", R"({"/A": {"is": "loop"}})");
    Write("Pieces/sheet.json", R"({"parameters": {"accent": ""}})");
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {"{\n \"/A\": {,}}", "Test.json:2:9: "},
        {R"({"/A": {"Imagee": {}}})", "Test.json: /A: there is no component Imagee"},
        {R"({"/A": {"/B": {"Image": {"color": 3}}}})",
         "Test.json: /A/B: Image.color: expected a colour"},
        {R"({"/A": {"Image": {"colour": "$accent"}}})", "Test.json: /A: Image.colour: unknown"},
        {R"({"/A": {"widht": 3}})", "Test.json: /A: widht: unknown; there are left, right"},
        {R"({"/A": {"position": [0, 0, 1], "sise": 3}})", "Test.json: /A: sise: unknown"},
        {R"({"/A": {"position": [0, 0, 1], "width": 3}})", "placed by x and y, not by a position"},
        {R"({"/A": {"Image": {"color": "$nothing"}}})", "$nothing is neither a parameter nor in"},
        {R"({"/A": {"is": "buton"}})", "Test.json: /A: there is no piece \"buton\""},
        {R"({"/A": {"is": 3}})", "Test.json: /A: is: expected a text, found 3"},
        {R"({"/A": {"repeat": 100000}})", "repeat: expected a whole number from 0 to 255"},
        {R"({"/A": {"is": "loop"}})", "\"loop\" contains itself"},
        {R"({"Image": {"color": "$echo"}})", "$echo stands for itself"},
        {R"({"/A": {"is": "sheet"}})",
         "Pieces/sheet.json: parameters.accent: $accent is already a value of Pieces/Look.json"},
        {R"({"Text": {}, "Image": {}})", "\"Test\" already shows its Text"},
        {R"({"ScrollArea": {"content": "A/B"}, "/A": {}})",
         "Test.json: ScrollArea.content: there is no object \"A/B\""},
        {R"({"Image": {"sprite": "Nowhere"}})", "there is no sprite \"Nowhere\""},
        {R"({"/A": {}, "/A": {}})", "\"/A\" is given twice"},
    };
    for (const auto& [text, message] : cases) {
        try {
            Load(text);
            ADD_FAILURE() << text;
        } catch (const MalformedData& error) {
            EXPECT_TRUE(std::string(error.what()).find(message) != std::string::npos)
                << error.what() << "\nlacks " << message;
        }
    }
    EXPECT_EQ(canvas.ChildCount(), 0);
}

TEST_F(TemplateFiles, AMendedFileIsReadAgain) {
    EXPECT_THROW(Load("{\"Image\": }"), MalformedData);
    Write("Test.json", R"({"Image": {}})");
    const auto file = folder / "Test.json";
    last_write_time(file, last_write_time(file) + std::chrono::seconds(1));
    EXPECT_TRUE(Service<Templates>().ForgetChanged());
    EXPECT_TRUE(CreateFromTemplate("Test", &canvas).Get<Image>());
    EXPECT_FALSE(Service<Templates>().ForgetChanged());
}

TEST_F(TemplateFiles, AssetFoldersIgnoreCaseAndNamesDoNot) {
    Write("UILayer/Shop.json", "{}");
    EXPECT_TRUE(Service<Templates>().Exists("uilayer/Shop"));
    EXPECT_FALSE(Service<Templates>().Exists("UILayer/shop"));
    EXPECT_THROW(Write("uiLayer/Shop.json", "{}"), MalformedData);
}

}  // namespace
}  // namespace ruvo::host
