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

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

/// Records an animator's state events and messages in order, e.g. "enter Open" and "Play(creak)".
struct AnimatorRecorder : Component {
    void OnMessage(std::string_view message, const std::any& argument) override {
        const auto* const number = std::any_cast<int32_t>(&argument);
        Record(std::string(message) + "(" +
               (number ? std::to_string(*number) : std::any_cast<std::string>(argument)) + ")");
    }
    void OnStateEvent(const Animator::StateEvent& event) {
        const char* const kinds[] = {"enter ", "update ", "exit "};
        Record(kinds[static_cast<int>(event.kind)] + event.state.name +
               (event.isRestart ? " again" : ""));
    }
    void Record(const std::string& event) {
        events.push_back(event);
        if (event != fatalEvent) return;
        // Reactivation also resets the animator's state.
        GetNode().SetActive(false);
        GetNode().SetActive(true);
        GetNode().DestroyImmediate();
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    std::vector<std::string> events;
    /// The event during which the object is destroyed, if any.
    std::string fatalEvent;
};

/// A fixture in which frames last half a second by default.
struct AnimatorTest : OwnTemplates {
    /// Adds an animator to an object, which is named "Test".
    Animator& CreateAnimator(std::string_view controller, std::string_view object = "{}") {
        Write("Test motion.json", controller);
        Write("Pieces/object.json", object);
        Node& node = Load(R"({
            "is": "object", "size": [100, 100], "Animator": {"controller": "Test motion"}
        })");
        return Record(*node.Get<Animator>());
    }
    Animator& Record(Animator& animator) {
        recorder = &animator.GetNode().Add<AnimatorRecorder>();
        subscription = animator.StateUpdated.Subscribe(
            [this](const auto& event) { recorder->OnStateEvent(event); });
        return animator;
    }
    /// Starts to animate an object with the given keyframe tracks.
    Node& PlayTracks(const std::string& tracks, std::string_view object = "{}") {
        const std::string controller = R"({"states": [{"name": "A", "moves": )" + tracks + "}]}";
        Node& node = CreateAnimator(controller, object).GetNode();
        app.AdvanceFrame();
        return node;
    }
    /// Performs an animation event on an object.
    Node& PerformEvent(const std::string& event, std::string_view object = "{}") {
        const std::string controller = R"({"states": [{"name": "A", "events": [)" + event + "]}]}";
        Node& node = CreateAnimator(controller, object).GetNode();
        app.AdvanceFrame();
        return node;
    }
    /// Returns the error message for a controller, or an empty string if it is valid.
    std::string GetError(std::string_view controller) {
        try {
            CreateAnimator(controller);
            return "";
        } catch (const MalformedDataError& error) {
            return error.what();
        }
    }
    std::vector<std::string> AdvanceAndTakeEvents(double seconds = 0.5) {
        app.AdvanceFrame(seconds);
        return recorder->TakeEvents();
    }

    AnimatorRecorder* recorder = nullptr;
    Subscription subscription;
};

/// A door that creaks after 0.7 seconds, and shuts by itself after 1.5 seconds.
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
    EXPECT_THAT(AdvanceAndTakeEvents(0.5), ElementsAre("exit Shut", "enter Open", "Play(click)"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.5), ElementsAre("update Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.5), ElementsAre("update Open", "Play(creak)"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.5), ElementsAre("Play(thud)", "exit Open", "enter Shut"));
}

TEST_F(DoorAnimator, TriggerOpensDoorOnlyOnce) {
    door.SetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Open", "Play(click)"));
    constexpr double untilDoorShuts = 1.5;
    AdvanceAndTakeEvents(untilDoorShuts);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("update Shut"));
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
    EXPECT_THAT(AdvanceAndTakeEvents(0.5), ElementsAre("update Rattle", "Knock()", "Knock()"))
        << "half a second contains two loops of 0.2 s";
}

