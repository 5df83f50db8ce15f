#include <gmock/gmock.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "host/device/AudioPlayer.h"
#include "host/motion/Animator.h"
#include "host/motion/Particles.h"
#include "host/time/Clock.h"
#include "host/ui/Selectable.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;

/// Records an animator's state events and messages in order.
struct AnimatorRecorder : Component {
    void OnMessage(std::string_view message, const std::any& argument) override {
        const auto* const number = std::any_cast<int32_t>(&argument);
        events.push_back(std::string(message) + "(" +
                         (number ? std::to_string(*number) : std::any_cast<std::string>(argument)) +
                         ")");
    }
    void OnStateEvent(const Animator::StateEvent& event) {
        const char* const kinds[] = {"enter ", "update ", "exit "};
        events.push_back(kinds[static_cast<int>(event.kind)] + event.state.name +
                         (event.isRestart ? " again" : ""));
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    std::vector<std::string> events;
};

/// A fixture in which frames last half a second by default.
struct AnimatorTest : TemplateFiles {
    Animator& CreateAnimator(std::string_view controller, std::string_view children = "") {
        Write("Test motion.json", controller);
        Node& node = Load(R"({"size": [100, 100], "Animator": {"controller": "Test motion"})" +
                          std::string(children) + "}");
        auto& animator = *node.Get<Animator>();
        recorder = &node.Add<AnimatorRecorder>();
        subscription = animator.StateUpdated.Subscribe(
            [this](const auto& event) { recorder->OnStateEvent(event); });
        return animator;
    }
    std::vector<std::string> AdvanceAndTakeEvents(double seconds = 0.5) {
        app.AdvanceFrame(seconds);
        return recorder->TakeEvents();
    }

    AnimatorRecorder* recorder = nullptr;
    Subscription subscription;
};

constexpr const char* doorController = R"({
    "states": [
        {"name": "Shut", "next": [{"on": "Open", "if": {"locked": false}, "to": "Open"}]},
        {"name": "Open", "length": 1.5,
         "events": [{"time": 1.5, "call": "SetValue", "with": "complete"},
                    {"time": 0, "call": "SetValue", "with": "start"},
                    {"time": 0.7, "call": "SetValue", "with": "trigger:creak"}],
         "next": [{"to": "Shut"}]},
        {"name": "Wind", "loop": true, "events": [{"time": 0.2, "call": "Blow"}]}
    ],
    "next": [{"if": {"wind": 3}, "to": "Wind"}, {"on": "Slam", "to": "Shut"}]
})";

TEST_F(AnimatorTest, StateChangesAreReportedInOrder) {
    Animator& animator = CreateAnimator(doorController);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Shut"));
    animator.SetTrigger("Open");
    animator.SetParameter("locked", true);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Shut"));
    // The trigger stays set until the transition is possible.
    animator.SetParameter("locked", false);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Open", "SetValue(start)"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open", "SetValue(trigger:creak)"));
    EXPECT_THAT(AdvanceAndTakeEvents(),
                ElementsAre("SetValue(complete)", "exit Open", "enter Shut"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Shut"));

    animator.SetTrigger("Slam");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut again", "enter Shut again"));
    animator.SetTrigger("Open");
    animator.ResetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Shut"));
    animator.SetParameter("wind", 3);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Wind"));
    // The clip loops twice within this frame.
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Wind", "Blow()", "Blow()"));
}

TEST_F(AnimatorTest, PlayingActiveStateRestartsIt) {
    Animator& animator = CreateAnimator(doorController);
    AdvanceAndTakeEvents();
    animator.Play("Open", 0.4f);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.2), ElementsAre("update Open", "SetValue(trigger:creak)"));
    animator.Play("Open", 0.4f);
    EXPECT_THAT(recorder->TakeEvents(), ElementsAre());
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Open again", "enter Open again"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.2), ElementsAre("update Open", "SetValue(trigger:creak)"));
    animator.Play("Nowhere");
    EXPECT_THAT(AdvanceAndTakeEvents(0.1), ElementsAre("update Open"));
}

