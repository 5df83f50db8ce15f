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

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

std::vector<std::string> GetChildNames(const Node& node) {
    std::vector<std::string> names;
    for (int i = 0; i < node.ChildCount(); ++i) names.push_back(node.Child(i).Name());
    return names;
}

TEST_F(OwnTemplates, SpecifyPropertiesOfObjects) {
    const Node& root = Load(R"({"layer": "UI", "tag": "Shop", "/Hidden": {"active": false}})");
    EXPECT_EQ(root.Name(), "Test") << "the file's name";
    EXPECT_EQ(root.layer, "UI");
    EXPECT_EQ(root.tag, "Shop");
    EXPECT_FALSE(root.Find("Hidden")->IsActive());
}

TEST_F(OwnTemplates, SpecifyMembersOfComponents) {
    const Node& root = Load(R"({
        "ScrollArea": {"content": "View/Content", "movement": "clamped", "enabled": false},
        "/View": {"/Content": {}}
    })");
    const auto& scroll = *root.Get<ScrollArea>();
    EXPECT_EQ(scroll.Content(), RectTransform::Of(root.Find("View/Content")));
    EXPECT_EQ(scroll.GetMovement(), ScrollArea::Movement::Clamped);
    EXPECT_FALSE(scroll.IsEnabled());
}

TEST_F(OwnTemplates, CanUseSharedColors) {
    Write("Pieces/Look.json", R"({"leaf": "#00ff00"})");
    const Node& root = Load(R"({"Image": {"color": "$leaf"}})");
    EXPECT_EQ(root.Get<Image>()->GetColor(), (Color{0, 1, 0}));
}

/// A fixture with a piece that has three parameters, one of which has no default.
struct ButtonPiece : OwnTemplates {
    ButtonPiece() {
        Write("Pieces/button.json", R"({
            "parameters": {"text": "?", "color": "#ff0000", "icon": null},
            "size": [100, 40],
            "Button": {"colors": {"fadeDuration": 3}},
            "Image": {"color": "$color", "sprite": "$icon"},
            "/Text": {"Text": {"text": "$text", "size": 20}}
        })");
    }
};

TEST_F(ButtonPiece, AcceptsParameters) {
    const Node& button = Load(R"({"is": "button", "text": "Fine", "color": "#0000ff"})");
    EXPECT_EQ(button.Find("Text")->Get<Text>()->GetText(), "Fine");
    EXPECT_EQ(button.Get<Image>()->GetColor(), (Color{0, 0, 1}));
}

TEST_F(ButtonPiece, HasDefaultsForParameters) {
    const Node& button = Load(R"({"is": "button"})");
    EXPECT_EQ(button.Find("Text")->Get<Text>()->GetText(), "?");
    EXPECT_EQ(button.Get<Image>()->GetColor(), (Color{1, 0, 0}));
}

TEST_F(ButtonPiece, KeepsMembersThatAreNotOverridden) {
    const Node& button = Load(R"({
        "is": "button", "width": 300, "Button": {"colors": {"colorMultiplier": 2}},
        "/Text": {"Text": {"size": 30}}
    })");
    EXPECT_EQ(RectTransform::Of(&button)->Size(), Vector2(300, 40));
    EXPECT_EQ(button.Get<Button>()->Colors().fadeDuration, 3);
    EXPECT_EQ(button.Get<Button>()->Colors().colorMultiplier, 2);
    EXPECT_EQ(button.Find("Text")->Get<Text>()->GetText(), "?");
    EXPECT_EQ(button.Find("Text")->Get<Text>()->FontSize(), 30);
}

TEST_F(ButtonPiece, AcceptsMoreChildren) {
    EXPECT_THAT(GetChildNames(Load(R"({"is": "button", "/Badge": {}})")),
                ElementsAre("Text", "Badge"));
}

TEST_F(ButtonPiece, CanBeRepeated) {
    const Node& root = Load(R"({"/Row*": {"is": "button", "repeat": 3}})");
    EXPECT_THAT(GetChildNames(root), ElementsAre("Row0", "Row1", "Row2"));
    EXPECT_TRUE(root.Find("Row2")->Get<Button>());
}

/// A fixture for objects in a parent measuring 200 × 100.
struct TemplateRectangles : OwnTemplates {
    /// Expects an object to have the given rectangle, relative to the parent's bottom-left corner.
    void ExpectRectangle(const std::string& object, const Rect& expected) {
        SCOPED_TRACE(object);
        const Node& parent = Load(R"({"size": [200, 100], "/Object": )" + object + "}");
        const RectTransform& rect = *RectTransform::Of(parent.Find("Object"));
        const Vector2 origin = Vector2(rect.LocalPosition()) + Vector2(width, height) / 2.0f;
        EXPECT_EQ(origin + rect.GetRect().min, expected.min);
        EXPECT_EQ(origin + rect.GetRect().max, expected.max);
    }

