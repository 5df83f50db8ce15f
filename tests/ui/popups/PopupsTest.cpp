#include <gmock/gmock.h>

#include "base/Log.h"
#include "core/SceneShortCut.h"
#include "host/ui/Canvases.h"
#include "tests/screens/Seen.h"
#include "tests/ui/Game.h"
#include "tutorial/TutorialUi.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/InputHUD.h"
#include "ui/popups/ModelPopups.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Gt;
using testing::IsEmpty;
using testing::Lt;
using HUDType = HUD::HUDType;

struct Popups : host::UiTest {
    Popups() {
        RegisterComponents();
        ConnectModelsToPopups();
        Service<host::Scenes>().Register("Next", [](host::Scene&) {});
    }
    HUD& CreatePopup(HUDType type = HUDType::kConfirm, const Dictionary& data = {}) {
        return *HUDController::createHUD("Title", "Text", type, data);
    }
    /// Opens a popup in front of all others.
    HUD& Open(HUDType type = HUDType::kConfirm) { return CreatePopup(type).push(immediately); }
    /// Creates a popup that stays hidden until another one closes.
    HUD& Queue() { return CreatePopup().push(later); }

    static bool IsVisible(const host::Ref<HUD>& hud) {
        return hud && hud->GetNode().IsActiveInHierarchy();
    }
    /// Returns the visible popups, from bottom to top.
    static std::vector<HUD*> GetVisiblePopups() {
        return Service<host::Scenes>().FindComponents<HUD>();
    }
    static int GetSortingOrder(const HUD& hud) {
        return hud.GetNode().Get<host::Canvas>()->SortingOrder();
    }
    static host::Node& FindNode(const HUD& hud, std::string_view path) {
        return *hud.GetNode().Find(path);
    }
    void ChangeScene() {
        Service<host::Scenes>().Load("Next");
        app.RunFor(0.1);
    }
    /// Taps a button of the topmost message or question.
    static void TapButton(const std::string& name) {
        host::Finger().Tap("TroviHUD/Bg/Buttons/" + name);
    }

    /// Returns the queued popup that opens next. `popHUD` doesn't remove it, despite its name.
    const HUD* GetNextInQueue() const { return popups.popHUD(); }

    /// Arguments for `HUD::push`.
    static constexpr bool immediately = true, later = false;
    HUDController& popups = HUDController::Instance();
};

TEST_F(Popups, QueuedPopupsOpenInReverseOrder) {
    HUD& openPopup = Open();
    HUD& first = Queue();
    HUD& second = Queue();
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&openPopup));
    openPopup.Dismiss();
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&second));
    second.Dismiss();
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&first));
    first.Dismiss();
    EXPECT_THAT(GetVisiblePopups(), IsEmpty());
}

TEST_F(Popups, PopupClosedInQueueNeverOpens) {
    HUD& openPopup = Open();
    HUD& first = Queue();
    HUD& second = Queue();
    second.Dismiss();
    openPopup.Dismiss();
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&first));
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
}

TEST_F(Popups, AreInFrontOfTutorial) {
    EXPECT_GT(GetSortingOrder(Open()), TutorialUi::defaultSortingOrder);
}

TEST_F(Popups, NewestOneIsInFront) {
    const int first = GetSortingOrder(Open());
    const int second = GetSortingOrder(Queue());
    const int third = GetSortingOrder(Open());
    EXPECT_GT(second, first);
    EXPECT_GT(third, second);
}

TEST_F(Popups, ReshownPopupComesToFront) {
    HUD& first = Open();
    const HUD& second = Open();
    EXPECT_LT(GetSortingOrder(first), GetSortingOrder(second));
    first.push(immediately);
    EXPECT_GT(GetSortingOrder(first), GetSortingOrder(second));
}

TEST_F(Popups, ReshownPopupNeedsToBeClosedOnlyOnce) {
    HUD& first = Open();
    const HUD& second = Open();
    first.push(immediately);
    first.Dismiss();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), &second);
}

TEST_F(Popups, CanBeClosedByClass) {
    const host::Ref<HUD> popup = &Open();
    popups.DismissHUD<InputHUD>();
    EXPECT_TRUE(IsVisible(popup));
    popups.DismissHUD<CommonHUD>();
    EXPECT_FALSE(IsVisible(popup));
}

