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
    /// Returns the class of the popup in a template, or null if the template is missing.
    static const ComponentType* FindPopupClass(std::string_view templateName) {
        const Component* const popup =
            GetAssetsUtils::GetAsset<HUD>("Prefab/HUD/" + std::string(templateName));
        return popup ? &popup->Type() : nullptr;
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
        EXPECT_EQ(FindPopupClass(entry.templateName), entry.type) << "for " << name;
        ++checkedCount;
    }
    EXPECT_GT(checkedCount, 0) << "the registry must contain popups";
}

TEST_F(Pieces, EveryTemplateHasItsRequiredParts) {
    SignIn();
    CheckParts("assets/builtin");
    // The game's own templates must not need these components.
    RegisterWaitingComponents();
    CheckParts("assets/waiting");
}

/// A fixture for controls that don't need the game's data.
struct ControlPieces : UiTest {
    ControlPieces() { RegisterComponents(); }
};

TEST_F(ControlPieces, TextShrinksBeforeWordsBreak) {
    Node& node = CreateFromTemplate("Pieces/button", &canvas);
    auto& label = *node.Find("Text")->Get<Text>();
    constexpr float width = 70;
    label.GetRectTransform().SetSize({width, 80});
    label.SetText("Asleep");
    EXPECT_GT(label.PreferredWidth(), width);
    ASSERT_EQ(label.Layout().lines.size(), 1u) << "the word must not break";
    EXPECT_LE(label.Layout().lines[0].width, width);
}

/// A fixture with two input fields.
struct TextFields : ControlPieces {
    TextFields() { RectTransform::Of(&secondField)->SetAnchoredPosition({0, 200}); }
    void Tap(const Node& field) {
        Finger().Tap(field);
        app.AdvanceFrame();
    }
    Node& firstField = CreateFromTemplate("Pieces/field", &canvas);
    Node& secondField = CreateFromTemplate("Pieces/field", &canvas);
};

TEST_F(TextFields, KeepOnScreenKeyboardOpenWhenFocusMoves) {
    // In both directions, since the fields are updated in a fixed order.
    for (const Node* const field : {&firstField, &secondField, &firstField}) {
        Tap(*field);
        EXPECT_TRUE(field->Get<InputField>()->IsFocused());
        EXPECT_TRUE(Service<Input>().IsTextInputActive());
    }
}

TEST_F(TextFields, CloseOnScreenKeyboardWhenDestroyed) {
    Tap(secondField);
    Tap(firstField);
    EXPECT_TRUE(Service<Input>().IsTextInputActive());
    firstField.Destroy();
    app.RunFor(0.1);
    EXPECT_FALSE(Service<Input>().IsTextInputActive())
        << "the focus must not return to the other field";
}

/// A fixture with a slider whose handle is in the middle.
struct Sliders : ControlPieces {
    Sliders() {
        RectTransform::Of(&node)->SetSize({width, 52});
        app.AdvanceFrame();
    }
    void DragHandle(float distance) {
        Finger finger;
        finger.Press(Finger::GetCenter(*node.Find("Handles/Handle")));
        finger.MoveBy({distance, 0});
        finger.Release();
    }

    static constexpr float handleWidth = 44, handleRange = 400, width = handleRange + handleWidth;
    const Node& node = CreateFromTemplate("Pieces/slider", &canvas);
    const Slider& slider = *node.Get<Slider>();
};

TEST_F(Sliders, FollowTheirHandle) {
    EXPECT_EQ(slider.Value(), 0.5f);
    DragHandle(0.25f * handleRange);
    EXPECT_NEAR(slider.Value(), 0.5 + 0.25, 0.001);
}

TEST_F(Sliders, AreFilledUpToTheirValue) {
    DragHandle(0.25f * handleRange);
    EXPECT_NEAR(RectTransform::Of(node.Find("Track/Fill"))->Width(), (0.5 + 0.25) * width, 1);
}

/// A fixture with a dropdown that has the options A, B and C.
struct Dropdowns : ControlPieces {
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
    constexpr int32_t initialOption = 0;
    Choose(initialOption);
    Choose(2);
    EXPECT_THAT(choices, testing::ElementsAre(initialOption, 2));
}

TEST_F(Dropdowns, ShowTheirChoice) {
    EXPECT_EQ(node.Find("Caption")->Get<Text>()->GetText(), "A");
    Choose(2);
    EXPECT_EQ(node.Find("Caption")->Get<Text>()->GetText(), "C");
}

TEST_F(Dropdowns, TapBesideListClosesIt) {
    OpenList();
    finger.Tap({5, 5});
    EXPECT_FALSE(dropdown.IsOpen());
}

}  // namespace
}  // namespace ruvo
