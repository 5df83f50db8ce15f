#include <set>

#include "app/waiting/Components.h"
#include "host/device/Input.h"
#include "host/objects/ComponentTypes.h"
#include "host/objects/Part.h"
#include "host/ui/Dropdown.h"
#include "host/ui/InputField.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUD.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {
namespace {

using namespace host;

/// A fixture for the built-in templates.
struct Pieces : GameWithData {
    void CheckParts(const std::filesystem::path& top);
};

void Pieces::CheckParts(const std::filesystem::path& top) {
    int checked = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(top)) {
        std::filesystem::path path = entry.path().lexically_relative(top);
        const std::set<std::string> others = {"Motions",    "Clips",      "Creatures", "Stages",
                                              "Fonts.json", "Words.json", "Pieces"};
        if (path.extension() != ".json" || others.contains(*path.begin())) continue;
#ifndef RUVO_DEVELOPER
        if (path.parent_path().filename() == "Developer") continue;
#endif
        const Node& made = CreateFromTemplate(path.replace_extension().string(), &canvas);
        for (const Component* component : made.GetAllInChildren<Component>()) {
            for (const PartBase* part : component->Parts()) {
                EXPECT_EQ(part->ValidationError(), "") << path;
                ++checked;
            }
        }
    }
    EXPECT_GT(checked, 20);
}

TEST_F(Pieces, PopupClassesMatchTheirTemplates) {
    int checked = 0;
    for (const auto& [name, entry] : Service<ComponentTypes>().All()) {
        if (entry.templateName.empty()) continue;
        const HUD* const popup =
            GetAssetsUtils::GetAsset<HUD>("Prefab/HUD/" + std::string(entry.templateName));
        EXPECT_TRUE(popup && &popup->Component::Type() == entry.type) << name;
        ++checked;
    }
    EXPECT_GT(checked, 1);
}

TEST_F(Pieces, EveryTemplateHasItsRequiredParts) {
    SignIn();
    CheckParts("assets/builtin");
    // The game's own templates must not need these components.
    RegisterWaitingComponents();
    CheckParts("assets/waiting");
}

TEST_F(Pieces, ATextShrinksBeforeItsWordsBreak) {
    Node& node = CreateFromTemplate("Pieces/button", &canvas);
    auto& label = *node.Find("Text")->Get<Text>();
    label.GetRectTransform().SetSize({70, 80});
    label.SetText("Asleep");
    EXPECT_EQ(label.Layout().lines.size(), 1u);
}

TEST_F(Pieces, FocusMovesToTheTappedField) {
    Node& first = CreateFromTemplate("Pieces/field", &canvas);
    Node& second = CreateFromTemplate("Pieces/field", &canvas);
    RectTransform::Of(&second)->SetAnchoredPosition({0, 200});
    for (const Node* node : {&first, &second, &first}) {
        Finger().Tap(*node);
        app.AdvanceFrame();
        EXPECT_TRUE(node->Get<InputField>()->IsFocused() && Service<Input>().IsTextInputActive());
    }
    first.Destroy();
    app.RunFor(0.1);
    EXPECT_FALSE(Service<Input>().IsTextInputActive());
}

TEST_F(Pieces, SliderAndDropdownPiecesWork) {
    Node& slider = CreateFromTemplate("Pieces/slider", &canvas);
    // A mask around a dropdown must not cut off its open list.
    Node& window = Make<Mask>("window", &canvas, {600, 100}, {0, 400});
    Node& choice = CreateFromTemplate("Pieces/dropdown", &window);
    app.AdvanceFrame();
    Finger finger;
    auto& value = *slider.Get<Slider>();
    finger.Press(Finger::GetCenter(*slider.Find("Handles/Handle")));
    finger.MoveBy({165, 0});
    finger.Release();
    EXPECT_NEAR(value.Value(), 0.75, 0.001);
    EXPECT_NEAR(RectTransform::Of(slider.Find("Track/Fill"))->Width(), 528, 1);

    auto& dropdown = *choice.Get<Dropdown>();
    dropdown.SetOptions({"A", "B", "C"});
    std::vector<int32_t> chosen;
    const auto heard =
        dropdown.ValueChanged.Subscribe([&](int32_t value) { chosen.push_back(value); });
    // Choosing the current option again is reported, too.
    for (const char* const option : {"0", "2"}) {
        finger.Tap(choice);
        ASSERT_TRUE(dropdown.IsOpen());
        app.AdvanceFrame();
        finger.Tap("Canvas/window/dropdown/Blocker/List/" + std::string(option));
    }
    EXPECT_EQ(chosen, (std::vector<int32_t>{0, 2}));
    EXPECT_EQ(choice.Find("Caption")->Get<Text>()->GetText(), "C");
    finger.Tap(choice);
    finger.Tap({5, 5});
    EXPECT_FALSE(dropdown.IsOpen());
}

}  // namespace
}  // namespace ruvo