TEST_F(DoorAnimator, PlayStartsStateAtGivenProgress) {
    // The door creaks after 0.7 s. 40% of its 1.5 s are 0.6 s.
    constexpr float shortlyBeforeCreak = 0.4f;
    door.Play("Open", shortlyBeforeCreak);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("exit Shut", "enter Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.2), ElementsAre("update Open", "Play(creak)"));
}

TEST_F(DoorAnimator, PlayRestartsActiveStateInNextFrame) {
    door.Play("Open");
    AdvanceAndTakeEvents();
    door.Play("Open");
    EXPECT_THAT(recorder->TakeEvents(), ElementsAre());
    EXPECT_THAT(AdvanceAndTakeEvents(),
                ElementsAre("exit Open again", "enter Open again", "Play(click)"));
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

TEST_F(AnimatorTest, RemainingTimeCarriesOverToNextState) {
    CreateAnimator(clockController);
    app.AdvanceFrame();
    for (int i = 0; i < 100; ++i) app.AdvanceFrame(0.1);
    EXPECT_EQ(std::ranges::count(recorder->events, "exit Tick"), 20) << "10 s contain 20 ticks";
    EXPECT_EQ(std::ranges::count(recorder->events, "exit Tock"), 20);
}

TEST_F(AnimatorTest, LongFrameCanContainSeveralStates) {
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
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre());
    door.GetNode().SetActive(true);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Shut"));
}

TEST_F(DoorAnimator, TriggerOfInactiveObjectAppliesOnceItIsActive) {
    door.GetNode().SetActive(false);
    door.SetTrigger("Open");
    AdvanceAndTakeEvents();
    door.GetNode().SetActive(true);
    EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Shut", "exit Shut", "enter Open"));
}

TEST_F(AnimatorTest, FirstFrameDoesNotAdvanceTriggeredState) {
    CreateAnimator(doorController).SetTrigger("Open");
    EXPECT_THAT(AdvanceAndTakeEvents(3), ElementsAre("enter Shut", "exit Shut", "enter Open"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.1), ElementsAre("update Open", "Play(click)"));
    EXPECT_THAT(AdvanceAndTakeEvents(0.7), ElementsAre("update Open", "Play(creak)"));
}

TEST_F(AnimatorTest, ListenersMayDestroyAnimatorDuringAnyEvent) {
    constexpr const char* allEvents[] = {"enter Open", "Play(click)", "update Open", "Play(creak)",
                                         "Play(thud)", "exit Open",   "enter Shut",  "exit Shut"};
    for (const char* const event : allEvents) {
        SCOPED_TRACE(event);
        const Ref<Animator> door = &CreateAnimator(doorController);
        door->Play("Open");
        // Opens the door again after it has shut, so that it also leaves the state "Shut".
        door->SetTrigger("Open");
        recorder->fatalEvent = event;
        app.RunFor(2);
        EXPECT_FALSE(door) << "the listener should have destroyed the animator";
    }
}

TEST_F(AnimatorTest, TrackInterpolatesBetweenKeyframes) {
    const Node& node = PlayTracks(R"({"y": [[0, 0], [1, 40], [2, 0]]})");
    const RectTransform& rect = *RectTransform::Of(&node);
    app.AdvanceFrame(0.5);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 20);
    app.AdvanceFrame(5);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 0);
}

TEST_F(AnimatorTest, TrackCanLevelOffAtKeyframe) {
    const Node& node = PlayTracks(R"({"x": [[0, 0], {"time": 1, "value": 8, "in": 0}]})");
    app.AdvanceFrame(0.5);
    EXPECT_FLOAT_EQ(RectTransform::Of(&node)->AnchoredPosition().x, 5)
        << "a straight line would be at 4";
}

TEST_F(AnimatorTest, TrackWithoutInitialKeyframeStartsAtCurrentValue) {
    const Node& node = PlayTracks(R"({"scale": [[2, 3]]})");
    EXPECT_FLOAT_EQ(node.transform.Scale().x, 1);
    app.AdvanceFrame(1);
    EXPECT_FLOAT_EQ(node.transform.Scale().x, 2);
}

TEST_F(AnimatorTest, TracksAnimateChildren) {
    const Node& node =
        PlayTracks(R"({"/Box": {"alpha": [[1, 0]]}, "/Box/Lid": {"turn": [[0, 0], [1, -90]]}})",
                   R"({"/Box": {"CanvasGroup": {}, "/Lid": {}}})");
    app.AdvanceFrame(1);
    EXPECT_FLOAT_EQ(node.Find("Box")->Get<CanvasGroup>()->Alpha(), 0);
    EXPECT_FLOAT_EQ(node.Find("Box/Lid")->transform.EulerAngles().z, 360 - 90);
}