    static constexpr float width = 200, height = 100;
};

TEST_F(TemplateRectangles, FillTheirParentExceptForMargins) {
    ExpectRectangle(R"({"top": 0})", {.min = {0, 0}, .max = {width, height}});
    ExpectRectangle(R"({"left": 60, "bottom": 10})", {.min = {60, 10}, .max = {width, height}});
    ExpectRectangle(R"({"margin": 10, "right": 50})",
                    {.min = {10, 10}, .max = {width - 50, height - 10}});
}

TEST_F(TemplateRectangles, CanHaveFixedHeightBelowMargin) {
    ExpectRectangle(R"({"left": 10, "right": 20, "top": 5, "height": 30})",
                    {.min = {10, height - 5 - 30}, .max = {width - 20, height - 5}});
}

TEST_F(TemplateRectangles, AreCenteredIfTheyOnlyHaveSize) {
    ExpectRectangle(R"({"size": [100, 40]})", {.min = {50, 30}, .max = {150, 70}});
}

TEST_F(TemplateRectangles, CanBeMovedFromTheirNormalPosition) {
    ExpectRectangle(R"({"x": 10})", {.min = {10, 0}, .max = {width + 10, height}});
    ExpectRectangle(R"({"size": [100, 40], "x": 7, "bottom": 0})",
                    {.min = {50 + 7, 0}, .max = {150 + 7, 40}});
}

TEST_F(TemplateRectangles, DoNotDependOnPivot) {
    ExpectRectangle(R"({"size": [60, 40], "right": 0, "pivot": [0, 1]})",
                    {.min = {width - 60, 30}, .max = {width, 70}});
}

TEST_F(TemplateRectangles, AreLimitedByMargins) {
    ExpectRectangle(R"({"width": 100, "margin": 16})",
                    {.min = {50, 16}, .max = {150, height - 16}});
    ExpectRectangle(R"({"size": [300, 40], "margin": 16})",
                    {.min = {16, 30}, .max = {width - 16, 70}});
}

TEST_F(TemplateRectangles, MovedPieceKeepsItsSize) {
    Write("Pieces/box.json", R"({"size": [100, 40]})");
    ExpectRectangle(R"({"is": "box", "x": 7})", {.min = {50 + 7, 30}, .max = {150 + 7, 70}});
}

TEST_F(OwnTemplates, ParameterCanNameChildOfPiece) {
    Write("Pieces/list.json", R"({
        "parameters": {"content": "Content"},
        "ScrollArea": {"content": "$content"},
        "/$content/First": {}
    })");
    const Node& list = Load(R"({"is": "list", "content": "Rows", "/Rows/Second": {}})");
    ASSERT_THAT(GetChildNames(list), ElementsAre("Rows"));
    const Node& rows = list.Child(0);
    EXPECT_THAT(GetChildNames(rows), ElementsAre("First", "Second"));
    EXPECT_EQ(list.Get<ScrollArea>()->Content(), RectTransform::Of(&rows));
}

TEST_F(OwnTemplates, CanExtendOtherTemplates) {
    Write("UILayer/Shop.json", R"({"/Rows": {}, "/Close": {"height": 20}})");
    const Node& shop = Load(R"({"is": "UILayer/Shop", "/Close": {"width": 30}, "/More": {}})");
    EXPECT_THAT(GetChildNames(shop), ElementsAre("Rows", "Close", "More"));
    EXPECT_EQ(RectTransform::Of(shop.Find("Close"))->Size(), Vector2(30, 20));
}

TEST_F(OwnTemplates, SlashRefersToRoot) {
    const Node& root = Load(R"({"Image": {}, "/Close": {"Button": {"targetGraphic": "/"}}})");
    EXPECT_EQ(root.Find("Close")->Get<Button>()->TargetGraphic(), root.Get<Image>());
}

/// A game-specific text component.
struct PriceText : Text {
    int32_t price = 0;
    static constexpr auto fields = Fields(Field("price", &PriceText::price), Text::fields);
};

struct PriceTexts : OwnTemplates {
    PriceTexts() { Service<ComponentRegistry>().Register<PriceText>(); }
};

