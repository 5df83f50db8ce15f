#include <gmock/gmock.h>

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

using testing::Contains;
using testing::ElementsAre;
using testing::Gt;
using testing::IsEmpty;
using testing::Lt;
using HUDType = HUD::HUDType;

struct Popups : Game {
    HUD& CreatePopup(HUDType type = HUDType::kConfirm, const Dictionary& data = {}) {
        return *HUDController::createHUD("Title", "Text", type, data);
    }
    /// Opens a popup in front of all others.
    HUD& Open(HUDType type = HUDType::kConfirm) { return CreatePopup(type).push(true); }
    /// Creates a popup that stays hidden until another one closes.
    HUD& Queue() { return CreatePopup().push(false); }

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
    /// Taps a button of the topmost message or question.
    static void TapButton(const std::string& name) {
        host::Finger().Tap("TroviHUD/Bg/Buttons/" + name);
    }

    HUDController& popups = HUDController::Instance();
};

TEST_F(Popups, QueuedPopupsOpenInReverseOrder) {
    HUD& openPopup = Open();
    HUD& first = Queue();
    HUD& second = Queue();
    HUD& third = Queue();
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&openPopup));
    openPopup.Dismiss();
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&third));
    // A popup can also be closed while it waits.
    second.Dismiss();
    third.Dismiss();
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&first));
    first.Dismiss();
    EXPECT_THAT(GetVisiblePopups(), IsEmpty());
}

TEST_F(Popups, ClosingPopupTwiceOpensOnlyOneOther) {
    HUD& openPopup = Open();
    Queue();
    HUD& next = Queue();
    openPopup.Dismiss();
    openPopup.Dismiss();
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&next));
}

TEST_F(Popups, AreDestroyedWhenClosed) {
    const host::Ref<HUD> openPopup = &Open();
    const host::Ref<HUD> queuedPopup = &Queue();
    queuedPopup->Dismiss();
    openPopup->Dismiss();
    app.AdvanceFrame();
    EXPECT_FALSE(openPopup);
    EXPECT_FALSE(queuedPopup);
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(Popups, NewestOneIsInFront) {
    constexpr int lowestOrder = 11;
    EXPECT_EQ(GetSortingOrder(Open()), lowestOrder);
    EXPECT_EQ(GetSortingOrder(Queue()), lowestOrder + 1);
    EXPECT_EQ(GetSortingOrder(Open()), lowestOrder + 2);
}

TEST_F(Popups, ReshownPopupComesToTheFront) {
    HUD& first = Open();
    const HUD& second = Open();
    first.push(true);
    EXPECT_GT(GetSortingOrder(first), GetSortingOrder(second));
    first.Dismiss();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), &second);
}

TEST_F(Popups, CanBeClosedByClass) {
    Open();
    popups.DismissHUD<CommonHUD>();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), nullptr);
}

TEST_F(Popups, QuestionsCanHaveTheirOwnAnswers) {
    const HUD& hud = CreatePopup(HUDType::kTrueFalseClose, {{CommonHUD::kYesText, "Level up"}});
    EXPECT_EQ(FindNode(hud, "Bg/Buttons/BtnYes").Get<UIButton>()->getText(), "Level up");
    EXPECT_FALSE(FindNode(hud, "Bg/Buttons/BtnConfirm").IsActive());
}

TEST_F(Popups, CountAsOpenBeforeTheyArePushed) {
    CreatePopup();
    EXPECT_TRUE(popups.AnyAlert());
}

TEST_F(Popups, CloseBeforeReportingPressedButton) {
    HUD& question = Open(HUDType::kTrueFalseClose);
    std::vector<int> pressedButtons;
    const auto subscription =
        question.OnAlertButtonDidClickEvent.Subscribe([&](const HUD& sender, int32_t button) {
            EXPECT_FALSE(sender.GetNode().IsActive());
            pressedButtons.push_back(button);
        });
    TapButton("BtnNo");
    EXPECT_THAT(pressedButtons, ElementsAre(HUD::kBtnFalse));
}

TEST_F(Popups, CannotBeReopenedByTheirOwnButton) {
    const auto subscription = Open().OnAlertButtonDidClickEvent.Subscribe(
        [](HUD& sender, int32_t) { sender.push(true); });
    const host::Ref<HUD> next = &Queue();
    TapButton("BtnConfirm");
    app.AdvanceFrame();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), next.Get());
    EXPECT_TRUE(IsVisible(next));
}

