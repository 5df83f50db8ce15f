#include <gmock/gmock.h>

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
    /// Returns the names of the templates in a folder that can be shown on their own.
    static std::vector<std::string> ListTemplates(const std::filesystem::path& rootFolder) {
        const std::set<std::string> excludedNames = {
            "Motions", "Clips", "Creatures", "Stages", "Fonts.json", "Words.json", "Pieces"};
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(rootFolder)) {
            std::filesystem::path path = entry.path().lexically_relative(rootFolder);
            if (path.extension() != ".json" || excludedNames.contains(*path.begin())) continue;
#ifndef RUVO_DEVELOPER
            if (path.parent_path().filename() == "Developer") continue;
#endif
            names.push_back(path.replace_extension().string());
        }
        return names;
    }
    void CheckParts(const std::filesystem::path& rootFolder) {
        int checkedCount = 0;
        for (const std::string& name : ListTemplates(rootFolder)) {
            const Node& node = CreateFromTemplate(name, &canvas);
            for (const Component* component : node.GetAllInChildren<Component>()) {
                for (const PartBase* part : component->Parts()) {
                    EXPECT_EQ(part->ValidationError(), "") << name;
                    ++checkedCount;
                }
            }
        }
        EXPECT_GT(checkedCount, 20) << "in " << rootFolder;
    }
};

TEST_F(Pieces, PopupClassesMatchTheirTemplates) {
    int checkedCount = 0;
    for (const auto& [name, entry] : Service<ComponentRegistry>().Entries()) {
        if (entry.templateName.empty()) continue;
        const HUD* const popup =
            GetAssetsUtils::GetAsset<HUD>("Prefab/HUD/" + std::string(entry.templateName));
        ASSERT_NE(popup, nullptr) << name;
        EXPECT_EQ(&popup->Component::Type(), entry.type) << name;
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
    EXPECT_EQ(label.Layout().lines.size(), 1u) << "the word is broken";
}

TEST_F(Pieces, OnScreenKeyboardIsOpenWhileFieldHasFocus) {
    Node& firstField = CreateFromTemplate("Pieces/field", &canvas);
    Node& secondField = CreateFromTemplate("Pieces/field", &canvas);
    RectTransform::Of(&secondField)->SetAnchoredPosition({0, 200});
    for (const Node* field : {&firstField, &secondField, &firstField}) {
        Finger().Tap(*field);
        app.AdvanceFrame();
        EXPECT_TRUE(field->Get<InputField>()->IsFocused());
        EXPECT_TRUE(Service<Input>().IsTextInputActive());
    }

    // The focus doesn't return to the other field.
    firstField.Destroy();
    app.RunFor(0.1);
    EXPECT_FALSE(Service<Input>().IsTextInputActive());
}

TEST_F(Pieces, SliderFollowsItsHandle) {
    const Node& node = CreateFromTemplate("Pieces/slider", &canvas);
    const auto& slider = *node.Get<Slider>();
    app.AdvanceFrame();
    constexpr float sliderWidth = 704;
    constexpr float handleRange = sliderWidth - 2 * 22;
    Finger finger;
    finger.Press(Finger::GetCenter(*node.Find("Handles/Handle")));
    finger.MoveBy({handleRange / 4, 0});
    finger.Release();
    EXPECT_NEAR(slider.Value(), 0.75, 0.001) << "the handle started in the middle";
    EXPECT_NEAR(RectTransform::Of(node.Find("Track/Fill"))->Width(), 0.75 * sliderWidth, 1);
}

/// A fixture with a dropdown that has the options A, B and C.
struct Dropdowns : Pieces {
    Dropdowns() {
        app.AdvanceFrame();
        dropdown.SetOptions({"A", "B", "C"});
    }
    void OpenList() {
        finger.Tap(node);
        ASSERT_TRUE(dropdown.IsOpen());
        app.AdvanceFrame();
    }
    void Choose(int option) {
        OpenList();
        finger.Tap("Canvas/window/dropdown/Blocker/List/" + std::to_string(option));
    }

    /// The mask must not cut off the open list.
    Node& window = MakeNode<Mask>("window", &canvas, {600, 100}, {0, 400});
    const Node& node = CreateFromTemplate("Pieces/dropdown", &window);
    Dropdown& dropdown = *node.Get<Dropdown>();
    Finger finger;
};

TEST_F(Dropdowns, ReportEveryChoice) {
    std::vector<int32_t> choices;
    const auto subscription =
        dropdown.ValueChanged.Subscribe([&](int32_t option) { choices.push_back(option); });
    // The first option is already selected.
    Choose(0);
    Choose(2);
    EXPECT_THAT(choices, testing::ElementsAre(0, 2));
    EXPECT_EQ(node.Find("Caption")->Get<Text>()->GetText(), "C");
}

TEST_F(Dropdowns, TapBesideListClosesIt) {
    OpenList();
    finger.Tap({5, 5});
    EXPECT_FALSE(dropdown.IsOpen());
}

}  // namespace
}  // namespace ruvo