TEST_F(AnimatorTest, RemainingTimeCarriesOverToNextClip) {
    Animator& animator = CreateAnimator(R"({
        "states": [{"name": "Tick", "length": 0.25, "next": [{"to": "Tock"}]},
                   {"name": "Tock", "length": 0.25, "next": [{"to": "Tick"}],
                    "events": [{"time": 0, "call": "Hear"}]}],
        "next": [{"on": "Again", "to": "Tick"}]
    })");
    AdvanceAndTakeEvents();
    int clipCount = 0;
    const auto exitSubscription = animator.StateUpdated.Subscribe(
        [&](const auto& event) { clipCount += event.kind == Animator::StateEvent::Kind::Exit; });
    for (int i = 0; i < 100; ++i) AdvanceAndTakeEvents(0.1);
    EXPECT_EQ(clipCount, 40);

    animator.SetTrigger("Again");
    EXPECT_THAT(AdvanceAndTakeEvents(0.2), ElementsAre("exit Tick again", "enter Tick again"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.6),
                ElementsAre("exit Tick", "enter Tock", "Hear()", "exit Tock", "enter Tick"))
        << "a long frame can contain several clips";
}

TEST_F(AnimatorTest, OnlyDeactivationResetsToEntryState) {
    Animator& animator = CreateAnimator(doorController);
    AdvanceAndTakeEvents();
    animator.Play("Open");
    AdvanceAndTakeEvents();
    animator.SetEnabled(false);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre());
    animator.SetEnabled(true);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open"));

    animator.GetNode().SetActive(false);
    animator.SetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre());
    animator.GetNode().SetActive(true);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Shut", "exit Shut", "enter Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open", "SetValue(start)"));
}

TEST_F(AnimatorTest, ListenersMayDestroyAnimatorDuringAnyEvent) {
    struct AnimatorDestroyer : Component {
        void OnMessage(std::string_view, const std::any&) override { End(); }
        void End() {
            if (--left != 0) return;
            GetNode().SetActive(false);
            GetNode().SetActive(true);
            GetNode().DestroyImmediate();
        }
        int left = 0;
    };
    // Each iteration destroys the animator one report or event later.
    for (int last = 1; last < 12; ++last) {
        Animator& animator = CreateAnimator(doorController);
        auto& destroyer = animator.GetNode().Add<AnimatorDestroyer>();
        destroyer.left = last;
        const auto eventSubscription =
            animator.StateUpdated.Subscribe([&](const auto&) { destroyer.End(); });
        animator.SetTrigger("Open");
        const Ref<Animator> animatorRef = &animator;
        for (int i = 0; i < 9 && animatorRef; ++i) app.AdvanceFrame(0.5);
        EXPECT_FALSE(animatorRef) << last;
    }
}

TEST_F(AnimatorTest, ClipsAnimateChildObjects) {
    Animator& animator = CreateAnimator(R"({
        "states": [{
            "name": "Hop",
            "moves": {
                "y": [[0, 0], [1, 40], [2, 0]], "scale": [[2, 3]],
                "/Box/Lid": {"turn": [[0, 0], [2, -90]], "color": [[0, "#000000"], [2, "#ff0000"]]},
                "/Box": {"alpha": [[1, 0]], "x": [[0, 0], [1, 8, 0, 0], [2, 8]]}
            }
        }]
    })",
                                        R"(, "/Box": {"CanvasGroup": {}, "/Lid": {"Image": {}}})");
    Node& node = animator.GetNode();
    const RectTransform& rect = *RectTransform::Of(&node);
    Node& box = *node.Find("Box");
    Node& lid = *box.Find("Lid");
    AdvanceAndTakeEvents();
    EXPECT_EQ(lid.Get<Image>()->GetColor(), (Color{0, 0, 0, 1}));
    AdvanceAndTakeEvents();
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 20);
    // The clip starts from the current scale and alpha.
    EXPECT_FLOAT_EQ(node.transform.Scale().x, 1.5f);
    EXPECT_FLOAT_EQ(box.Get<CanvasGroup>()->Alpha(), 0.5f);
    EXPECT_FLOAT_EQ(RectTransform::Of(&box)->AnchoredPosition().x, 5);
    AdvanceAndTakeEvents(5);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 0);
    EXPECT_FLOAT_EQ(lid.transform.EulerAngles().z, 270);
    EXPECT_EQ(lid.Get<Image>()->GetColor(), (Color{1, 0, 0, 1}));
    // A clip that has ended no longer controls its objects.
    node.transform.SetScale(Vector3(7));
    AdvanceAndTakeEvents();
    EXPECT_EQ(node.transform.Scale().x, 7);
}