TEST_F(AnimatorTest, TrackStartsInFirstFrame) {
    const Node& node =
        PlayTracks(R"({"color": [[0, "#000000"], [1, "#ff0000"]]})", R"({"Image": {}})");
    constexpr Color black{0, 0, 0}, red{1, 0, 0};
    EXPECT_EQ(node.Get<Image>()->GetColor(), black);
    app.AdvanceFrame(1);
    EXPECT_EQ(node.Get<Image>()->GetColor(), red);
}

TEST_F(AnimatorTest, FinishedTrackNoLongerControlsObject) {
    Transform& transform = PlayTracks(R"({"scale": [[1, 3]]})").transform;
    app.AdvanceFrame(1);
    EXPECT_EQ(transform.Scale().x, 3);

    transform.SetScale(Vector3(7));
    app.AdvanceFrame();
    EXPECT_EQ(transform.Scale().x, 7);
}

TEST_F(AnimatorTest, EventCanReplaceObject) {
    const Node& node = PerformEvent(R"({"hide": "Egg", "show": "Chick"})",
                                    R"({"/Egg": {}, "/Chick": {"active": false}})");
    EXPECT_FALSE(node.Find("Egg")->IsActive());
    EXPECT_TRUE(node.Find("Chick")->IsActive());
}

TEST_F(AnimatorTest, EventCanHideAnimatedObject) {
    EXPECT_FALSE(PerformEvent(R"({"hide": "."})").IsActive());
}

TEST_F(AnimatorTest, EventPlaysParticlesOfShownDescendants) {
    const Node& node =
        PerformEvent(R"({"show": "Glow", "play": "Glow"})",
                     R"({"/Glow": {"active": false, "/Sparks": {"Particles": {}}}})");
    EXPECT_TRUE(node.Find("Glow/Sparks")->Get<Particles>()->IsEmitting());
}

/// Records the names of played sound files.
struct SoundRecorder : AudioOutput {
    SoundRecorder() { Service<AudioPlayer>().SetOutput(this); }
    ~SoundRecorder() override { Service<AudioPlayer>().SetOutput(nullptr); }
    void Play(const std::filesystem::path& file) override { files.push_back(file.filename()); }
    void PlayMusic(const std::filesystem::path&) override {}
    void StopMusic() override {}
    void SetVolumes(float, float) override {}
    std::vector<std::string> files;
};

TEST_F(AnimatorTest, EventPlaysSound) {
    const SoundRecorder sounds;
    Write("Pop.ogg", "");
    PerformEvent(R"({"sound": "Pop"})");
    EXPECT_THAT(sounds.files, ElementsAre("Pop.ogg"));
}

TEST_F(AnimatorTest, ObjectShownByEventStartsInItsFirstPose) {
    Write("Grow.json", R"({"states": [{"name": "Grow", "moves": {"scale": [[0, 0], [1, 1]]}}]})");
    const Node& node =
        PerformEvent(R"({"show": "Sign"})",
                     R"({"/Sign": {"active": false, "Animator": {"controller": "Grow"}}})");
    const Node& sign = *node.Find("Sign");
    EXPECT_TRUE(sign.IsActive());
    EXPECT_EQ(sign.transform.Scale().x, 0) << "it must not appear at full size";
}

TEST_F(AnimatorTest, TriggeredStateIsVisibleInFirstFrame) {
    Animator& animator = CreateAnimator(R"({
        "states": [{"name": "Still"}, {"name": "Grow", "moves": {"scale": [[0, 0], [1, 1]]}}],
        "next": [{"on": "Grow", "to": "Grow"}]
    })");
    animator.SetTrigger("Grow");
    app.AdvanceFrame();
    EXPECT_EQ(animator.GetNode().transform.Scale().x, 0);
}

/// A fixture with an object that has just begun to move in two layers, and to attack in the second.
struct LayeredAnimator : AnimatorTest {
    LayeredAnimator() {
        EXPECT_THAT(AdvanceAndTakeEvents(), ElementsAre("enter Rest", "enter Still"));
        animator.SetTrigger("attack");
        EXPECT_THAT(AdvanceAndTakeEvents(0),
                    ElementsAre("update Rest", "exit Still", "enter Attack"));
    }
    Vector2 GetPosition() const {
        return RectTransform::Of(&animator.GetNode())->AnchoredPosition();
    }
    // The positions to which the states move the object within the given time.
    static Vector2 GetRestPosition(float seconds) { return {10 * seconds, 0}; }
    static Vector2 GetAttackPosition(float seconds) { return {100 * seconds, 100 * seconds}; }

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
    app.AdvanceFrame(0.25);
    ExpectNear(GetPosition(), GetAttackPosition(0.25f));
}

TEST_F(LayeredAnimator, LayerWithoutWeightMovesNothing) {
    animator.SetLayerWeight(attackLayer, 0);
    app.AdvanceFrame(0.25);
    ExpectNear(GetPosition(), GetRestPosition(0.25f));
}

TEST_F(LayeredAnimator, LayerWithoutWeightContinues) {
    animator.SetLayerWeight(attackLayer, 0);
    EXPECT_THAT(AdvanceAndTakeEvents(0.5), ElementsAre("update Rest", "update Attack", "Hit(3)"));
    animator.SetLayerWeight(attackLayer, 1);
    app.AdvanceFrame(0.25);
    ExpectNear(GetPosition(), GetAttackPosition(0.5f + 0.25f));
}

TEST_F(LayeredAnimator, ParameterMultipliesSpeedOfState) {
    app.AdvanceFrame(0.25);
    animator.SetParameter("haste", 2);
    app.AdvanceFrame(0.25);
    ExpectNear(GetPosition(), GetAttackPosition(0.25f + 2 * 0.25f));
}

