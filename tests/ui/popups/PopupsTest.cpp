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
    HUD& Make(HUDType type = HUDType::kConfirm, const Dictionary& data = {}) {
        return *HUDController::createHUD("Title", "Text", type, data);
    }
    static bool IsSeen(const host::Ref<HUD>& hud) {
        return hud && hud->GetNode().IsActiveInHierarchy();
    }
    static int Order(const HUD& hud) { return hud.GetNode().Get<host::Canvas>()->SortingOrder(); }
    /// Returns the visible popups, from bottom to top.
    static std::vector<HUD*> Shown() { return Service<host::Scenes>().FindComponents<HUD>(); }
    static host::Node& At(const HUD& hud, std::string_view path) {
        return *hud.GetNode().Find(path);
    }

    HUDController& popups = HUDController::Instance();
};

TEST_F(Popups, QueuedPopupsOpenInReverseOrder) {
    const host::Ref<HUD> shown = &Make().push(true);
    const host::Ref<HUD> a = &Make().push(false), b = &Make().push(false), c = &Make().push(false);
    EXPECT_EQ(Order(*shown), 11);
    EXPECT_EQ(Order(*c), 14);
    EXPECT_EQ(Shown(), std::vector<HUD*>{shown.Get()});
    // Simulates a double tap.
    shown->Dismiss();
    shown->Dismiss();
    EXPECT_TRUE(IsSeen(c) && !IsSeen(b));
    b->Dismiss();
    c->Dismiss();
    EXPECT_TRUE(IsSeen(a));
    a->Dismiss();
    app.AdvanceFrame();
    EXPECT_FALSE(popups.AnyAlert());
    EXPECT_TRUE(!a && !b && !c && !shown);
}

TEST_F(Popups, ReshownPopupsComeToTheFront) {
    HUD &first = Make().push(true), &second = Make().push(true);
    first.push(true);
    EXPECT_GT(Order(first), Order(second));
    first.Dismiss();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), &second);
    popups.DismissHUD<CommonHUD>();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), nullptr);
}

TEST_F(Popups, CloseBeforeReportingTheAnswer) {
    HUD& hud = Make(HUDType::kTrueFalseClose,
                    {{CommonHUD::kYesText, "Level up"}, {CommonHUD::kNoText, "Later"}});
    EXPECT_TRUE(popups.AnyAlert());
    std::vector<int> answers;
    const auto heard =
        hud.push(true).OnAlertButtonDidClickEvent.Subscribe([&](const HUD& sender, int32_t button) {
            EXPECT_FALSE(sender.GetNode().IsActive());
            answers.push_back(button);
        });
    EXPECT_EQ(At(hud, "Bg/Buttons/BtnYes").Get<UIButton>()->getText(), "Level up");
    EXPECT_FALSE(At(hud, "Bg/Buttons/BtnConfirm").IsActive());
    app.RunFor(0.4);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnNo");
    EXPECT_EQ(answers, std::vector<int>{HUD::kBtnFalse});
}

TEST_F(Popups, CannotBeReopenedByTheirOwnButton) {
    HUD& hud = Make().push(true);
    const host::Ref<HUD> next = &Make().push(false);
    const auto heard =
        hud.OnAlertButtonDidClickEvent.Subscribe([](HUD& sender, int32_t) { sender.push(true); });
    app.RunFor(0.4);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.AdvanceFrame();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), next.Get());
    EXPECT_TRUE(IsSeen(next));
}

TEST_F(Popups, IgnoreTapsUntilSeen) {
    Make().push(true);
    const host::Ref<HUD> next = &Make().push(false);
    app.RunFor(0.4);
    const Vector2 place = host::Finger::GetCenter("TroviHUD/Bg/Buttons/BtnConfirm");
    const auto tap = [&](double pause) {
        app.RunFor(pause);
        host::Finger().TapImmediately(place);
    };
    tap(0);
    tap(0.3);
    EXPECT_TRUE(IsSeen(next));
    HUDController::createLoadingHUD();
    tap(0.1);
    HUDController::DismissLoadingHUD();
    tap(0.1);
    EXPECT_FALSE(IsSeen(next)) << "the loading popup doesn't count for the double-click delay";
}