TEST_F(AnimatorTest, EventsToggleObjectsAndStartEffects) {
    Write("Pop.ogg", "");
    struct : AudioOutput {
        void Play(const std::filesystem::path& file) override { playedSound += file.filename(); }
        void PlayMusic(const std::filesystem::path&) override {}
        void StopMusic() override {}
        void SetVolumes(float, float) override {}
        std::string playedSound;
    } audioOutput;
    Service<AudioPlayer>().SetOutput(&audioOutput);
    Animator& animator = CreateAnimator(R"({"states": [{"name": "Burst", "events": [
        {"time": 0.5, "hide": "Egg", "show": "Glow", "play": "Glow", "sound": "Pop"},
        {"time": 1, "show": "Nothing"}, {"time": 1.5, "hide": "."}]}]})",
                                        R"(, "/Egg": {}, "/Glow": {"active": false, "/Sparks": {
        "ParticleImage": {}, "Particles": {"kinds": [{"burst": 3, "seconds": [9, 9]}]}}})");
    Node& node = animator.GetNode();
    const auto& sparks = *node.Find("Glow/Sparks")->Get<Particles>();
    AdvanceAndTakeEvents();
    EXPECT_TRUE(node.Find("Egg")->IsActive());
    AdvanceAndTakeEvents();
    EXPECT_FALSE(node.Find("Egg")->IsActive());
    EXPECT_TRUE(sparks.IsEmitting());
    EXPECT_EQ(audioOutput.playedSound, "Pop.ogg");
    const Log::Capture log;
    AdvanceAndTakeEvents();
    EXPECT_EQ(log.Count("can't find \"Nothing\""), 1);
    AdvanceAndTakeEvents();
    EXPECT_FALSE(node.IsActive());
    Service<AudioPlayer>().SetOutput(nullptr);
}

TEST_F(AnimatorTest, ActivatedObjectStartsInFirstPose) {
    Write("Pop.json", R"({
        "states": [{"name": "Still"}, {"name": "Pop", "moves": {"scale": [[0, 0], [1, 1]]}}],
        "next": [{"on": "Pop", "to": "Pop"}]
    })");
    CreateAnimator(R"({"states": [{"name": "Call", "events": [{"time": 0, "show": "Sign"}]}]})",
                   R"(, "/Sign": {"active": false, "Animator": {"controller": "Pop"}})");
    Node& signNode = *recorder->GetNode().Find("Sign");
    signNode.Get<Animator>()->SetTrigger("Pop");
    AdvanceAndTakeEvents();
    EXPECT_TRUE(signNode.IsActive());
    EXPECT_EQ(signNode.transform.Scale(), Vector3(0, 0, 1));
}

TEST_F(AnimatorTest, FirstFrameDoesNotAdvanceTriggeredClip) {
    CreateAnimator(doorController).SetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(3), ElementsAre("enter Shut", "exit Shut", "enter Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.1), ElementsAre("update Open", "SetValue(start)"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.7), ElementsAre("update Open", "SetValue(trigger:creak)"));
}

TEST_F(AnimatorTest, LayersPlayInParallel) {
    Animator& animator = CreateAnimator(R"({
        "states": [{"name": "Rest", "moves": {"x": [[0, 0], [1, 10]]}}],
        "layers": [{"states": [
            {"name": "Still"},
            {"name": "Attack", "kind": "Attack01", "speedBy": "haste",
             "events": [{"time": 0.5, "call": "Hit", "with": 3}],
             "moves": {"x": [[0, 0], [1, 100]], "y": [[0, 0], [1, 100]]}}],
            "next": [{"on": "play", "to": "Attack"}]}]
    })");
    const RectTransform& rect = *RectTransform::Of(&animator.GetNode());
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Rest", "enter Still"));
    animator.SetTrigger("play");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Rest", "exit Still", "enter Attack"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.25), ElementsAre("update Rest", "update Attack"));
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().x, 25);
    animator.SetParameter("haste", 2);
    animator.SetLayerWeight(1, 0);
    EXPECT_THAT(AdvanceAndTakeEvents(0.125), ElementsAre("update Rest", "update Attack", "Hit(3)"));
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().x, 8.75f);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 25);
    animator.SetSpeed(0);
    animator.SetLayerWeight(1, 1);
    AdvanceAndTakeEvents();
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().x, 50);
}