TEST_F(LayeredAnimator, SpeedParameterDoesNotAffectOtherLayers) {
    animator.SetParameter("haste", 2);
    animator.SetLayerWeight(attackLayer, 0);
    app.AdvanceFrame(0.25);
    ExpectNear(GetPosition(), GetRestPosition(0.25f));
}

TEST_F(LayeredAnimator, SpeedZeroStopsAllLayers) {
    app.AdvanceFrame(0.25);
    animator.SetSpeed(0);
    app.AdvanceFrame(0.25);
    ExpectNear(GetPosition(), GetAttackPosition(0.25f));

    // Reveals the first layer, which moves the object only along the x axis.
    animator.SetLayerWeight(attackLayer, 0);
    app.AdvanceFrame(0.25);
    EXPECT_NEAR(GetPosition().x, GetRestPosition(0.25f).x, 1e-3);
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

/// A fixture with a button whose states trigger animations of the same name. The trigger for
/// "Down" replaces the default, "Pressed".
struct AnimatedButton : OwnTemplates {
    Node& CreateButton() {
        Write("Press.json", R"({
            "states": [{"name": "Normal"}, {"name": "Highlighted"}, {"name": "Down"},
                       {"name": "Disabled"}],
            "next": [{"on": "Normal", "to": "Normal"}, {"on": "Highlighted", "to": "Highlighted"},
                     {"on": "Down", "to": "Down"}, {"on": "Disabled", "to": "Disabled"}]
        })");
        return Load(R"({
            "size": [100, 100], "Image": {}, "Animator": {"controller": "Press"},
            "Button": {"transition": "animation", "animationTriggers": {"pressedTrigger": "Down"}}
        })");
    }
    /// Returns the animation that plays after a short delay.
    std::string AdvanceAndGetAnimation() {
        app.RunFor(0.1);
        return animation;
    }

    Node& node = CreateButton();
    std::string animation;
    const Subscription stateSubscription = node.Get<Animator>()->StateUpdated.Subscribe(
        [this](const auto& event) { animation = event.state.name; });
};

TEST_F(AnimatedButton, AnimationFollowsFinger) {
    EXPECT_EQ(AdvanceAndGetAnimation(), "Normal");
    Finger finger;
    finger.Press(Finger::GetCenter(node));
    EXPECT_EQ(AdvanceAndGetAnimation(), "Down");
    finger.MoveBy({0, 200});
    EXPECT_EQ(AdvanceAndGetAnimation(), "Highlighted")
        << "a pressed button should stay highlighted while the finger is beside it";
    finger.Release();
    EXPECT_EQ(AdvanceAndGetAnimation(), "Normal");
}

TEST_F(AnimatedButton, KeepsDisabledAnimationWhenReactivated) {
    node.Get<Button>()->SetInteractable(false);
    EXPECT_EQ(AdvanceAndGetAnimation(), "Disabled");
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(AdvanceAndGetAnimation(), "Disabled")
        << "although the animator is activated after the button";
}

TEST_F(AnimatorTest, InvalidStatesAreReported) {
    EXPECT_EQ(GetError(R"({"states": []})"), "Test motion.json: a layer needs at least one state");
    EXPECT_EQ(GetError(R"({"states": [{"name": "A", "next": [{"to": "B"}]}]})"),
              "Test motion.json: A: unknown state \"B\"");
    EXPECT_EQ(GetError(R"({"states": [{"name": "A", "loop": true}]})"),
              "Test motion.json: A: a looping state needs a length");
}

TEST_F(AnimatorTest, InvalidTracksAreReported) {
    const auto getError = [this](const std::string& tracks) {
        return GetError(R"({"states": [{"moves": )" + tracks + "}]}");
    };
    const std::string place = "Test motion.json: states[0].moves.";
    EXPECT_THAT(
        getError(R"({"/B": {"scael": [[0, 1]]}})"),
        AllOf(StartsWith(place + "/B.scael: unknown value; expected one of "), HasSubstr("scale")));
    EXPECT_EQ(getError(R"({"x": [[1, 0], [1, 2]]})"),
              place + "x: the times must be in ascending order and not negative");
    EXPECT_EQ(getError(R"({"x": []})"), place + "x: a track needs at least one keyframe");
}

TEST_F(AnimatorTest, MissingObjectOfTrackIsLogged) {
    const Log::Capture log;
    PlayTracks(R"({"/B": {"x": [[0, 1]]}})");
    EXPECT_EQ(log.Count("\"A\" of \"Test\" can't find x of \"B\""), 1);
}

TEST_F(AnimatorTest, MissingObjectOfEventIsLogged) {
    const Log::Capture log;
    PerformEvent(R"({"show": "C"})");
    EXPECT_EQ(log.Count("event of \"Test\" can't find \"C\""), 1);
}

}  // namespace
}  // namespace ruvo::host