/// A fixture that taps the position of the confirm button, which is the same on all messages.
struct RepeatedTaps : Popups {
    RepeatedTaps() {
        // Popups ignore taps until they have been visible for 0.4 seconds.
        app.RunFor(0.4);
        buttonPosition = host::Finger::GetCenter("TroviHUD/Bg/Buttons/BtnConfirm");
    }
    void Tap() const { host::Finger().TapImmediately(buttonPosition); }

    const host::Ref<HUD> popup = &Open();
    Vector2 buttonPosition;
};

TEST_F(RepeatedTaps, DoubleTapDoesNotCloseNextPopup) {
    const host::Ref<HUD> next = &Queue();
    Tap();
    EXPECT_FALSE(IsVisible(popup));
    app.RunFor(0.3);
    Tap();
    EXPECT_TRUE(IsVisible(next));
}

TEST_F(RepeatedTaps, TapOnLoadingPopupDoesNotBlockTheNextOne) {
    HUDController::createLoadingHUD();
    Tap();
    HUDController::DismissLoadingHUD();
    app.RunFor(0.1);
    Tap();
    EXPECT_FALSE(IsVisible(popup));
}

TEST_F(Popups, GrowWithTheirTextUntilItScrolls) {
    HUD& hud = CreatePopup();
    const auto getHeight = [&](std::string_view path) {
        return host::RectTransform::Of(&FindNode(hud, path))->Height();
    };
    constexpr float minTextHeight = 88, maxTextHeight = 288.5f;
    const float initialHeight = getHeight("Bg");
    EXPECT_EQ(getHeight("Bg/ContentContainer"), minTextHeight);

    std::string longText;
    for (int i = 0; i < 60; ++i) longText += "A long story. ";
    hud.setContent("", longText);
    app.AdvanceFrame();
    EXPECT_EQ(getHeight("Bg/ContentContainer"), maxTextHeight);
    EXPECT_EQ(getHeight("Bg"), initialHeight + (maxTextHeight - minTextHeight));
    EXPECT_GT(getHeight("Bg/ContentContainer/Container"), maxTextHeight)
        << "the rest of the text can be scrolled into view";
}

TEST_F(Popups, SingleLineIsCentred) {
    const HUD& hud = CreatePopup();
    const auto& line = *FindNode(hud, "Bg/ContentContainer/Container/Text").Get<host::Text>();
    EXPECT_NEAR(ScreenBounds(line.GetRectTransform(), GlyphBounds(line)).Center().y,
                ScreenBounds(FindNode(hud, "Bg/ContentContainer")).Center().y, 4);
}

TEST_F(Popups, OnlyOneLoadingPopupExists) {
    const host::Ref<HUD> loadingPopup = HUDController::createLoadingHUD();
    EXPECT_EQ(HUDController::createLoadingHUD(), loadingPopup.Get());
    EXPECT_TRUE(IsVisible(loadingPopup));

    // If it was destroyed with its scene, a new one is created.
    loadingPopup->GetNode().DestroyImmediate();
    EXPECT_TRUE(IsVisible(HUDController::createLoadingHUD()));
}

TEST_F(Popups, QueuedPopupOpensAfterLoading) {
    // Must not crash while nothing is loading.
    HUDController::DismissLoadingHUD();
    HUDController::createLoadingHUD();
    const host::Ref<HUD> queuedPopup = &Queue();
    HUDController::DismissLoadingHUD();
    EXPECT_TRUE(IsVisible(queuedPopup));
}

TEST_F(Popups, LoadingPopupBlocksTouchesBeforeItAppears) {
    const HUD& loadingPopup = *HUDController::createLoadingHUD();
    const auto& group = *loadingPopup.GetNode().Get<host::CanvasGroup>();
    // Slightly less than the delay of 0.25 seconds.
    constexpr int delayFrames = 14;
    for (int frame = 0; frame < delayFrames; ++frame) {
        app.AdvanceFrame();
        ASSERT_EQ(group.Alpha(), 0) << "in frame " << frame;
        const auto* const topGraphic =
            Service<host::Canvases>().HitTest(Service<host::Screen>().Size() / 2.0f);
        ASSERT_NE(topGraphic, nullptr) << "in frame " << frame;
        ASSERT_TRUE(topGraphic->GetNode().IsInSubtreeOf(loadingPopup.GetNode()))
            << topGraphic->GetNode().Name() << " receives touches in frame " << frame;
    }
    app.RunFor(0.2);
    EXPECT_EQ(group.Alpha(), 1);
}