TEST_F(Popups, CountAsOpenBeforeTheyArePushed) {
    EXPECT_FALSE(popups.AnyAlert());
    CreatePopup();
    EXPECT_TRUE(popups.AnyAlert());
}

TEST_F(Popups, OnlyMessagesHaveConfirmButton) {
    const HUD& message = CreatePopup(HUDType::kConfirm);
    EXPECT_TRUE(FindNode(message, "Bg/Buttons/BtnConfirm").IsActive());
    const HUD& question = CreatePopup(HUDType::kTrueFalse);
    EXPECT_FALSE(FindNode(question, "Bg/Buttons/BtnConfirm").IsActive());
}

TEST_F(Popups, YesButtonCanHaveItsOwnText) {
    const HUD& question = CreatePopup(HUDType::kTrueFalse, {{CommonHUD::kYesText, "Level up"}});
    EXPECT_EQ(FindNode(question, "Bg/Buttons/BtnYes").Get<UIButton>()->getText(), "Level up");
}

TEST_F(Popups, ReportPressedButton) {
    std::vector<int> pressedButtons;
    const auto subscription =
        Open(HUDType::kTrueFalse).OnAlertButtonDidClickEvent.Subscribe([&](HUD&, int32_t id) {
            pressedButtons.push_back(id);
        });
    TapButton("BtnNo");
    EXPECT_THAT(pressedButtons, ElementsAre(HUD::kBtnFalse));
}

TEST_F(Popups, CloseBeforeTheyReportPressedButton) {
    const host::Ref<HUD> popup = &Open();
    bool wasVisible = true;
    const auto subscription = popup->OnAlertButtonDidClickEvent.Subscribe(
        [&](HUD&, int32_t) { wasVisible = IsVisible(popup); });
    TapButton("BtnConfirm");
    EXPECT_FALSE(wasVisible);
}

TEST_F(Popups, CannotBeReopenedByTheirOwnButton) {
    const auto subscription = Open().OnAlertButtonDidClickEvent.Subscribe(
        [](HUD& sender, int32_t) { sender.push(immediately); });
    HUD& next = Queue();
    const Log::Capture log;
    TapButton("BtnConfirm");
    EXPECT_EQ(log.Count("A closed popup can't be shown again"), 1);
    EXPECT_THAT(GetVisiblePopups(), ElementsAre(&next));
}

TEST_F(Popups, AreDestroyedWithTheirScene) {
    const host::Ref<HUD> openPopup = &Open();
    const host::Ref<HUD> queuedPopup = &Queue();
    const host::Ref<HUD> loadingPopup = HUDController::createLoadingHUD();
    ChangeScene();
    EXPECT_FALSE(openPopup);
    EXPECT_FALSE(queuedPopup);
    EXPECT_FALSE(loadingPopup);
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(Popups, AreForgottenWithTheirScene) {
    const HUD& openPopup = Open();
    const HUD& queuedPopup = Queue();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), &openPopup);
    EXPECT_EQ(GetNextInQueue(), &queuedPopup);
    ChangeScene();
    EXPECT_EQ(popups.findHUD<CommonHUD>(), nullptr);
    EXPECT_EQ(GetNextInQueue(), nullptr);
}

TEST_F(Popups, LeaveNoObjectsInNextScene) {
    // Unlike the first scene, the next one is empty.
    ChangeScene();
    const int initialNodeCount = Game::CountNodes();
    Open();
    Queue();
    HUDController::createLoadingHUD();
    EXPECT_GT(Game::CountNodes(), initialNodeCount);
    ChangeScene();
    EXPECT_EQ(Game::CountNodes(), initialNodeCount);
}

TEST_F(Popups, MissingTemplateIsLogged) {
    const Log::Capture log;
    EXPECT_EQ(HUDController::createHUD("", "", "NoHUD", HUDType::kCustom), nullptr);
    EXPECT_EQ(log.Count("Prefab/HUD/NoHUD"), 1);
}

/// A fixture with a message whose text can be replaced.
struct PopupText : Popups {
    float GetHeight(std::string_view path) const {
        return host::RectTransform::Of(&FindNode(popup, path))->Height();
    }
    float GetPopupHeight() const { return GetHeight("Bg"); }
    float GetTextAreaHeight() const { return GetHeight("Bg/ContentContainer"); }
    float GetTextHeight() const { return GetHeight("Bg/ContentContainer/Container"); }
    void ShowLongText() {
        std::string text;
        for (int i = 0; i < 60; ++i) text += "A long story. ";
        popup.setContent("", text);
        app.AdvanceFrame();
    }