TEST_F(AnimatorTest, OnlyRealTimeAnimatorsRunWhilePaused) {
    Service<Clock>().SetTimeScale(0);
    Animator& animator = CreateAnimator(doorController);
    AdvanceAndTakeEvents();
    animator.SetTrigger("Open");
    AdvanceAndTakeEvents();
    for (int i = 0; i < 5; ++i) EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open"));
    Write("Still.json", R"({"Animator": {"controller": "Test motion", "realTime": true}})");
    auto& moving = *CreateFromTemplate("Still", &canvas).Get<Animator>();
    subscription =
        moving.StateUpdated.Subscribe([this](const auto& event) { recorder->OnStateEvent(event); });
    moving.Play("Open");
    AdvanceAndTakeEvents(), AdvanceAndTakeEvents(), AdvanceAndTakeEvents();
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Open", "enter Shut"));
}

TEST_F(AnimatorTest, ButtonStatesTriggerAnimations) {
    Write("Press.json", R"({
        "states": [{"name": "Normal"}, {"name": "Lit"}, {"name": "Pressed"}, {"name": "Off"}],
        "next": [{"on": "Normal", "to": "Normal"}, {"on": "Highlighted", "to": "Lit"},
                 {"on": "Down", "to": "Pressed"}, {"on": "Disabled", "to": "Off"}]
    })");
    Node& node = Load(R"({
        "size": [100, 100], "Image": {},
        "Button": {"transition": "animation", "animationTriggers": {"pressedTrigger": "Down"}},
        "Animator": {"controller": "Press"}
    })");
    std::string stateName;
    const auto stateSubscription = node.Get<Animator>()->StateUpdated.Subscribe(
        [&](const auto& event) { stateName = event.state.name; });
    const auto getStateAfterDelay = [&] {
        app.RunFor(0.1);
        return stateName;
    };
    auto& button = *node.Get<Button>();
    EXPECT_EQ(getStateAfterDelay(), "Normal");
    Finger finger;
    finger.Press({352, 627});
    EXPECT_EQ(getStateAfterDelay(), "Pressed");
    finger.MoveTo({352, 900});
    EXPECT_EQ(getStateAfterDelay(), "Lit");
    finger.Release();
    EXPECT_EQ(getStateAfterDelay(), "Normal");
    button.SetInteractable(false);
    EXPECT_EQ(getStateAfterDelay(), "Off");
    // This also works if the animator is activated after the button.
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(getStateAfterDelay(), "Off");
}

TEST_F(AnimatorTest, ControllerErrorsIncludeTheirLocation) {
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {R"({"states": []})", "Test motion.json: a layer needs at least one state"},
        {R"({"states": [{"name": "A", "next": [{"to": "B"}]}]})", "A: unknown state \"B\""},
        {R"({"states": [{"name": "A", "loop": true}]})", "A: a looping state needs a length"},
        {R"({"states": [{"name": "A", "moves": {"/B": {"scael": [[0, 1]]}}}]})",
         "B.scael: unknown value; expected one of color, position, rotation, alpha"},
        {R"({"states": [{"name": "A", "moves": {"x": [[1, 0], [1, 2]]}}]})",
         "the times must be in ascending order"},
        {R"({"states": [{"name": "A", "moves": {"x": []}}]})",
         "a track needs at least one keyframe"},
    };
    for (const auto& [text, message] : cases) {
        try {
            CreateAnimator(text);
            ADD_FAILURE() << "accepted: " << text;
        } catch (const MalformedDataError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(message));
        }
    }
    const Log::Capture log;
    CreateAnimator(R"({"states": [{"name": "A", "moves": {"/B": {"x": [[0, 1]]}}}]})");
    AdvanceAndTakeEvents();
    EXPECT_EQ(log.Count("\"A\" of \"Test\" can't find x of \"B\""), 1);
}

}  // namespace
}  // namespace ruvo::host
