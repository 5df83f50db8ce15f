#include <gmock/gmock.h>

#include <algorithm>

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

/// Records an animator's state events and messages in order, e.g. "enter Open" and "Play(creak)".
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

struct SoundRecorder : AudioOutput {
    SoundRecorder() { Service<AudioPlayer>().SetOutput(this); }
    ~SoundRecorder() override { Service<AudioPlayer>().SetOutput(nullptr); }
    void Play(const std::filesystem::path& file) override { files.push_back(file.filename()); }
    void PlayMusic(const std::filesystem::path&) override {}
    void StopMusic() override {}
    void SetVolumes(float, float) override {}

    std::vector<std::string> files;
};

/// A fixture in which frames last half a second by default.
struct AnimatorTest : TemplateFiles {
    /// Creates an object named "Test" with an animator and, optionally, child objects.
    Animator& CreateAnimator(std::string_view controller, std::string_view children = "") {
        Write("Test motion.json", controller);
        Node& node = Load(R"({"size": [100, 100], "Animator": {"controller": "Test motion"})" +
                          std::string(children.empty() ? "" : ", ") + std::string(children) + "}");
        return Record(*node.Get<Animator>());
    }
    Animator& Record(Animator& animator) {
        recorder = &animator.GetNode().Add<AnimatorRecorder>();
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

/// A door that shuts by itself after 1.5 seconds.
constexpr const char* doorController = R"({
    "states": [
        {"name": "Shut", "next": [{"on": "Open", "if": {"locked": false}, "to": "Open"}]},
        {"name": "Open", "length": 1.5,
         "events": [{"time": 1.5, "call": "Play", "with": "thud"},
                    {"time": 0, "call": "Play", "with": "click"},
                    {"time": 0.7, "call": "Play", "with": "creak"}],
         "next": [{"to": "Shut"}]},
        {"name": "Rattle", "loop": true, "events": [{"time": 0.2, "call": "Knock"}]}
    ],
    "next": [{"if": {"wind": 3}, "to": "Rattle"}, {"on": "Slam", "to": "Shut"}]
})";

/// A fixture with a door that is shut.
struct DoorAnimator : AnimatorTest {
    DoorAnimator() { EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Shut")); }

    Animator& door = CreateAnimator(doorController);
};

TEST_F(DoorAnimator, StateChangesAndMessagesAreReportedInOrder) {
    door.SetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Open", "Play(click)"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open", "Play(creak)"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("Play(thud)", "exit Open", "enter Shut"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Shut"))
        << "the trigger must open the door only once";
}

TEST_F(DoorAnimator, TriggerWaitsUntilTransitionIsPossible) {
    door.SetTrigger("Open");
    door.SetParameter("locked", true);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Shut"));

    door.SetParameter("locked", false);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Open", "Play(click)"));
}

TEST_F(DoorAnimator, TriggerCanBeReset) {
    door.SetTrigger("Open");
    door.ResetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Shut"));
}

TEST_F(DoorAnimator, TriggerCanRestartActiveState) {
    door.SetTrigger("Slam");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut again", "enter Shut again"));
}

TEST_F(DoorAnimator, LoopingStateRepeatsItsMessages) {
    door.SetParameter("wind", 3);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Rattle"));
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Rattle", "Knock()", "Knock()"))
        << "half a second contains two loops of 0.2 s";
}

TEST_F(DoorAnimator, PlayStartsOrRestartsStateAtGivenProgress) {
    // The door creaks after 0.7 s. 40% of its 1.5 s are 0.6 s.
    constexpr float shortlyBeforeCreak = 0.4f;
    door.Play("Open", shortlyBeforeCreak);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.2), ElementsAre("update Open", "Play(creak)"));

    door.Play("Open", shortlyBeforeCreak);
    EXPECT_THAT(recorder->TakeEvents(), ElementsAre()) << "the state changes in the next frame";
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Open again", "enter Open again"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.2), ElementsAre("update Open", "Play(creak)"));
}

TEST_F(DoorAnimator, PlayIgnoresUnknownState) {
    door.Play("Nowhere");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Shut"));
}

constexpr const char* clockController = R"({
    "states": [{"name": "Tick", "length": 0.25, "next": [{"to": "Tock"}]},
               {"name": "Tock", "length": 0.25, "next": [{"to": "Tick"}],
                "events": [{"time": 0, "call": "Hear"}]}]
})";