    static constexpr float minTextAreaHeight = 88, maxTextAreaHeight = 288.5f;
    HUD& popup = CreatePopup();
};

TEST_F(PopupText, LongTextEnlargesPopup) {
    const float initialHeight = GetPopupHeight();
    EXPECT_EQ(GetTextAreaHeight(), minTextAreaHeight);
    ShowLongText();
    EXPECT_EQ(GetTextAreaHeight(), maxTextAreaHeight);
    EXPECT_EQ(GetPopupHeight(), initialHeight + (maxTextAreaHeight - minTextAreaHeight));
}

TEST_F(PopupText, LongTextCanBeScrolled) {
    ShowLongText();
    EXPECT_GT(GetTextHeight(), GetTextAreaHeight());
}

TEST_F(PopupText, SingleLineIsCentred) {
    const auto& line = *FindNode(popup, "Bg/ContentContainer/Container/Text").Get<host::Text>();
    const Rect glyphs = ScreenBounds(line.GetRectTransform(), GlyphBounds(line));
    const Rect textArea = ScreenBounds(FindNode(popup, "Bg/ContentContainer"));
    constexpr float tolerance = 4;
    EXPECT_NEAR(glyphs.Center().y, textArea.Center().y, tolerance);
}

/// A fixture that taps the position of the confirm button, which is the same on all messages.
struct RepeatedTaps : Popups {
    RepeatedTaps() {
        app.RunFor(accidentalTapTime);
        buttonPosition = host::Finger::GetCenter("TroviHUD/Bg/Buttons/BtnConfirm");
    }
    void Tap() const { host::Finger().TapImmediately(buttonPosition); }

    /// Popups ignore taps until they have been visible for this time.
    static constexpr double accidentalTapTime = 0.4;
    const host::Ref<HUD> popup = &Open();
    Vector2 buttonPosition;
};

TEST_F(RepeatedTaps, DoubleTapDoesNotCloseNextPopup) {
    const host::Ref<HUD> next = &Queue();
    Tap();
    EXPECT_FALSE(IsVisible(popup));
    app.RunFor(accidentalTapTime - 0.1);
    Tap();
    EXPECT_TRUE(IsVisible(next));
    app.RunFor(accidentalTapTime);
    Tap();
    EXPECT_FALSE(IsVisible(next));
}

TEST_F(RepeatedTaps, TapWhileLoadingDoesNotBlockNextTap) {
    HUDController::createLoadingHUD();
    Tap();
    EXPECT_TRUE(IsVisible(popup));
    HUDController::DismissLoadingHUD();
    Tap();
    EXPECT_FALSE(IsVisible(popup));
}

/// A fixture with the popup that covers the screen while the player waits for the server.
struct LoadingPopup : Popups {
    float GetAlpha() const { return loadingPopup->GetNode().Get<host::CanvasGroup>()->Alpha(); }
    bool ReceivesTouches() const {
        const auto* const touchedGraphic = Service<host::Canvases>().HitTest(screenCenter);
        return touchedGraphic && touchedGraphic->GetNode().IsInSubtreeOf(loadingPopup->GetNode());
    }
    /// Returns the egg's angle in each frame, in degrees.
    std::vector<float> RecordEggAngles(int frames) {
        const host::Node& egg = FindNode(*loadingPopup, "Egg");
        std::vector<float> angles;
        for (int frame = 0; frame < frames; ++frame) {
            app.AdvanceFrame();
            angles.push_back(std::remainder(egg.transform.EulerAngles().z, 360.0f));
        }
        return angles;
    }

    /// The popup appears after a quarter of a second.
    static constexpr int invisibleFrames = 14;
    const host::Ref<HUD> loadingPopup = HUDController::createLoadingHUD();
};

TEST_F(LoadingPopup, IsCreatedOnlyOnce) {
    EXPECT_EQ(HUDController::createLoadingHUD(), loadingPopup.Get());
}