TEST_F(PriceTexts, InheritMembersOfReplacedText) {
    Write("Pieces/label.json", R"({"Text": {"size": 20, "text": "Free"}})");
    const Node& root = Load(R"({"is": "label", "PriceText": {"price": 5, "size": 25}})");
    ASSERT_THAT(root.GetAll<Text>(), ElementsAre(root.Get<PriceText>()));
    const auto& text = *root.Get<PriceText>();
    EXPECT_EQ(text.price, 5);
    EXPECT_EQ(text.FontSize(), 25);
    EXPECT_EQ(text.GetText(), "Free");
}

TEST_F(PriceTexts, CanBeOverriddenByNameOfBaseClass) {
    Write("Pieces/price.json", R"({"PriceText": {"price": 5}})");
    const Node& root = Load(R"({"is": "price", "Text": {"price": 6}})");
    ASSERT_THAT(root.GetAll<Text>(), ElementsAre(root.Get<PriceText>()));
    EXPECT_EQ(root.Get<PriceText>()->price, 6);
}

TEST_F(OwnTemplates, ObjectCanHaveOnlyOneGraphic) {
    Node& root = Load(R"({"Text": {}})");
    EXPECT_THROW(root.Add<Image>(), std::logic_error);
    EXPECT_THAT(root.GetAll<Graphic>(), ElementsAre(root.Get<Text>()));
}

TEST_F(OwnTemplates, ObjectsWithoutSizeFillTheCanvas) {
    const Node& root = Load(R"({"/Group": {"/Picture": {"Image": {}}}})");
    EXPECT_EQ(RectTransform::Of(root.Find("Group/Picture"))->Size(), Vector2(704, 1254));
}

TEST_F(OwnTemplates, RootOutsideCanvasHasNoRectangle) {
    Write("Scene.json", R"({"/Interface": {"Canvas": {}}, "/Eye": {"Camera": {}}})");
    EXPECT_FALSE(RectTransform::Of(&CreateFromTemplate("Scene")));
}

/// A fixture with a dropdown in a popup, which is in a higher sorting layer than other objects.
struct PopupWithDropdown : OwnTemplates {
    const Dropdown& CreateDropdown() {
        Write("Popup.json", R"({
            "Canvas": {"sortingLayer": "HUD"}, "Image": {},
            "/Choice": {
                "size": [300, 60], "Image": {},
                "Dropdown": {"options": ["One", "Two"], "list": "List", "item": "List/Item"},
                "/List": {"active": false, "top": 70, "height": 120, "VerticalGroup": {},
                          "/Item": {"height": 60, "Image": {}, "Button": {}}}
            }
        })");
        return *CreateFromTemplate("Popup").Find("Choice")->Get<Dropdown>();
    }

    const Dropdown& dropdown = CreateDropdown();
};

TEST_F(PopupWithDropdown, DoesNotCoverOpenList) {
    Finger().Tap("Popup/Choice");
    ASSERT_TRUE(dropdown.IsOpen());
    Finger().Tap("Popup/Choice/Blocker/List/1");
    EXPECT_EQ(dropdown.Value(), 1) << "the list, not the popup, must receive the tap";
}

struct InvalidTemplates : OwnTemplates {
    /// Returns the error message for a template, or an empty string if it is valid.
    std::string GetError(std::string_view text) {
        try {
            Load(text);
            return "";
        } catch (const MalformedDataError& error) {
            return error.what();
        }
    }
};

TEST_F(InvalidTemplates, LeaveNoObjects) {
    EXPECT_NE(GetError(R"({"/A": {}, "Image": {"color": 3}})"), "");
    EXPECT_EQ(canvas.ChildCount(), 0);
}

TEST_F(InvalidTemplates, SyntaxErrorIncludesLineAndColumn) {
    EXPECT_THAT(GetError("{\n \"/A\": {,}}"), StartsWith("Test.json:2:9: "));
}

TEST_F(InvalidTemplates, ErrorIncludesObjectAndMember) {
    EXPECT_THAT(GetError(R"({"/A": {"/B": {"Image": {"color": 3}}}})"),
                StartsWith("Test.json: /A/B: Image.color: expected a colour"));
    EXPECT_THAT(GetError(R"({"/A": {"repeat": 100000}})"),
                StartsWith("Test.json: /A: repeat: expected an integer from 0 to 255"));
    EXPECT_THAT(GetError(R"({"/A": {"is": 3}})"),
                StartsWith("Test.json: /A: is: expected a string, found 3"));
}

TEST_F(InvalidTemplates, UnknownComponentIsReported) {
    EXPECT_EQ(GetError(R"({"/A": {"Imagee": {}}})"), "Test.json: /A: unknown component Imagee");
}

