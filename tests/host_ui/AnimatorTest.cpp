#include <gmock/gmock.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "host/device/Sounds.h"
#include "host/motion/Animator.h"
#include "host/motion/Particles.h"
#include "host/time/Clock.h"
#include "host/ui/Selectable.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;

/// Records an animator's reports and events in order.
struct AnimatorRecorder : Component {
    void OnMessage(std::string_view message, const std::any& argument) override {
        const auto* const number = std::any_cast<int32_t>(&argument);
        told.push_back(std::string(message) + "(" +
                       (number ? std::to_string(*number) : std::any_cast<std::string>(argument)) +
                       ")");
    }
    void Hear(const Animator::StateEvent& report) {
        const char* const kinds[] = {"enter ", "update ", "exit "};
        told.push_back(kinds[static_cast<int>(report.kind)] + report.state.name +
                       (report.isRestart ? " again" : ""));
    }
    std::vector<std::string> Take() { return std::exchange(told, {}); }

    std::vector<std::string> told;
};

/// A fixture in which frames last half a second by default.
struct AnimatorFiles : TemplateFiles {
    Animator& Make(std::string_view controller, std::string_view children = "") {
        Write("Test motion.json", controller);
        Node& node = Load(R"({"size": [100, 100], "Animator": {"controller": "Test motion"})" +
                          std::string(children) + "}");
        auto& animator = *node.Get<Animator>();
        recorder = &node.Add<AnimatorRecorder>();
        hearing =
            animator.StateUpdated.Subscribe([this](const auto& report) { recorder->Hear(report); });
        return animator;
    }
    std::vector<std::string> Frame(double seconds = 0.5) {
        app.AdvanceFrame(seconds);
        return recorder->Take();
    }

    AnimatorRecorder* recorder = nullptr;
    Subscription hearing;
};

constexpr const char* door = R"({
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

TEST_F(AnimatorFiles, StateChangesAreReportedInOrder) {
    Animator& animator = Make(door);
    EXPECT_THAT(Frame(), ElementsAre("enter Shut"));
    animator.SetTrigger("Open");
    animator.SetParameter("locked", true);
    EXPECT_THAT(Frame(), ElementsAre("update Shut"));
    // The trigger stays set until the transition is possible.
    animator.SetParameter("locked", false);
    EXPECT_THAT(Frame(), ElementsAre("exit Shut", "enter Open", "SetValue(start)"));
    EXPECT_THAT(Frame(), ElementsAre("update Open"));
    EXPECT_THAT(Frame(), ElementsAre("update Open", "SetValue(trigger:creak)"));
    EXPECT_THAT(Frame(), ElementsAre("SetValue(complete)", "exit Open", "enter Shut"));
    EXPECT_THAT(Frame(), ElementsAre("update Shut"));

    animator.SetTrigger("Slam");
    EXPECT_THAT(Frame(), ElementsAre("exit Shut again", "enter Shut again"));
    animator.SetTrigger("Open");
    animator.ResetTrigger("Open");
    EXPECT_THAT(Frame(), ElementsAre("update Shut"));
    animator.SetParameter("wind", 3);
    EXPECT_THAT(Frame(), ElementsAre("exit Shut", "enter Wind"));
    // The clip loops twice within this frame.
    EXPECT_THAT(Frame(), ElementsAre("update Wind", "Blow()", "Blow()"));
}

TEST_F(AnimatorFiles, PlayingCurrentStateRestartsIt) {
    Animator& animator = Make(door);
    Frame();
    animator.Play("Open", 0.4f);
    EXPECT_THAT(Frame(), ElementsAre("exit Shut", "enter Open"));
    EXPECT_THAT(Frame(0.2), ElementsAre("update Open", "SetValue(trigger:creak)"));
    animator.Play("Open", 0.4f);
    EXPECT_THAT(recorder->Take(), ElementsAre());
    EXPECT_THAT(Frame(), ElementsAre("exit Open again", "enter Open again"));
    EXPECT_THAT(Frame(0.2), ElementsAre("update Open", "SetValue(trigger:creak)"));
    animator.Play("Nowhere");
    EXPECT_THAT(Frame(0.1), ElementsAre("update Open"));
}

TEST_F(AnimatorFiles, RemainingTimeCarriesOverToNextClip) {
    Animator& animator = Make(R"({
        "states": [{"name": "Tick", "length": 0.25, "next": [{"to": "Tock"}]},
                   {"name": "Tock", "length": 0.25, "next": [{"to": "Tick"}],
                    "events": [{"time": 0, "call": "Hear"}]}],
        "next": [{"on": "Again", "to": "Tick"}]
    })");
    Frame();
    int clips = 0;
    const auto counting = animator.StateUpdated.Subscribe(
        [&](const auto& report) { clips += report.kind == Animator::StateEvent::Kind::Exit; });
    for (int i = 0; i < 100; ++i) Frame(0.1);
    EXPECT_EQ(clips, 40);

    animator.SetTrigger("Again");
    EXPECT_THAT(Frame(0.2), ElementsAre("exit Tick again", "enter Tick again"));
    EXPECT_THAT(Frame(0.6),
                ElementsAre("exit Tick", "enter Tock", "Hear()", "exit Tock", "enter Tick"))
        << "a long frame can contain several clips";
}