TEST_F(Popups, ScreenStaysDimmedUntilResponseArrives) {
    const auto subscription =
        Open(HUDType::kTrueFalse).OnAlertButtonDidClickEvent.Subscribe([](HUD&, int32_t) {
            HUDController::createLoadingHUD();
        });
    TapButton("BtnYes");
    const HUD& loadingPopup = *HUDController::createLoadingHUD();
    EXPECT_EQ(loadingPopup.GetNode().Get<host::CanvasGroup>()->Alpha(), 1);
    EXPECT_EQ(FindNode(loadingPopup, "Egg").Get<host::CanvasGroup>()->Alpha(), 0);
}

TEST_F(Popups, LoadingPopupIsAlwaysAnimated) {
    const host::Node& egg = FindNode(*HUDController::createLoadingHUD(), "Egg");
    for (int second = 0; second < 5; ++second) {
        std::vector<float> angles;
        for (int frame = 0; frame < 60; ++frame) {
            app.AdvanceFrame();
            angles.push_back(std::remainder(egg.transform.EulerAngles().z, 360.0f));
        }
        EXPECT_THAT(angles, Contains(Gt(5))) << "in second " << second;
        EXPECT_THAT(angles, Contains(Lt(-5))) << "in second " << second;
    }
}

TEST_F(Popups, AreDestroyedWithTheirScene) {
    Service<host::Scenes>().Register("Next", [](host::Scene&) {});
    const int initialNodeCount = CountNodes();
    Open();
    Open();
    Queue();
    HUDController::createLoadingHUD();

    Service<host::Scenes>().Load("Next");
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_FALSE(popups.AnyAlert());
    EXPECT_EQ(popups.findHUD<CommonHUD>(), nullptr);
    EXPECT_EQ(popups.popHUD(), nullptr);
    EXPECT_LT(CountNodes(), initialNodeCount) << "the new scene is empty";
}

TEST_F(Popups, MissingTemplateIsLogged) {
    const Log::Capture log;
    EXPECT_EQ(HUDController::createHUD("", "", "NoHUD", HUDType::kCustom), nullptr);
    EXPECT_EQ(log.Count("Prefab/HUD/NoHUD"), 1);
}

/// A fixture with a popup that asks for an account's ID and password.
struct InputPopup : Popups {
    void SetText(const std::string& field, const char* text) {
        FindNode(hud, "Bg/Content/" + field + "/InputField").Get<host::InputField>()->SetText(text);
    }
    static void PressEnter() { Service<host::Input>().Type(host::Key::Enter); }
    static void TypeLine(const char* text) {
        Service<host::Input>().Type(text);
        PressEnter();
    }

    static constexpr auto accountId = "txtPlayerUUID", password = "txtPlayerName";
    InputHUD& hud = *OpenPopup<InputHUD>();
    std::vector<std::string> enteredTexts;
    Subscription subscription =
        hud.OnInputChangeDelegate.Subscribe([this](const HUD&, const auto& values) {
            enteredTexts.assign(values.begin(), values.end());
        });
};

TEST_F(InputPopup, RequiresBothTexts) {
    SetText(accountId, "4T9K2M");
    SetText(password, " ");
    host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
    EXPECT_THAT(enteredTexts, IsEmpty());
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr) << "a message asks for the password";
    popups.DismissHUD<CommonHUD>();

    SetText(password, "1234");
    host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
    EXPECT_THAT(enteredTexts, ElementsAre("4T9K2M", "1234"));
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(InputPopup, WorksWithKeyboardOnly) {
    // After half a second without typing, the Enter key closes messages.
    constexpr double typingPause = 0.6;
    TypeLine("4T9K2M");
    PressEnter();
    app.RunFor(typingPause);
    ASSERT_NE(popups.findHUD<CommonHUD>(), nullptr) << "the password is still missing";

    // The player hasn't noticed the message yet.
    TypeLine("lost");
    app.RunFor(typingPause);
    EXPECT_NE(popups.findHUD<CommonHUD>(), nullptr) << "the first Enter key ends the typed word";

    // The first key closes the message. The others arrive in the same frame.
    PressEnter();
    TypeLine("1234");
    app.AdvanceFrame();
    EXPECT_THAT(enteredTexts, ElementsAre("4T9K2M", "1234"));
    EXPECT_FALSE(popups.AnyAlert());
}

