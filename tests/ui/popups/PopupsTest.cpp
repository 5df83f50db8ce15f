#include "base/Log.h"
#include "core/SceneShortCut.h"
#include "host/device/Screen.h"
#include "host/ui/Canvases.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/InputHUD.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {
namespace {

using HUDType = HUD::HUDType;

struct Popups : Game {
    HUD& CreatePopup(HUDType type = HUDType::kConfirm, const Dictionary& data = {}) {
        return *HUDController::createHUD("Title", "Text", type, data);
    }
    static bool IsVisible(const host::Ref<HUD>& hud) {
        return hud && hud->GetNode().IsActiveInHierarchy();
    }
    static int GetSortingOrder(const HUD& hud) {
        return hud.GetNode().Get<host::Canvas>()->SortingOrder();
    }
    /// Returns the visible popups, from bottom to top.
    static std::vector<HUD*> GetVisiblePopups() {
        return Service<host::Scenes>().FindComponents<HUD>();
    }
    static host::Node& FindNode(const HUD& hud, std::string_view path) {
        return *hud.GetNode().Find(path);
    }

    HUDController& popups = HUDController::Instance();
};

TEST_F(Popups, QueuedPopupsOpenInReverseOrder) {
    const host::Ref<HUD> openPopup = &CreatePopup().push(true);
    const host::Ref<HUD> a = &CreatePopup().push(false), b = &CreatePopup().push(false),
                         c = &CreatePopup().push(false);
    EXPECT_EQ(GetSortingOrder(*openPopup), 11);
    EXPECT_EQ(GetSortingOrder(*c), 14);
    EXPECT_EQ(GetVisiblePopups(), std::vector<HUD*>{openPopup.Get()});
    // Simulates a double tap.
    openPopup->Dismiss();
    openPopup->Dismiss();
    EXPECT_TRUE(IsVisible(c) && !IsVisible(b));
    b->Dismiss();
    c->Dismiss();
    EXPECT_TRUE(IsVisible(a));
    a->Dismiss();
    app.AdvanceFrame();
    EXPECT_FALSE(popups.AnyAlert());
    EXPECT_TRUE(!a && !b && !c && !openPopup);
}

TEST_F(Popups, ReshownPopupsComeToTheFront) {
    HUD &firstPopup = CreatePopup().push(true), &second = CreatePopup().push(true);
    firstPopup.push(true);
    EXPECT_GT(GetSortingOrder(firstPopup), GetSortingOrder(second));
    firstPopup.Dismiss();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), &second);
    popups.DismissHUD<CommonHUD>();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), nullptr);
}

TEST_F(Popups, CloseBeforeReportingPressedButton) {
    HUD& hud = CreatePopup(HUDType::kTrueFalseClose,
                           {{CommonHUD::kYesText, "Level up"}, {CommonHUD::kNoText, "Later"}});
    EXPECT_TRUE(popups.AnyAlert());
    std::vector<int> pressedButtons;
    const auto subscription =
        hud.push(true).OnAlertButtonDidClickEvent.Subscribe([&](const HUD& sender, int32_t button) {
            EXPECT_FALSE(sender.GetNode().IsActive());
            pressedButtons.push_back(button);
        });
    EXPECT_EQ(FindNode(hud, "Bg/Buttons/BtnYes").Get<UIButton>()->getText(), "Level up");
    EXPECT_FALSE(FindNode(hud, "Bg/Buttons/BtnConfirm").IsActive());
    app.RunFor(0.4);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    EXPECT_EQ(pressedButtons, std::vector<int>{HUD::kBtnFalse});
}

TEST_F(Popups, CannotBeReopenedByTheirOwnButton) {
    HUD& hud = CreatePopup().push(true);
    const host::Ref<HUD> next = &CreatePopup().push(false);
    const auto subscription =
        hud.OnAlertButtonDidClickEvent.Subscribe([](HUD& sender, int32_t) { sender.push(true); });
    app.RunFor(0.4);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.AdvanceFrame();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), next.Get());
    EXPECT_TRUE(IsVisible(next));
}

TEST_F(Popups, IgnoreAccidentalTaps) {
    CreatePopup().push(true);
    const host::Ref<HUD> next = &CreatePopup().push(false);
    app.RunFor(0.4);
    const Vector2 buttonPosition = host::Finger::GetCenter("TroviHUD/Bg/Buttons/BtnConfirm");
    const auto tapAfter = [&](double pause) {
        app.RunFor(pause);
        host::Finger().TapImmediately(buttonPosition);
    };
    tapAfter(0);
    tapAfter(0.3);
    EXPECT_TRUE(IsVisible(next));
    HUDController::createLoadingHUD();
    tapAfter(0.1);
    HUDController::DismissLoadingHUD();
    tapAfter(0.1);
    EXPECT_FALSE(IsVisible(next)) << "the loading popup doesn't count for the double-click delay";
}