TEST_F(AnimatorFiles, OnlyDeactivationResetsToEntryState) {
    Animator& animator = Make(door);
    Frame();
    animator.Play("Open");
    Frame();
    animator.SetEnabled(false);
    EXPECT_THAT(Frame(), ElementsAre());
    animator.SetEnabled(true);
    EXPECT_THAT(Frame(), ElementsAre("update Open"));

    animator.GetNode().SetActive(false);
    animator.SetTrigger("Open");
    EXPECT_THAT(Frame(), ElementsAre());
    animator.GetNode().SetActive(true);
    EXPECT_THAT(Frame(), ElementsAre("enter Shut", "exit Shut", "enter Open"));
    EXPECT_THAT(Frame(), ElementsAre("update Open", "SetValue(start)"));
}

TEST_F(AnimatorFiles, ListenerMayDestroyAnimatorAtAnyEvent) {
    struct Ender : Component {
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
        Animator& animator = Make(door);
        auto& ender = animator.GetNode().Add<Ender>();
        ender.left = last;
        const auto ending = animator.StateUpdated.Subscribe([&](const auto&) { ender.End(); });
        animator.SetTrigger("Open");
        const Ref<Animator> alive = &animator;
        for (int i = 0; i < 9 && alive; ++i) app.AdvanceFrame(0.5);
        EXPECT_FALSE(alive) << last;
    }
}

TEST_F(AnimatorFiles, ClipsAnimateChildObjects) {
    Animator& animator = Make(R"({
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
    Frame();
    EXPECT_EQ(lid.Get<Image>()->GetColor(), (Color{0, 0, 0, 1}));
    Frame();
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 20);
    // The clip starts from the current scale and alpha.
    EXPECT_FLOAT_EQ(node.transform.Scale().x, 1.5f);
    EXPECT_FLOAT_EQ(box.Get<CanvasGroup>()->Alpha(), 0.5f);
    EXPECT_FLOAT_EQ(RectTransform::Of(&box)->AnchoredPosition().x, 5);
    Frame(5);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 0);
    EXPECT_FLOAT_EQ(lid.transform.EulerAngles().z, 270);
    EXPECT_EQ(lid.Get<Image>()->GetColor(), (Color{1, 0, 0, 1}));
    // A clip that has ended no longer controls its objects.
    node.transform.SetScale(Vector3(7));
    Frame();
    EXPECT_EQ(node.transform.Scale().x, 7);
}

TEST_F(AnimatorFiles, EventsToggleObjectsAndStartEffects) {
    Write("Pop.ogg", "");
    struct : AudioOutput {
        void Play(const std::filesystem::path& file) override { heard += file.filename(); }
        void PlayMusic(const std::filesystem::path&) override {}
        void StopMusic() override {}
        void SetVolumes(float, float) override {}
        std::string heard;
    } loudspeaker;
    Service<Sounds>().SetOutput(&loudspeaker);
    Animator& animator = Make(R"({"states": [{"name": "Burst", "events": [
        {"time": 0.5, "hide": "Egg", "show": "Glow", "play": "Glow", "sound": "Pop"},
        {"time": 1, "show": "Nothing"}, {"time": 1.5, "hide": "."}]}]})",
                              R"(, "/Egg": {}, "/Glow": {"active": false, "/Sparks": {
        "ParticleImage": {}, "Particles": {"kinds": [{"burst": 3, "seconds": [9, 9]}]}}})");
    Node& node = animator.GetNode();
    const auto& sparks = *node.Find("Glow/Sparks")->Get<Particles>();
    Frame();
    EXPECT_TRUE(node.Find("Egg")->IsActive());
    Frame();
    EXPECT_FALSE(node.Find("Egg")->IsActive());
    EXPECT_TRUE(sparks.IsEmitting());
    EXPECT_EQ(loudspeaker.heard, "Pop.ogg");
    const Log::Capture log;
    Frame();
    EXPECT_EQ(log.Count("can't find \"Nothing\""), 1);
    Frame();
    EXPECT_FALSE(node.IsActive());
    Service<Sounds>().SetOutput(nullptr);
}