TEST_F(Popups, GrowWithTheirTextUntilItScrolls) {
    const HUD& hud = Make();
    const auto height = [&](std::string_view path) {
        return host::RectTransform::Of(&At(hud, path))->Height();
    };
    const float panel = height("Bg");
    EXPECT_EQ(height("Bg/ContentContainer"), 88);
    const auto& line = *At(hud, "Bg/ContentContainer/Container/Text").Get<host::Text>();
    EXPECT_NEAR(ScreenBounds(line.GetRectTransform(), GlyphBounds(line)).Center().y,
                ScreenBounds(At(hud, "Bg/ContentContainer")).Center().y, 4)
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
    EXPECT_TRUE(IsSeen(loading));
    const host::Ref<HUD> waiting = &Make().push(false);
    HUDController::DismissLoadingHUD();
    EXPECT_TRUE(IsSeen(waiting));
    // If the loading popup was destroyed with its scene, a new one is created.
    const auto lost = host::Ref<HUD>(HUDController::createLoadingHUD());
    lost->GetNode().DestroyImmediate();
    EXPECT_TRUE(IsSeen(HUDController::createLoadingHUD()));
}

TEST_F(Popups, LoadingPopupAppearsOnlyAfterDelay) {
    const HUD& sign = *HUDController::createLoadingHUD();
    const auto& group = *sign.GetNode().Get<host::CanvasGroup>();
    for (int frame = 0; frame < 14; ++frame) {
        app.AdvanceFrame();
        ASSERT_EQ(group.Alpha(), 0);
        const auto* const front =
            Service<host::Canvases>().FindAt(Service<host::Screen>().Size() / 2.0f);
        ASSERT_TRUE(front && front->GetNode().IsInside(sign.GetNode()))
            << "the popup blocks all touches";
    }
    app.RunFor(0.2);
    EXPECT_EQ(group.Alpha(), 1);
}

TEST_F(Popups, ScreenStaysDimmedUntilTheResponse) {
    HUD& question = *HUDController::createHUD("", "", HUD::HUDType::kTrueFalse);
    question.push(true);
    app.RunFor(1);
    const auto asking = question.OnAlertButtonDidClickEvent.Subscribe(
        [](HUD&, int32_t) { HUDController::createLoadingHUD(); });
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnYes");
    const HUD& sign = *HUDController::createLoadingHUD();
    EXPECT_EQ(sign.GetNode().Get<host::CanvasGroup>()->Alpha(), 1);
    EXPECT_EQ(At(sign, "Egg").Get<host::CanvasGroup>()->Alpha(), 0);
}

TEST_F(Popups, LoadingPopupIsAlwaysAnimated) {
    const host::Node& egg = At(*HUDController::createLoadingHUD(), "Egg");
    for (int second = 0; second < 5; ++second) {
        float left = 0, right = 0;
        for (int frame = 0; frame < 60; ++frame) {
            app.AdvanceFrame();
            const float lean = std::remainder(egg.transform.EulerAngles().z, 360.0f);
            left = std::max(left, lean), right = std::min(right, lean);
        }
        EXPECT_TRUE(left > 5 && right < -5) << "in second " << second;
    }
}