TEST_F(InvalidTemplates, UnknownMembersAreReported) {
    EXPECT_THAT(
        GetError(R"({"/A": {"widht": 3}})"),
        StartsWith("Test.json: /A: widht: unknown member; expected one of left, right, top"));
    EXPECT_THAT(GetError(R"({"/A": {"Image": {"colour": "#ffffff"}}})"),
                StartsWith("Test.json: /A: Image.colour: unknown member"));
}

TEST_F(InvalidTemplates, UnknownMemberOfWorldObjectIsReported) {
    // Only objects without a rectangle have a position.
    EXPECT_THAT(GetError(R"({"/A": {"position": [0, 0, 1], "sise": 3}})"),
                StartsWith("Test.json: /A: sise: unknown member"));
}

TEST_F(InvalidTemplates, UnknownVariableIsReported) {
    EXPECT_EQ(GetError(R"({"/A": {"Image": {"color": "$nothing"}}})"),
              "Test.json: /A: Image: $nothing is neither a parameter nor defined in "
              "Pieces/Look.json");
}

TEST_F(InvalidTemplates, MissingTargetsAreReported) {
    EXPECT_EQ(GetError(R"({"/A": {"is": "buton"}})"),
              "Test.json: /A: can't find the piece \"buton\"");
    EXPECT_EQ(GetError(R"({"ScrollArea": {"content": "A/B"}, "/A": {}})"),
              "Test.json: ScrollArea.content: can't find the object \"A/B\"");
    EXPECT_EQ(GetError(R"({"Image": {"sprite": "Nowhere"}})"),
              "Test.json: Image.sprite: can't find the sprite \"Nowhere\"");
}

TEST_F(InvalidTemplates, DuplicateMemberIsReported) {
    EXPECT_EQ(GetError(R"({"/A": {}, "/A": {}})"), "Test.json: duplicate member \"/A\"");
}

TEST_F(InvalidTemplates, SecondGraphicIsReported) {
    EXPECT_THAT(GetError(R"({"Text": {}, "Image": {}})"),
                HasSubstr("Can't add Image to \"Test\", which already has Text"));
}

TEST_F(InvalidTemplates, MixingWorldPositionWithRectangleIsReported) {
    EXPECT_THAT(GetError(R"({"/A": {"position": [0, 0, 1], "width": 3}})"),
                HasSubstr("objects with a rectangle use x and y instead of position"));
}

TEST_F(InvalidTemplates, RedefinedVariableIsReported) {
    Write("Pieces/Look.json", R"({"leaf": "#00ff00"})");
    Write("Pieces/sheet.json", R"({"parameters": {"leaf": ""}})");
    EXPECT_EQ(GetError(R"({"is": "sheet"})"),
              "Pieces/sheet.json: parameters.leaf: $leaf is already defined in Pieces/Look.json");
}

TEST_F(InvalidTemplates, PieceThatContainsItselfIsReported) {
    Write("Pieces/loop.json", R"({"/A": {"is": "loop"}})");
    EXPECT_EQ(GetError(R"({"is": "loop"})"), "Pieces/loop.json: /A: \"loop\" contains itself");
}

TEST_F(InvalidTemplates, VariableThatRefersToItselfIsReported) {
    Write("Pieces/Look.json", R"({"echo": "$echo"})");
    EXPECT_EQ(GetError(R"({"Image": {"color": "$echo"}})"),
              "Pieces/Look.json: $echo refers to itself");
}

TEST_F(OwnTemplates, CorrectedFileIsReloaded) {
    EXPECT_THROW(Load(R"({"Image": })"), MalformedDataError);

    Write("Test.json", R"({"Image": {}})");
    // Otherwise, both versions might have the same modification time.
    SimulateLaterChange("Test.json");
    EXPECT_TRUE(Service<Templates>().ClearIfChanged());
    EXPECT_TRUE(CreateFromTemplate("Test", &canvas).Get<Image>());
    EXPECT_FALSE(Service<Templates>().ClearIfChanged()) << "the new version has been read";
}

TEST_F(OwnTemplates, OnlyAssetFolderNamesAreCaseInsensitive) {
    Write("UILayer/Shop.json", "{}");
    EXPECT_TRUE(Service<Templates>().Exists("uilayer/Shop"));
    EXPECT_FALSE(Service<Templates>().Exists("UILayer/shop"));
}

TEST_F(OwnTemplates, PathsMustNotDifferOnlyInCase) {
    Write("UILayer/Shop.json", "{}");
    EXPECT_THROW(Write("uiLayer/Shop.json", "{}"), MalformedDataError);
}

}  // namespace
}  // namespace ruvo::host