TEST_F(LoadingPopup, IsCreatedAgainIfItWasDestroyedWithItsScene) {
    loadingPopup->GetNode().DestroyImmediate();
    EXPECT_TRUE(IsVisible(HUDController::createLoadingHUD()));
}

TEST_F(LoadingPopup, OpensQueuedPopupWhenItCloses) {
    const host::Ref<HUD> queuedPopup = &Queue();
    EXPECT_FALSE(IsVisible(queuedPopup));
    HUDController::DismissLoadingHUD();
    EXPECT_TRUE(IsVisible(queuedPopup));
}

TEST_F(LoadingPopup, CanBeDismissedTwice) {
    HUDController::DismissLoadingHUD();
    EXPECT_FALSE(IsVisible(loadingPopup));
    // Only a crash can fail this step.
    HUDController::DismissLoadingHUD();
}

TEST_F(LoadingPopup, AppearsAfterDelay) {
    for (int frame = 0; frame < invisibleFrames; ++frame) {
        app.AdvanceFrame();
        ASSERT_EQ(GetAlpha(), 0) << "in frame " << frame;
    }
    app.RunFor(0.2);
    EXPECT_EQ(GetAlpha(), 1);
}

TEST_F(LoadingPopup, BlocksTouchesBeforeItAppears) {
    for (int frame = 0; frame < invisibleFrames; ++frame) {
        app.AdvanceFrame();
        ASSERT_TRUE(ReceivesTouches()) << "in frame " << frame;
    }
}

TEST_F(LoadingPopup, EggKeepsRocking) {
    constexpr double longWait = 4;
    app.RunFor(longWait);
    // The egg rocks every 1.1 seconds.
    constexpr int framesOfTwoSeconds = 120;
    const std::vector<float> angles = RecordEggAngles(framesOfTwoSeconds);
    EXPECT_THAT(angles, Contains(Gt(10))) << "the egg should lean to both sides";
    EXPECT_THAT(angles, Contains(Lt(-10))) << "the egg should lean to both sides";
}

/// A fixture in which the answer to a question has opened the loading popup.
struct LoadingAfterAnswer : Popups {
    LoadingAfterAnswer() {
        const auto subscription =
            Open(HUDType::kTrueFalse).OnAlertButtonDidClickEvent.Subscribe([&](HUD&, int32_t) {
                loadingPopup = HUDController::createLoadingHUD();
            });
        TapButton("BtnYes");
    }
    void SetUp() override { ASSERT_NE(loadingPopup, nullptr); }
    static float GetAlpha(const host::Node& node) { return node.Get<host::CanvasGroup>()->Alpha(); }

    const HUD* loadingPopup = nullptr;
};

TEST_F(LoadingAfterAnswer, DimsScreenWithoutDelay) {
    EXPECT_EQ(GetAlpha(loadingPopup->GetNode()), 1);
}

TEST_F(LoadingAfterAnswer, ShowsEggAfterDelay) {
    const host::Node& egg = FindNode(*loadingPopup, "Egg");
    EXPECT_EQ(GetAlpha(egg), 0);
    app.RunFor(1);
    EXPECT_EQ(GetAlpha(egg), 1);
}

