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

/// Writes down what an animator tells in the order in which it comes.
struct Witness : Component {
    void OnMessage(std::string_view message, const std::any& argument) override {
        const auto* const number = std::any_cast<int32_t>(&argument);
        told.push_back(std::string(message) + "(" +
                       (number ? std::to_string(*number) : std::any_cast<std::string>(argument)) +
                       ")");
    }
    void Hear(const Animator::Report& report) {
        const char* const kinds[] = {"enter ", "update ", "exit "};
        told.push_back(kinds[static_cast<int>(report.kind)] + report.state.name +
                       (report.isRestart ? " again" : ""));
    }
    std::vector<std::string> Take() { return std::exchange(told, {}); }

    std::vector<std::string> told;
};

/// Frames last half a second unless a test says otherwise.
struct AnimatorFiles : TemplateFiles {
    Animator& Make(std::string_view controller, std::string_view children = "") {
        Write("Test motion.json", controller);
        Node& node = Load(R"({"size": [100, 100], "Animator": {"controller": "Test motion"})" +
                          std::string(children) + "}");
        auto& animator = *node.Get<Animator>();
        witness = &node.Add<Witness>();
        hearing =
            animator.Reported.Subscribe([this](const auto& report) { witness->Hear(report); });
        return animator;
    }
    std::vector<std::string> Frame(double seconds = 0.5) {
        app.Frame(seconds);
        return witness->Take();
    }

    Witness* witness = nullptr;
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

TEST_F(AnimatorFiles, StatesChangeAndTellInOrder) {
    Animator& animator = Make(door);
    EXPECT_THAT(Frame(), ElementsAre("enter Shut"));
    animator.SetTrigger("Open");
    animator.Set("locked", true);
    EXPECT_THAT(Frame(), ElementsAre("update Shut"));
    // The trigger has waited.
    animator.Set("locked", false);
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
    animator.Set("wind", 3);
    EXPECT_THAT(Frame(), ElementsAre("exit Shut", "enter Wind"));
    // Half a second holds the ends of two rounds.
    EXPECT_THAT(Frame(), ElementsAre("update Wind", "Blow()", "Blow()"));
}

TEST_F(AnimatorFiles, AJumpInsideAStateIsARestart) {
    Animator& animator = Make(door);
    Frame();
    animator.Play("Open", 0.4f);
    EXPECT_THAT(Frame(), ElementsAre("exit Shut", "enter Open"));
    EXPECT_THAT(Frame(0.2), ElementsAre("update Open", "SetValue(trigger:creak)"));
    animator.Play("Open", 0.4f);
    EXPECT_THAT(witness->Take(), ElementsAre());
    EXPECT_THAT(Frame(), ElementsAre("exit Open again", "enter Open again"));
    EXPECT_THAT(Frame(0.2), ElementsAre("update Open", "SetValue(trigger:creak)"));
    animator.Play("Nowhere");
    EXPECT_THAT(Frame(0.1), ElementsAre("update Open"));
}

TEST_F(AnimatorFiles, AClipGetsTheTimeThatTheLastOneLeft) {
    Animator& animator = Make(R"({
        "states": [{"name": "Tick", "length": 0.25, "next": [{"to": "Tock"}]},
                   {"name": "Tock", "length": 0.25, "next": [{"to": "Tick"}],
                    "events": [{"time": 0, "call": "Hear"}]}],
        "next": [{"on": "Again", "to": "Tick"}]
    })");
    Frame();
    int clips = 0;
    const auto counting = animator.Reported.Subscribe(
        [&](const auto& report) { clips += report.kind == Animator::Report::Kind::Exit; });
    for (int i = 0; i < 100; ++i) Frame(0.1);
    EXPECT_EQ(clips, 40);

    animator.SetTrigger("Again");
    EXPECT_THAT(Frame(0.2), ElementsAre("exit Tick again", "enter Tick again"));
    EXPECT_THAT(Frame(0.6),
                ElementsAre("exit Tick", "enter Tock", "Hear()", "exit Tock", "enter Tick"))
        << "a long frame holds whole clips";
}

TEST_F(AnimatorFiles, OnlyInactivityLeadsBackToTheEntryState) {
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

TEST_F(AnimatorFiles, AListenerMayEndTheAnimatorAtAnyReport) {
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
    // Which report or event of the way from the start to the end of "Open" is the last.
    for (int last = 1; last < 12; ++last) {
        Animator& animator = Make(door);
        auto& ender = animator.GetNode().Add<Ender>();
        ender.left = last;
        const auto ending = animator.Reported.Subscribe([&](const auto&) { ender.End(); });
        animator.SetTrigger("Open");
        const Ref<Animator> alive = &animator;
        for (int i = 0; i < 9 && alive; ++i) app.Frame(0.5);
        EXPECT_FALSE(alive) << last;
    }
}

TEST_F(AnimatorFiles, ClipsMoveWhatIsBelow) {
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
    // It begins with the scale and the alpha that were there.
    EXPECT_FLOAT_EQ(node.transform.Scale().x, 1.5f);
    EXPECT_FLOAT_EQ(box.Get<CanvasGroup>()->Alpha(), 0.5f);
    EXPECT_FLOAT_EQ(RectTransform::Of(&box)->AnchoredPosition().x, 5);
    Frame(5);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 0);
    EXPECT_FLOAT_EQ(lid.transform.EulerAngles().z, 270);
    EXPECT_EQ(lid.Get<Image>()->GetColor(), (Color{1, 0, 0, 1}));
    // What has ended leaves its objects to others.
    node.transform.SetScale(Vector3(7));
    Frame();
    EXPECT_EQ(node.transform.Scale().x, 7);
}