TEST_F(Popups, GrowWithTheirTextUntilItScrolls) {
    const HUD& hud = CreatePopup();
    const auto height = [&](std::string_view path) {
        return host::RectTransform::Of(&FindNode(hud, path))->Height();
    };
    const float panel = height("Bg");
    EXPECT_EQ(height("Bg/ContentContainer"), 88);
    const auto& singleLineText =
        *FindNode(hud, "Bg/ContentContainer/Container/Text").Get<host::Text>();
    EXPECT_NEAR(
        ScreenBounds(singleLineText.GetRectTransform(), GlyphBounds(singleLineText)).Center().y,
        ScreenBounds(FindNode(hud, "Bg/ContentContainer")).Center().y, 4)
        << "a single line is centred";
    std::string text;
    for (int i = 0; i < 60; ++i) text += "A long story. ";
    const_cast<HUD&>(hud).setContent("", text);
    app.AdvanceFrame();
    EXPECT_EQ(height("Bg/ContentContainer"), 288.5f);
    EXPECT_EQ(height("Bg"), panel + 200.5f);
    EXPECT_GT(height("Bg/ContentContainer/Container"), 300);
}

TEST_F(Popups, OnlyOneLoadingPopupExists) {
    HUDController::DismissLoadingHUD();
    const host::Ref<HUD> loading = HUDController::createLoadingHUD();
    EXPECT_EQ(HUDController::createLoadingHUD(), loading.Get());
    EXPECT_TRUE(IsVisible(loading));
    const host::Ref<HUD> queuedPopup = &CreatePopup().push(false);
    HUDController::DismissLoadingHUD();
    EXPECT_TRUE(IsVisible(queuedPopup));
    // If the loading popup was destroyed with its scene, a new one is created.
    const auto destroyedPopup = host::Ref<HUD>(HUDController::createLoadingHUD());
    destroyedPopup->GetNode().DestroyImmediate();
    EXPECT_TRUE(IsVisible(HUDController::createLoadingHUD()));
}

TEST_F(Popups, LoadingPopupAppearsOnlyAfterDelay) {
    const HUD& loadingPopup = *HUDController::createLoadingHUD();
    const auto& group = *loadingPopup.GetNode().Get<host::CanvasGroup>();
    for (int frame = 0; frame < 14; ++frame) {
        app.AdvanceFrame();
        ASSERT_EQ(group.Alpha(), 0);
        const auto* const topGraphic =
            Service<host::Canvases>().HitTest(Service<host::Screen>().Size() / 2.0f);
        ASSERT_TRUE(topGraphic && topGraphic->GetNode().IsInSubtreeOf(loadingPopup.GetNode()))
            << "the popup blocks all touches";
    }
    app.RunFor(0.2);
    EXPECT_EQ(group.Alpha(), 1);
}

TEST_F(Popups, ScreenStaysDimmedUntilResponseArrives) {
    HUD& confirmation = *HUDController::createHUD("", "", HUD::HUDType::kTrueFalse);
    confirmation.push(true);
    app.RunFor(1);
    const auto subscription = confirmation.OnAlertButtonDidClickEvent.Subscribe(
        [](HUD&, int32_t) { HUDController::createLoadingHUD(); });
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    const HUD& loadingPopup = *HUDController::createLoadingHUD();
    EXPECT_EQ(loadingPopup.GetNode().Get<host::CanvasGroup>()->Alpha(), 1);
    EXPECT_EQ(FindNode(loadingPopup, "Egg").Get<host::CanvasGroup>()->Alpha(), 0);
}

TEST_F(Popups, LoadingPopupIsAlwaysAnimated) {
    const host::Node& egg = FindNode(*HUDController::createLoadingHUD(), "Egg");
    for (int second = 0; second < 5; ++second) {
        float left = 0, right = 0;
        for (int frame = 0; frame < 60; ++frame) {
            app.AdvanceFrame();
            const float angle = std::remainder(egg.transform.EulerAngles().z, 360.0f);
            left = std::max(left, angle), right = std::min(right, angle);
        }
        EXPECT_TRUE(left > 5 && right < -5) << "in second " << second;
    }
}

TEST_F(Popups, AreDestroyedWithTheirScene) {
    Service<host::Scenes>().Register("Next", [](host::Scene&) {});
    const int nodes = CountNodes();
    CreatePopup().push(true);
    CreatePopup().push(true);
    CreatePopup().push(false);
    HUDController::createLoadingHUD();
    Service<host::Scenes>().Load("Next");
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_FALSE(popups.AnyAlert());
    EXPECT_EQ(popups.findHUD<CommonHUD>(), nullptr);
    EXPECT_EQ(popups.popHUD(), nullptr);
    EXPECT_LT(CountNodes(), nodes);
    const Log::Capture log;
    EXPECT_EQ(HUDController::createHUD("", "", "NoHUD", HUDType::kCustom), nullptr);
    EXPECT_EQ(log.Entries().size(), 1u);
}