TEST_F(AnimatorTest, RemainingTimeCarriesOverToNextClip) {
    CreateAnimator(clockController);
    app.AdvanceFrame();
    for (int i = 0; i < 100; ++i) app.AdvanceFrame(0.1);
    EXPECT_EQ(std::ranges::count(recorder->events, "exit Tick"), 20) << "10 s contain 20 ticks";
    EXPECT_EQ(std::ranges::count(recorder->events, "exit Tock"), 20);
}

TEST_F(AnimatorTest, LongFrameCanContainSeveralClips) {
    CreateAnimator(clockController);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Tick"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.6),
                ElementsAre("exit Tick", "enter Tock", "Hear()", "exit Tock", "enter Tick"));
}

TEST_F(DoorAnimator, DisabledAnimatorKeepsItsState) {
    door.Play("Open");
    AdvanceAndTakeEvents();

    door.SetEnabled(false);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre());
    door.SetEnabled(true);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open"));
}

TEST_F(DoorAnimator, ReactivatedObjectRestartsInEntryState) {
    door.Play("Open");
    AdvanceAndTakeEvents();

    door.GetNode().SetActive(false);
    door.SetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre());
    door.GetNode().SetActive(true);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Shut", "exit Shut", "enter Open"))
        << "the trigger must still be set";
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Open", "Play(click)"));
}

TEST_F(AnimatorTest, FirstFrameDoesNotAdvanceTriggeredClip) {
    CreateAnimator(doorController).SetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(3), ElementsAre("enter Shut", "exit Shut", "enter Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.1), ElementsAre("update Open", "Play(click)"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.7), ElementsAre("update Open", "Play(creak)"));
}

TEST_F(AnimatorTest, ListenersMayDestroyAnimatorDuringAnyEvent) {
    struct AnimatorDestroyer : Component {
        void OnMessage(std::string_view, const std::any&) override { CountEvent(); }
        void CountEvent() {
            if (--remainingEvents != 0) return;
            // Reactivation also resets the animator's state.
            GetNode().SetActive(false);
            GetNode().SetActive(true);
            GetNode().DestroyImmediate();
        }
        int remainingEvents = 0;
    };
    // The events of a door that opens and shuts again. Mistakes cause a crash or a sanitizer error.
    constexpr int eventCount = 11;
    for (int lastEvent = 1; lastEvent <= eventCount; ++lastEvent) {
        Animator& door = CreateAnimator(doorController);
        auto& destroyer = door.GetNode().Add<AnimatorDestroyer>();
        destroyer.remainingEvents = lastEvent;
        const auto eventSubscription =
            door.StateUpdated.Subscribe([&](const auto&) { destroyer.CountEvent(); });
        const Ref<Animator> doorRef = &door;
        door.SetTrigger("Open");
        for (int frame = 0; frame < 5; ++frame) app.AdvanceFrame(0.5);
        EXPECT_FALSE(doorRef) << "event " << lastEvent << " wasn't reported";
    }
}

TEST_F(AnimatorTest, ClipsAnimateObjectAndItsChildren) {
    constexpr const char* controller = R"({
        "states": [{
            "name": "Hop",
            "moves": {
                "y": [[0, 0], [1, 40], [2, 0]], "scale": [[2, 3]],
                "/Box": {"alpha": [[1, 0]], "x": [[0, 0], [1, 8, 0, 0], [2, 8]]},
                "/Box/Lid": {"turn": [[0, 0], [2, -90]], "color": [[0, "#000000"], [2, "#ff0000"]]}
            }
        }]
    })";
    constexpr const char* children = R"("/Box": {"CanvasGroup": {}, "/Lid": {"Image": {}}})";
    const Node& node = CreateAnimator(controller, children).GetNode();
    const RectTransform& rect = *RectTransform::Of(&node);
    const Node& box = *node.Find("Box");
    const Node& lid = *box.Find("Lid");
    constexpr Color black{0, 0, 0}, red{1, 0, 0};

    AdvanceAndTakeEvents();
    EXPECT_EQ(lid.Get<Image>()->GetColor(), black) << "the clip starts in the first frame";

    // After half a second. Without a keyframe at time 0, a track starts at the current value.
    AdvanceAndTakeEvents();
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 20);
    EXPECT_FLOAT_EQ(node.transform.Scale().x, 1.5f) << "from 1 to 3 within 2 s";
    EXPECT_FLOAT_EQ(box.Get<CanvasGroup>()->Alpha(), 0.5f) << "from 1 to 0 within 1 s";
    EXPECT_FLOAT_EQ(RectTransform::Of(&box)->AnchoredPosition().x, 5)
        << "more than half of 8, because the curve is flat at its second keyframe";

    // After the clip has ended.
    AdvanceAndTakeEvents(5);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 0);
    EXPECT_FLOAT_EQ(lid.transform.EulerAngles().z, 360 - 90);
    EXPECT_EQ(lid.Get<Image>()->GetColor(), red);
}