/// A fixture with a popup that asks for an account's ID and password.
struct InputPopup : Popups {
    void SetText(const std::string& field, const char* text) {
        FindNode(popup, "Bg/Content/" + field + "/InputField")
            .Get<host::InputField>()
            ->SetText(text);
    }
    static void Confirm() { host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm"); }
    static void PressEnter() { Service<host::Input>().Type(host::Key::Enter); }
    /// Types texts within a single frame, and presses the Enter key after each of them.
    void TypeLines(std::initializer_list<const char*> lines) {
        for (const char* const line : lines) {
            Service<host::Input>().Type(line);
            PressEnter();
        }
        app.AdvanceFrame();
    }
    bool IsMessageOpen() const { return popups.findHUD<CommonHUD>() != nullptr; }
    /// Types an account's ID, but no password. A message then asks for it.
    void TypeOnlyAccountId(const char* id) {
        TypeLines({id, ""});
        ASSERT_TRUE(IsMessageOpen());
    }

    static constexpr auto accountId = "txtPlayerUUID", password = "txtPlayerName";
    InputHUD& popup = *OpenPopup<InputHUD>();
    std::vector<std::string> enteredTexts;
    Subscription subscription =
        popup.OnInputChangeDelegate.Subscribe([this](const HUD&, const auto& values) {
            enteredTexts.assign(values.begin(), values.end());
        });
};

TEST_F(InputPopup, ReportsBothTextsWhenItCloses) {
    SetText(accountId, "4T9K2M");
    SetText(password, "1234");
    Confirm();
    EXPECT_THAT(enteredTexts, ElementsAre("4T9K2M", "1234"));
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(InputPopup, StaysOpenIfTextIsBlank) {
    SetText(accountId, "4T9K2M");
    SetText(password, " ");
    Confirm();
    EXPECT_THAT(enteredTexts, IsEmpty());
    EXPECT_TRUE(IsMessageOpen());
    EXPECT_EQ(popups.findHUD<InputHUD>(), &popup);
}

TEST_F(InputPopup, EnterKeyCompletesEachText) {
    TypeLines({"4T9K2M", "1234"});
    EXPECT_THAT(enteredTexts, ElementsAre("4T9K2M", "1234"));
    EXPECT_FALSE(popups.AnyAlert());
}

TEST_F(InputPopup, ReceivesNoTextWhileMessageIsOpen) {
    TypeOnlyAccountId("4T9K2M");
    TypeLines({"lost"});
    popups.DismissHUD<CommonHUD>();
    app.AdvanceFrame();
    TypeLines({"1234"});
    EXPECT_THAT(enteredTexts, ElementsAre("4T9K2M", "1234"));
}

TEST_F(InputPopup, ReceivesTextTypedRightAfterMessageIsClosed) {
    TypeOnlyAccountId("4T9K2M");
    constexpr double untilEnterClosesMessage = 0.6;
    app.RunFor(untilEnterClosesMessage);
    // The key and the password arrive in the same frame.
    PressEnter();
    TypeLines({"1234"});
    EXPECT_THAT(enteredTexts, ElementsAre("4T9K2M", "1234"));
}

struct EnterKey : Popups {
    void TypeAfter(double pause, const host::KeyboardEvent& event) {
        app.RunFor(pause);
        Service<host::Input>().Type(event);
        app.AdvanceFrame();
    }
    void PressEnterAfter(double pause) { TypeAfter(pause, {.text = "", .key = host::Key::Enter}); }

    /// Messages ignore the key until the player has typed nothing for half a second.
    static constexpr double tooEarly = 0.3, lateEnough = 0.6;
};

TEST_F(EnterKey, ClosesMessageOnlyAfterDelay) {
    const host::Ref<HUD> message = &Open();
    PressEnterAfter(tooEarly);
    EXPECT_TRUE(IsVisible(message));
    PressEnterAfter(lateEnough);
    EXPECT_FALSE(IsVisible(message));
}

TEST_F(EnterKey, ClosesNothingWhilePlayerIsTyping) {
    const host::Ref<HUD> message = &Open();
    TypeAfter(lateEnough, {.text = "a"});
    PressEnterAfter(tooEarly);
    EXPECT_TRUE(IsVisible(message));
    PressEnterAfter(lateEnough);
    EXPECT_FALSE(IsVisible(message));
}

TEST_F(EnterKey, ClosesNothingWhileHeldFromEarlierPress) {
    const host::Ref<HUD> message = &Open();
    TypeAfter(lateEnough, {.text = "", .key = host::Key::Enter, .isRepeat = true});
    EXPECT_TRUE(IsVisible(message));
    PressEnterAfter(0);
    EXPECT_FALSE(IsVisible(message));
}

TEST_F(EnterKey, ClosesUncoveredMessageOnlyAfterAnotherDelay) {
    const host::Ref<HUD> coveredMessage = &Open();
    const host::Ref<HUD> message = &Open();
    PressEnterAfter(lateEnough);
    EXPECT_FALSE(IsVisible(message));
    PressEnterAfter(tooEarly);
    EXPECT_TRUE(IsVisible(coveredMessage));
    PressEnterAfter(lateEnough);
    EXPECT_FALSE(IsVisible(coveredMessage));
}

TEST_F(EnterKey, ClosesNothingWhileLoading) {
    const host::Ref<HUD> message = &Open();
    HUDController::createLoadingHUD();
    PressEnterAfter(lateEnough);
    EXPECT_TRUE(IsVisible(message));
    HUDController::DismissLoadingHUD();
    PressEnterAfter(lateEnough);
    EXPECT_FALSE(IsVisible(message));
}

TEST_F(EnterKey, DoesNotAnswerQuestions) {
    const host::Ref<HUD> question = &Open(HUDType::kTrueFalse);
    const host::Ref<HUD> message = &Open(HUDType::kConfirm);
    PressEnterAfter(lateEnough);
    EXPECT_FALSE(IsVisible(message));
    PressEnterAfter(lateEnough);
    EXPECT_TRUE(IsVisible(question));
}

/// A fixture for checks that explain in a popup why the player's input is invalid.
struct InputChecks : Popups {
    using enum RequirmentCheckerSetting;

    /// Returns the text of the open message. Game texts are replaced by their keys, because they
    /// aren't loaded.
    std::string GetMessage() const {
        const HUD* const message = popups.findHUD<CommonHUD>();
        if (!message) return "";
        return FindNode(*message, "Bg/ContentContainer/Container/Text").Get<UIText>()->GetText();
    }
};

TEST_F(InputChecks, TextMustNotBeEmpty) {
    EXPECT_TRUE(RequirmentChecker::Check("a", REQ_EMPTY));
    EXPECT_EQ(GetMessage(), "");
    EXPECT_FALSE(RequirmentChecker::Check("", REQ_EMPTY));
    EXPECT_EQ(GetMessage(), "error/inputEmpty/disc");
}

TEST_F(InputChecks, BlankTextIsNotEmpty) {
    EXPECT_TRUE(RequirmentChecker::Check("   ", REQ_EMPTY));
}

TEST_F(InputChecks, TextMustBeLongEnough) {
    constexpr int32_t min = 2, max = 10;
    EXPECT_TRUE(RequirmentChecker::Check("ab", REQ_BOUNDSIZE, min, max));
    EXPECT_EQ(GetMessage(), "");
    EXPECT_FALSE(RequirmentChecker::Check("a", REQ_BOUNDSIZE, min, max));
    EXPECT_EQ(GetMessage(), "error/boundSize/disc");
}

TEST_F(InputChecks, SurroundingSpacesDoNotMakeTextLongEnough) {
    constexpr int32_t min = 2, max = 10;
    EXPECT_FALSE(RequirmentChecker::Check(" a ", REQ_BOUNDSIZE, min, max));
    constexpr auto withWideSpace = "\u3000a";
    EXPECT_FALSE(RequirmentChecker::Check(withWideSpace, REQ_BOUNDSIZE, min, max));
}

TEST_F(InputChecks, LengthIsCountedInCharactersInsteadOfBytes) {
    constexpr int32_t twoCharacters = 2;
    EXPECT_TRUE(RequirmentChecker::Check("名字", REQ_BOUNDSIZE, twoCharacters, twoCharacters));
}

TEST_F(InputChecks, NumberMustNotExceedMaximum) {
    EXPECT_TRUE(RequirmentChecker::Check(10, REQ_VALUE, 2, 10));
    EXPECT_EQ(GetMessage(), "");
    EXPECT_FALSE(RequirmentChecker::Check(11, REQ_VALUE, 2, 10));
    EXPECT_EQ(GetMessage(), "error/boundSize/disc");
}

TEST_F(InputChecks, LimitsOfNumberCanBeSwapped) {
    EXPECT_TRUE(RequirmentChecker::Check(5, REQ_VALUE, 10, 2));
}

TEST_F(InputChecks, ListMustDifferFromReference) {
    constexpr std::array reference{1, 2}, otherList{1, 3};
    EXPECT_TRUE(RequirmentChecker::Check(otherList, REQ_VALUE, reference, "Choose"));
    EXPECT_EQ(GetMessage(), "");
    EXPECT_FALSE(RequirmentChecker::Check(reference, REQ_VALUE, reference, "Choose"));
    EXPECT_EQ(GetMessage(), "Choose");
}

TEST_F(InputChecks, LengthRuleAppliesToNeitherTextsNorNumbers) {
    EXPECT_TRUE(RequirmentChecker::Check("", REQ_LENGTH, 2, 10));
    EXPECT_TRUE(RequirmentChecker::Check(11, REQ_LENGTH, 2, 10));
}

}  // namespace
}  // namespace ruvo