struct EnterKey : Popups {
    void TypeAfter(double pause, const host::KeyboardEvent& event) {
        app.RunFor(pause);
        Service<host::Input>().Type(event);
        app.AdvanceFrame();
    }

    /// Popups ignore the key during the first half second.
    static constexpr double tooEarly = 0.3, lateEnough = 1;
    const host::KeyboardEvent enter{.text = {}, .key = host::Key::Enter};
};

TEST_F(EnterKey, ClosesMessageOnlyAfterDelay) {
    const host::Ref<HUD> message = &Open();
    TypeAfter(tooEarly, enter);
    EXPECT_TRUE(IsVisible(message));
    TypeAfter(lateEnough, enter);
    EXPECT_FALSE(IsVisible(message));
}

TEST_F(EnterKey, ClosesNothingWhileHeldFromEarlierPress) {
    const host::Ref<HUD> message = &Open();
    host::KeyboardEvent heldEnter = enter;
    heldEnter.isRepeat = true;
    TypeAfter(lateEnough, heldEnter);
    EXPECT_TRUE(IsVisible(message));
    TypeAfter(0, enter);
    EXPECT_FALSE(IsVisible(message)) << "a new press needs no further delay";
}

TEST_F(EnterKey, ClosesUncoveredMessageOnlyAfterAnotherDelay) {
    const host::Ref<HUD> coveredMessage = &Open();
    const host::Ref<HUD> message = &Open();
    TypeAfter(lateEnough, enter);
    EXPECT_FALSE(IsVisible(message));
    TypeAfter(tooEarly, enter);
    EXPECT_TRUE(IsVisible(coveredMessage));
}

TEST_F(EnterKey, ClosesNothingWhileLoading) {
    const host::Ref<HUD> message = &Open();
    HUDController::createLoadingHUD();
    TypeAfter(lateEnough, enter);
    EXPECT_TRUE(IsVisible(message));
    HUDController::DismissLoadingHUD();
    TypeAfter(0, enter);
    EXPECT_FALSE(IsVisible(message));
}

TEST_F(EnterKey, DoesNotAnswerQuestions) {
    const host::Ref<HUD> question = &Open(HUDType::kTrueFalse);
    TypeAfter(lateEnough, enter);
    EXPECT_TRUE(IsVisible(question));
}

/// A fixture for checks that explain in a popup why the player's input is invalid.
struct InputChecks : Popups {
    using enum RequirmentCheckerSetting;

    static constexpr int32_t min = 2, max = 10;
    static constexpr std::array selection{1, 2}, otherSelection{1, 3};
};

TEST_F(InputChecks, ValidInputIsAccepted) {
    using RequirmentChecker::Check;
    EXPECT_TRUE(Check("   ", REQ_EMPTY));
    EXPECT_TRUE(Check("ab", REQ_BOUNDSIZE, min, max));
    EXPECT_TRUE(Check("名字", REQ_BOUNDSIZE, 2, 2)) << "these are two characters";
    EXPECT_TRUE(Check(5, REQ_VALUE, max, min)) << "the limits can be in any order";
    EXPECT_TRUE(Check(selection, REQ_VALUE, otherSelection, "Choose"));
    // This rule doesn't apply to texts and numbers.
    EXPECT_TRUE(Check("", REQ_LENGTH, min, max));
    EXPECT_TRUE(Check(11, REQ_LENGTH, min, max));
    EXPECT_THAT(GetVisiblePopups(), IsEmpty());
}

TEST_F(InputChecks, InvalidInputIsExplained) {
    using RequirmentChecker::Check;
    EXPECT_FALSE(Check("", REQ_EMPTY));
    // Spaces don't count.
    EXPECT_FALSE(Check(" a ", REQ_BOUNDSIZE, min, max));
    EXPECT_FALSE(Check("\u3000a", REQ_BOUNDSIZE, min, max));
    EXPECT_FALSE(Check(11, REQ_VALUE, min, max));
    EXPECT_FALSE(Check(selection, REQ_VALUE, selection, "Choose"));
    ASSERT_EQ(GetVisiblePopups().size(), 5u) << "one message for each invalid input";
    const host::Node& message =
        FindNode(*GetVisiblePopups().back(), "Bg/ContentContainer/Container/Text");
    EXPECT_EQ(message.Get<UIText>()->GetText(), "Choose");
}

}  // namespace
}  // namespace ruvo
