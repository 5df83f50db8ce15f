#include <set>

#include "app/waiting/Components.h"
#include "host/device/Input.h"
#include "host/objects/ComponentRegistry.h"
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
    void CheckParts(const std::filesystem::path& rootFolder);
};

void Pieces::CheckParts(const std::filesystem::path& rootFolder) {
    int checkedCount = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(rootFolder)) {
        std::filesystem::path path = entry.path().lexically_relative(rootFolder);
        const std::set<std::string> excludedNames = {
            "Motions", "Clips", "Creatures", "Stages", "Fonts.json", "Words.json", "Pieces"};
        if (path.extension() != ".json" || excludedNames.contains(*path.begin())) continue;
#ifndef RUVO_DEVELOPER
        if (path.parent_path().filename() == "Developer") continue;
#endif
        const Node& node = CreateFromTemplate(path.replace_extension().string(), &canvas);
        for (const Component* component : node.GetAllInChildren<Component>()) {
            for (const PartBase* part : component->Parts()) {
                EXPECT_EQ(part->ValidationError(), "") << path;
                ++checkedCount;
            }
        }
    }
    EXPECT_GT(checkedCount, 20);
}

TEST_F(Pieces, PopupClassesMatchTheirTemplates) {
    int checkedCount = 0;
    for (const auto& [name, entry] : Service<ComponentRegistry>().Entries()) {
        if (entry.templateName.empty()) continue;
        const HUD* const popup =
            GetAssetsUtils::GetAsset<HUD>("Prefab/HUD/" + std::string(entry.templateName));
        EXPECT_TRUE(popup && &popup->Component::Type() == entry.type) << name;
        ++checkedCount;
    }
    EXPECT_GT(checkedCount, 1);
}

TEST_F(Pieces, EveryTemplateHasItsRequiredParts) {
    SignIn();
    CheckParts("assets/builtin");
    // The game's own templates must not need these components.
    RegisterWaitingComponents();
    CheckParts("assets/waiting");
}

TEST_F(Pieces, TextShrinksBeforeWordsBreak) {
    Node& node = CreateFromTemplate("Pieces/button", &canvas);
    auto& label = *node.Find("Text")->Get<Text>();
    label.GetRectTransform().SetSize({70, 80});
    label.SetText("Asleep");
    EXPECT_EQ(label.Layout().lines.size(), 1u);
}

TEST_F(Pieces, FocusMovesToTheTappedField) {
    Node& firstField = CreateFromTemplate("Pieces/field", &canvas);
    Node& second = CreateFromTemplate("Pieces/field", &canvas);
    RectTransform::Of(&second)->SetAnchoredPosition({0, 200});
    for (const Node* node : {&firstField, &second, &firstField}) {
        Finger().Tap(*node);
        app.AdvanceFrame();
        EXPECT_TRUE(node->Get<InputField>()->IsFocused() && Service<Input>().IsTextInputActive());
    }
    firstField.Destroy();
    app.RunFor(0.1);
    EXPECT_FALSE(Service<Input>().IsTextInputActive());
}

TEST_F(Pieces, SliderAndDropdownPiecesWork) {
    Node& slider = CreateFromTemplate("Pieces/slider", &canvas);
    // A mask around a dropdown must not cut off its open list.
    Node& window = MakeNode<Mask>("window", &canvas, {600, 100}, {0, 400});
    Node& dropdownNode = CreateFromTemplate("Pieces/dropdown", &window);
    app.AdvanceFrame();
    Finger finger;
    auto& value = *slider.Get<Slider>();
    finger.Press(Finger::GetCenter(*slider.Find("Handles/Handle")));
    finger.MoveBy({165, 0});
    finger.Release();
    EXPECT_NEAR(value.Value(), 0.75, 0.001);
    EXPECT_NEAR(RectTransform::Of(slider.Find("Track/Fill"))->Width(), 528, 1);

    auto& dropdown = *dropdownNode.Get<Dropdown>();
    dropdown.SetOptions({"A", "B", "C"});
    std::vector<int32_t> selectedOptions;
    const auto subscription =
        dropdown.ValueChanged.Subscribe([&](int32_t value) { selectedOptions.push_back(value); });
    // Choosing the current option again is reported, too.
    for (const char* const option : {"0", "2"}) {
        finger.Tap(dropdownNode);
        ASSERT_TRUE(dropdown.IsOpen());
        app.AdvanceFrame();
        finger.Tap("Canvas/window/dropdown/Blocker/List/" + std::string(option));
    }
    EXPECT_EQ(selectedOptions, (std::vector<int32_t>{0, 2}));
    EXPECT_EQ(dropdownNode.Find("Caption")->Get<Text>()->GetText(), "C");
    finger.Tap(dropdownNode);
    finger.Tap({5, 5});
    EXPECT_FALSE(dropdown.IsOpen());
}

}  // namespace
}  // namespace ruvo