TEST_F(Popups, AreDestroyedWithTheirScene) {
    Service<host::Scenes>().Register("Next", [](host::Scene&) {});
    const int nodes = LiveNodes();
    Make().push(true);
    Make().push(true);
    Make().push(false);
    HUDController::createLoadingHUD();
    Service<host::Scenes>().Load("Next");
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_FALSE(popups.AnyAlert());
    EXPECT_EQ(popups.findHUD<CommonHUD>(), nullptr);
    EXPECT_EQ(popups.popHUD(), nullptr);
    EXPECT_LT(LiveNodes(), nodes);
    const Log::Capture log;
    EXPECT_EQ(HUDController::createHUD("", "", "NoHUD", HUDType::kCustom), nullptr);
    EXPECT_EQ(log.Entries().size(), 1u);
}

TEST_F(Popups, InputPopupRequiresBothTexts) {
    auto& hud = *OpenPopup<InputHUD>();
    std::vector<std::string> answer;
    const auto heard = hud.OnInputChangeDelegate.Subscribe(
        [&](const HUD&, const auto& values) { answer.assign(values.begin(), values.end()); });
    const auto write = [&](const char* field, const char* text) {
        At(hud, "Bg/Content").Find(field)->Get<host::InputField>()->SetText(text);
    };
    app.RunFor(0.4);
    write("txtPlayerUUID/InputField", "4T9K2M");
    write("txtPlayerName/InputField", " ");
    host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
    EXPECT_TRUE(answer.empty());
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr);
    popups.DismissHUD<CommonHUD>();
    write("txtPlayerName/InputField", "1234");
    host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
    EXPECT_EQ(answer, (std::vector<std::string>{"4T9K2M", "1234"}));
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(Popups, InputPopupWorksWithKeyboardOnly) {
    auto& hud = *OpenPopup<InputHUD>();
    std::vector<std::string> answer;
    const auto heard = hud.OnInputChangeDelegate.Subscribe(
        [&](const HUD&, const auto& values) { answer.assign(values.begin(), values.end()); });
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
    EXPECT_EQ(answer, (std::vector<std::string>{"4T9K2M", "1234"}));
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(Popups, EnterKeyClosesMessagesOnlyAfterDelay) {
    const host::Ref<HUD> question = &Make(HUDType::kTrueFalse).push(true);
    const host::Ref<HUD> first = &Make().push(true), second = &Make().push(true);
    const auto press = [&](double pause, bool isHeld = false) {
        app.RunFor(pause);
        Service<host::Input>().Type({.text = {}, .key = host::Key::Enter, .isRepeat = isHeld});
        app.AdvanceFrame();
    };
    press(0.3);
    EXPECT_TRUE(IsSeen(second)) << "the popup has only just appeared";
    press(1, true);
    EXPECT_TRUE(IsSeen(second)) << "the key is held from an earlier press";
    press(0);
    EXPECT_FALSE(IsSeen(second));
    press(0.3);
    EXPECT_TRUE(IsSeen(first)) << "the popup was hidden behind the other one until now";
    HUDController::createLoadingHUD();
    press(0.3);
    EXPECT_TRUE(IsSeen(first));
    HUDController::DismissLoadingHUD();
    press(0);
    EXPECT_FALSE(IsSeen(first));
    press(1);
    EXPECT_TRUE(IsSeen(question)) << "the Enter key doesn't answer questions";
}

TEST_F(Popups, ExplainInvalidInput) {
    using enum RequirmentCheckerSetting;
    using RequirmentChecker::Check;
    const int32_t chosen[] = {1, 2}, other[] = {1, 3};
    const struct {
        bool answer, expected;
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
        {Check(chosen, REQ_VALUE, chosen, "Choose"), false},
        {Check(chosen, REQ_VALUE, other, "Choose"), true},
    };
    std::size_t refused = 0;
    for (const auto& [answer, expected] : cases) {
        EXPECT_EQ(answer, expected) << &answer - &cases[0].answer;
        refused += expected ? 0 : 1;
    }
    EXPECT_EQ(Shown().size(), refused);
    EXPECT_EQ(At(*Shown().back(), "Bg/ContentContainer/Container/Text").Get<UIText>()->GetText(),
              "Choose");
}

}  // namespace
}  // namespace ruvo