TEST_F(AnimatorTest, FinishedClipNoLongerControlsObject) {
    const Animator& animator =
        CreateAnimator(R"({"states": [{"name": "Grow", "moves": {"scale": [[1, 3]]}}]})");
    AdvanceAndTakeEvents();
    AdvanceAndTakeEvents(5);

    Transform& transform = animator.GetNode().transform;
    transform.SetScale(Vector3(7));
    AdvanceAndTakeEvents();
    EXPECT_EQ(transform.Scale().x, 7);
}

TEST_F(AnimatorTest, EventsToggleObjectsAndStartEffects) {
    const SoundRecorder sounds;
    Write("Pop.ogg", "");
    constexpr const char* controller = R"({
        "states": [{"name": "Hatch", "events": [
            {"time": 0.5, "hide": "Egg", "show": "Glow", "play": "Glow", "sound": "Pop"},
            {"time": 1, "hide": "."}
        ]}]
    })";
    constexpr const char* children =
        R"("/Egg": {}, "/Glow": {"active": false, "/Sparks": {"Particles": {}}})";
    const Node& node = CreateAnimator(controller, children).GetNode();
    const Node& egg = *node.Find("Egg");
    AdvanceAndTakeEvents();
    EXPECT_TRUE(egg.IsActive());

    AdvanceAndTakeEvents();
    EXPECT_FALSE(egg.IsActive());
    EXPECT_TRUE(node.Find("Glow/Sparks")->Get<Particles>()->IsEmitting());
    EXPECT_THAT(sounds.files, ElementsAre("Pop.ogg"));

    AdvanceAndTakeEvents();
    EXPECT_FALSE(node.IsActive());
}

TEST_F(AnimatorTest, ActivatedObjectStartsInFirstPose) {
    Write("Pop.json", R"({
        "states": [{"name": "Still"}, {"name": "Pop", "moves": {"scale": [[0, 0], [1, 1]]}}],
        "next": [{"on": "Pop", "to": "Pop"}]
    })");
    CreateAnimator(R"({"states": [{"name": "Call", "events": [{"time": 0, "show": "Sign"}]}]})",
                   R"("/Sign": {"active": false, "Animator": {"controller": "Pop"}})");
    Node& sign = *recorder->GetNode().Find("Sign");
    sign.Get<Animator>()->SetTrigger("Pop");

    AdvanceAndTakeEvents();

    EXPECT_TRUE(sign.IsActive());
    EXPECT_EQ(sign.transform.Scale(), Vector3(0, 0, 1)) << "it must not appear at full size first";
}

/// A fixture with an object that rests on its first layer, and has just begun to attack on its
/// second one.
struct LayeredAnimator : AnimatorTest {
    LayeredAnimator() {
        EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Rest", "enter Still"));
        animator.SetTrigger("attack");
        EXPECT_THAT(AdvanceAndTakeEvents(0.25),
                    ElementsAre("update Rest", "exit Still", "enter Attack"));
    }
    Vector2 GetPosition() const {
        return RectTransform::Of(&animator.GetNode())->AnchoredPosition();
    }

    static constexpr int attackLayer = 1;
    Animator& animator = CreateAnimator(R"({
        "states": [{"name": "Rest", "moves": {"x": [[0, 0], [1, 10]]}}],
        "layers": [{
            "states": [
                {"name": "Still"},
                {"name": "Attack", "speedBy": "haste",
                 "events": [{"time": 0.5, "call": "Hit", "with": 3}],
                 "moves": {"x": [[0, 0], [1, 100]], "y": [[0, 0], [1, 100]]}}
            ],
            "next": [{"on": "attack", "to": "Attack"}]
        }]
    })");
};

TEST_F(LayeredAnimator, LaterLayerOverridesFirst) {
    EXPECT_THAT(AdvanceAndTakeEvents(0.25), ElementsAre("update Rest", "update Attack"));
    ExpectNear(GetPosition(), {25, 25});
}