TEST_F(AnimatorFiles, EventsSwitchObjectsAndStartParticlesAndSounds) {
    Write("Pop.ogg", "");
    struct : Loudspeaker {
        void Play(const std::filesystem::path& file) override { heard += file.filename(); }
        void PlayMusic(const std::filesystem::path&) override {}
        void StopMusic() override {}
        void SetVolumes(float, float) override {}
        std::string heard;
    } loudspeaker;
    Service<Sounds>().Connect(&loudspeaker);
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
    EXPECT_EQ(log.Count("finds no \"Nothing\""), 1);
    Frame();
    EXPECT_FALSE(node.IsActive());
    Service<Sounds>().Connect(nullptr);
}

TEST_F(AnimatorFiles, WhomAnotherSwitchesOnIsSeenInItsFirstPose) {
    Write("Pop.json", R"({
        "states": [{"name": "Still"}, {"name": "Pop", "moves": {"scale": [[0, 0], [1, 1]]}}],
        "next": [{"on": "Pop", "to": "Pop"}]
    })");
    Make(R"({"states": [{"name": "Call", "events": [{"time": 0, "show": "Sign"}]}]})",
         R"(, "/Sign": {"active": false, "Animator": {"controller": "Pop"}})");
    Node& sign = *witness->GetNode().Find("Sign");
    sign.Get<Animator>()->SetTrigger("Pop");
    Frame();
    EXPECT_TRUE(sign.IsActive());
    EXPECT_EQ(sign.transform.Scale(), Vector3(0, 0, 1));
}

TEST_F(AnimatorFiles, WhatIsAskedForAtOnceStartsInTheSecondFrameHoweverLongTheFirstWas) {
    Make(door).SetTrigger("Open");
    EXPECT_THAT(Frame(3), ElementsAre("enter Shut", "exit Shut", "enter Open"));
    EXPECT_THAT(Frame(0.1), ElementsAre("update Open", "SetValue(start)"));
    EXPECT_THAT(Frame(0.7), ElementsAre("update Open", "SetValue(trigger:creak)"));
}

TEST_F(AnimatorFiles, LayersPlaySideBySide) {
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
    animator.Set("haste", 2);
    animator.SetLayerWeight(1, 0);
    EXPECT_THAT(Frame(0.125), ElementsAre("update Rest", "update Attack", "Hit(3)"));
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().x, 8.75f);
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().y, 25);
    animator.SetSpeed(0);
    animator.SetLayerWeight(1, 1);
    Frame();
    EXPECT_FLOAT_EQ(rect.AnchoredPosition().x, 50);
}

TEST_F(AnimatorFiles, OnlyThoseInRealTimeGoOnWhileTheGameStandsStill) {
    Service<Clock>().SetTimeScale(0);
    Animator& animator = Make(door);
    Frame();
    animator.SetTrigger("Open");
    Frame();
    for (int i = 0; i < 5; ++i) EXPECT_THAT(Frame(), ElementsAre("update Open"));
    Write("Still.json", R"({"Animator": {"controller": "Test motion", "realTime": true}})");
    auto& moving = *CreateFromTemplate("Still", &canvas).Get<Animator>();
    hearing = moving.Reported.Subscribe([this](const auto& report) { witness->Hear(report); });
    moving.Play("Open");
    Frame(), Frame(), Frame();
    EXPECT_THAT(Frame(), ElementsAre("exit Open", "enter Shut"));
}

TEST_F(AnimatorFiles, ButtonsPlayTheirStates) {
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
    const auto hear = node.Get<Animator>()->Reported.Subscribe(
        [&](const auto& report) { shown = report.state.name; });
    const auto frames = [&] {
        app.PlayFor(0.1);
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
    // Also when the animator wakes up after the button.
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_EQ(frames(), "Off");
}

TEST_F(AnimatorFiles, MistakesInAControllerAreToldWithTheirPlace) {
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {R"({"states": []})", "Test motion.json: there is no state"},
        {R"({"states": [{"name": "A", "next": [{"to": "B"}]}]})", "A: there is no state \"B\""},
        {R"({"states": [{"name": "A", "loop": true}]})", "A: a loop needs a length"},
        {R"({"states": [{"name": "A", "moves": {"/B": {"scael": [[0, 1]]}}}]})",
         "states[0].moves./B.scael: unknown; there are color, position, rotation, alpha"},
        {R"({"states": [{"name": "A", "moves": {"x": [[1, 0], [1, 2]]}}]})", "the times must grow"},
        {R"({"states": [{"name": "A", "moves": {"x": []}}]})", "there is no point"},
    };
    for (const auto& [text, message] : cases) {
        try {
            Make(text);
            ADD_FAILURE() << "accepted: " << text;
        } catch (const MalformedData& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(message));
        }
    }
    const Log::Capture log;
    Make(R"({"states": [{"name": "A", "moves": {"/B": {"x": [[0, 1]]}}}]})");
    Frame();
    EXPECT_EQ(log.Count("\"A\" of \"Test\" finds no x at \"B\""), 1);
}

}  // namespace
}  // namespace ruvo::host