TEST_F(AnimatorFiles, ActivatedObjectStartsInFirstPose) {
    Write("Pop.json", R"({
        "states": [{"name": "Still"}, {"name": "Pop", "moves": {"scale": [[0, 0], [1, 1]]}}],
        "next": [{"on": "Pop", "to": "Pop"}]
    })");
    Make(R"({"states": [{"name": "Call", "events": [{"time": 0, "show": "Sign"}]}]})",
         R"(, "/Sign": {"active": false, "Animator": {"controller": "Pop"}})");
    Node& sign = *recorder->GetNode().Find("Sign");
    sign.Get<Animator>()->SetTrigger("Pop");
    Frame();
    EXPECT_TRUE(sign.IsActive());
    EXPECT_EQ(sign.transform.Scale(), Vector3(0, 0, 1));
}

TEST_F(AnimatorFiles, FirstFrameDoesNotAdvanceTriggeredClip) {
    Make(door).SetTrigger("Open");
    EXPECT_THAT(Frame(3), ElementsAre("enter Shut", "exit Shut", "enter Open"));
    EXPECT_THAT(Frame(0.1), ElementsAre("update Open", "SetValue(start)"));
    EXPECT_THAT(Frame(0.7), ElementsAre("update Open", "SetValue(trigger:creak)"));
}

TEST_F(AnimatorFiles, LayersPlayInParallel) {
    Animator& animator = Make(R"({
        "states": [{"name": "Rest", "moves": {"x": [[0, 0], [1, 10]]}}],
        "layers": [{"states": [
            {"name": "Still"},
            {"name": "Attack", "kind": "Attack01", "speedBy": "haste",
             "events": [{"time": 0.5, "call": "Hit", "with": 3}],
             "moves": {"x": [[0, 0], [1, 100]], "y": [[0, 0], [1, 100]]}}],
            "next": [{"on": "play", "to": "Attack"}]}]
    })");
    const RectTransform& rect = *RectTransform::Of(&animator.GetNode());
    EXPECT_THAT(Frame(), ElementsAre("enter Rest", "enter Still"));
    animator.SetTrigger("play");
    EXPECT_THAT(Frame(), ElementsAre("update Rest", "exit Still", "enter Attack"));
    EXPECT_THAT(Frame(0.25), ElementsAre("update Rest", "update Attack"));
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().x, 25);
    animator.SetParameter("haste", 2);
    animator.SetLayerWeight(1, 0);
    EXPECT_THAT(Frame(0.125), ElementsAre("update Rest", "update Attack", "Hit(3)"));
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().x, 8.75f);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 25);
    animator.SetSpeed(0);
    animator.SetLayerWeight(1, 1);
    Frame();
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().x, 50);
}

TEST_F(AnimatorFiles, OnlyRealTimeAnimatorsRunWhilePaused) {
    Service<Clock>().SetTimeScale(0);
    Animator& animator = Make(door);
    Frame();
    animator.SetTrigger("Open");
    Frame();
    for (int i = 0; i < 5; ++i) EXPECT_THAT(Frame(), ElementsAre("update Open"));
    Write("Still.json", R"({"Animator": {"controller": "Test motion", "realTime": true}})");
    auto& moving = *CreateFromTemplate("Still", &canvas).Get<Animator>();
    hearing = moving.StateUpdated.Subscribe([this](const auto& report) { recorder->Hear(report); });
    moving.Play("Open");
    Frame(), Frame(), Frame();
    EXPECT_THAT(Frame(), ElementsAre("exit Open", "enter Shut"));
}

TEST_F(AnimatorFiles, ButtonStatesTriggerAnimations) {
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
    std::string shown;
    const auto hear = node.Get<Animator>()->StateUpdated.Subscribe(
        [&](const auto& report) { shown = report.state.name; });
    const auto frames = [&] {
        app.RunFor(0.1);
        return shown;
    };
    auto& button = *node.Get<Button>();
    EXPECT_EQ(frames(), "Normal");
    Finger finger;
    finger.Press({352, 627});
    EXPECT_EQ(frames(), "Pressed");
    finger.MoveTo({352, 900});
    EXPECT_EQ(frames(), "Lit");
    finger.Release();
    EXPECT_EQ(frames(), "Normal");
    button.SetInteractable(false);
    EXPECT_EQ(frames(), "Off");
    // This also works if the animator is activated after the button.
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(frames(), "Off");
}

TEST_F(AnimatorFiles, ControllerErrorsNameTheirLocation) {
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
            Make(text);
            ADD_FAILURE() << "accepted: " << text;
        } catch (const MalformedDataError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(message));
        }
    }
    const Log::Capture log;
    Make(R"({"states": [{"name": "A", "moves": {"/B": {"x": [[0, 1]]}}}]})");
    Frame();
    EXPECT_EQ(log.Count("\"A\" of \"Test\" can't find x of \"B\""), 1);
}

}  // namespace
}  // namespace ruvo::host