TEST_F(LayeredAnimator, LayerWithoutWeightContinuesButMovesNothing) {
    AdvanceAndTakeEvents(0.25);
    animator.SetLayerWeight(attackLayer, 0);
    EXPECT_THAT(AdvanceAndTakeEvents(0.25), ElementsAre("update Rest", "update Attack", "Hit(3)"));
    // The first layer, which has played for 0.75 s, moves the object along the x axis.
    ExpectNear(GetPosition(), {7.5f, 25});

    animator.SetLayerWeight(attackLayer, 1);
    AdvanceAndTakeEvents(0.25);
    ExpectNear(GetPosition(), {75, 75});
}

TEST_F(LayeredAnimator, ParameterMultipliesOnlySpeedOfItsState) {
    AdvanceAndTakeEvents(0.25);
    animator.SetParameter("haste", 2);
    EXPECT_THAT(AdvanceAndTakeEvents(0.25), ElementsAre("update Rest", "update Attack", "Hit(3)"));
    // The attack has played for 0.25 s at normal speed, and for 0.25 s at double speed.
    ExpectNear(GetPosition(), {75, 75});

    // The first layer has played for 0.875 s at normal speed.
    animator.SetLayerWeight(attackLayer, 0);
    AdvanceAndTakeEvents(0.125);
    ExpectNear(GetPosition(), {8.75f, 75});
}

TEST_F(LayeredAnimator, SpeedZeroStopsTimeButNotWeightChanges) {
    AdvanceAndTakeEvents(0.25);
    animator.SetSpeed(0);
    AdvanceAndTakeEvents();
    ExpectNear(GetPosition(), {25, 25});

    // The first layer has played for 0.5 s.
    animator.SetLayerWeight(attackLayer, 0);
    AdvanceAndTakeEvents();
    ExpectNear(GetPosition(), {5, 25});
}

TEST_F(AnimatorTest, StatesStartButDoNotAdvanceWhileGameIsPaused) {
    Service<Clock>().SetTimeScale(0);
    Animator& door = CreateAnimator(doorController);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Shut"));
    door.SetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Open", "Play(click)"));
    EXPECT_THAT(AdvanceAndTakeEvents(5), ElementsAre("update Open"));
}

TEST_F(AnimatorTest, RealTimeAnimatorRunsWhileGameIsPaused) {
    Service<Clock>().SetTimeScale(0);
    Write("Door.json", doorController);
    Node& node = Load(R"({"Animator": {"controller": "Door", "realTime": true}})");
    Record(*node.Get<Animator>()).Play("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Open", "Play(click)"));
    EXPECT_THAT(AdvanceAndTakeEvents(1.5),
                ElementsAre("Play(creak)", "Play(thud)", "exit Open", "enter Shut"));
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
    EXPECT_EQ(getStateAfterDelay(), "Normal");

    Finger finger;
    finger.Press(Finger::GetCenter(node));
    EXPECT_EQ(getStateAfterDelay(), "Pressed");
    finger.MoveBy({0, 200});
    EXPECT_EQ(getStateAfterDelay(), "Lit") << "the finger is still down, but beside the button";
    finger.Release();
    EXPECT_EQ(getStateAfterDelay(), "Normal");

    node.Get<Button>()->SetInteractable(false);
    EXPECT_EQ(getStateAfterDelay(), "Off");
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(getStateAfterDelay(), "Off") << "although the animator is activated after the button";
}

TEST_F(AnimatorTest, ControllerErrorsIncludeTheirLocation) {
    const struct {
        const char* controller;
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
    for (const auto& [controller, message] : cases) {
        EXPECT_THAT([&] { CreateAnimator(controller); },
                    testing::ThrowsMessage<MalformedDataError>(testing::HasSubstr(message)));
    }
}

TEST_F(AnimatorTest, MissingObjectsAreLogged) {
    const Log::Capture log;
    CreateAnimator(R"({"states": [{
        "name": "A", "moves": {"/B": {"x": [[0, 1]]}}, "events": [{"time": 0, "show": "C"}]
    }]})");
    AdvanceAndTakeEvents();
    EXPECT_EQ(log.Count("\"A\" of \"Test\" can't find x of \"B\""), 1);
    EXPECT_EQ(log.Count("event of \"Test\" can't find \"C\""), 1);
}

}  // namespace
}  // namespace ruvo::host