TEST_F(Popups, InputPopupRequiresBothTexts) {
    auto& hud = *OpenPopup<InputHUD>();
    std::vector<std::string> enteredTexts;
    const auto subscription = hud.OnInputChangeDelegate.Subscribe(
        [&](const HUD&, const auto& values) { enteredTexts.assign(values.begin(), values.end()); });
    const auto enterText = [&](const char* field, const char* text) {
        FindNode(hud, "Bg/Content").Find(field)->Get<host::InputField>()->SetText(text);
    };
    app.RunFor(0.4);
    enterText("txtPlayerUUID/InputField", "4T9K2M");
    enterText("txtPlayerName/InputField", " ");
    host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(enteredTexts.empty());
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr);
    popups.DismissHUD<CommonHUD>();
    enterText("txtPlayerName/InputField", "1234");
    host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
    EXPECT_EQ(enteredTexts, (std::vector<std::string>{"4T9K2M", "1234"}));
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(Popups, InputPopupWorksWithKeyboardOnly) {
    auto& hud = *OpenPopup<InputHUD>();
    std::vector<std::string> enteredTexts;
    const auto subscription = hud.OnInputChangeDelegate.Subscribe(
        [&](const HUD&, const auto& values) { enteredTexts.assign(values.begin(), values.end()); });
    auto& input = Service<host::Input>();
    app.RunFor(0.4);
    input.Type("4T9K2M");
    input.Type(host::Key::Enter);
    input.Type(host::Key::Enter);
    app.RunFor(1);
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr) << "the password is still missing";
    input.Type("lost");
    input.Type(host::Key::Enter);
    app.RunFor(0.6);
    EXPECT_NE(popups.findHUD<CommonHUD>(), nullptr) << "the first Enter key ends the typed word";
    input.Type(host::Key::Enter);
    // These keys arrive in the same frame as the one that closes the message.
    input.Type("1234");
    input.Type(host::Key::Enter);
    app.AdvanceFrame();
    EXPECT_EQ(enteredTexts, (std::vector<std::string>{"4T9K2M", "1234"}));
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(Popups, EnterKeyClosesMessagesOnlyAfterDelay) {
    const host::Ref<HUD> confirmation = &CreatePopup(HUDType::kTrueFalse).push(true);
    const host::Ref<HUD> first = &CreatePopup().push(true), second = &CreatePopup().push(true);
    const auto pressEnter = [&](double pause, bool isHeld = false) {
        app.RunFor(pause);
        Service<host::Input>().Type({.text = {}, .key = host::Key::Enter, .isRepeat = isHeld});
        app.AdvanceFrame();
    };
    pressEnter(0.3);
    EXPECT_TRUE(IsVisible(second)) << "the popup has only just appeared";
    pressEnter(1, true);
    EXPECT_TRUE(IsVisible(second)) << "the key is held from an earlier press";
    pressEnter(0);
    EXPECT_FALSE(IsVisible(second));
    pressEnter(0.3);
    EXPECT_TRUE(IsVisible(first)) << "the popup was hidden behind the other one until now";
    HUDController::createLoadingHUD();
    pressEnter(0.3);
    EXPECT_TRUE(IsVisible(first));
    HUDController::DismissLoadingHUD();
    pressEnter(0);
    EXPECT_FALSE(IsVisible(first));
    pressEnter(1);
    EXPECT_TRUE(IsVisible(confirmation)) << "the Enter key doesn't answer questions";
}

TEST_F(Popups, ExplainWhyInputIsInvalid) {
    using enum RequirmentCheckerSetting;
    using RequirmentChecker::Check;
    const int32_t selection[] = {1, 2}, other[] = {1, 3};
    const struct {
        bool isInvalid, expected;
    } cases[] = {
        {Check("", REQ_EMPTY), false},
        {Check("   ", REQ_EMPTY), true},
        {Check(" a ", REQ_BOUNDSIZE, 2, 10), false},
        {Check("ab", REQ_BOUNDSIZE, 2, 10), true},
        {Check("名字", REQ_BOUNDSIZE, 2, 2), true},
        {Check("\u3000a", REQ_BOUNDSIZE, 2, 9), false},
        {Check("", REQ_LENGTH, 2, 10), true},
        {Check(5, REQ_VALUE, 10, 1), true},
        {Check(11, REQ_VALUE, 10, 1), false},
        {Check(11, REQ_LENGTH, 10, 1), true},
        {Check(selection, REQ_VALUE, selection, "Choose"), false},
        {Check(selection, REQ_VALUE, other, "Choose"), true},
    };
    std::size_t errorCount = 0;
    for (const auto& [isInvalid, expected] : cases) {
        EXPECT_EQ(isInvalid, expected) << &isInvalid - &cases[0].isInvalid;
        errorCount += expected ? 0 : 1;
    }
    EXPECT_EQ(GetVisiblePopups().size(), errorCount);
    EXPECT_EQ(FindNode(*GetVisiblePopups().back(), "Bg/ContentContainer/Container/Text")
                  .Get<UIText>()
                  ->GetText(),
              "Choose");
}

}  // namespace
}  // namespace ruvo
