#include <gmock/gmock.h>

#include "app/Components.h"
#include "creatures/body/AnimatControl.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Battles.h"
#include "definitions/rows/Creatures.h"
#include "host/motion/Collider.h"
#include "tests/StaticData.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo {
namespace {

using Def::AnimatType;
using host::Node;
using testing::ElementsAre;

/// Records the events that a creature's animator sends to the battle.
struct Listener : host::Component, IAnimationControl {
    void OnAnimatorStateChange(AnimatorState state, AnimatType animation, host::Animator&,
                               const host::Animator::StateEvent&, int32_t) override {
        if (state == AnimatorState::OnStateEnter) enteredAnimations.push_back(animation);
    }
    void OnAnimEvent(const std::string& msg) override { events.push_back(msg); }

    std::vector<AnimatType> enteredAnimations;
    std::vector<std::string> events;
};

float GetHeight(const Node& model, const char* anchor) {
    return model.Find(anchor)->transform.Position().y;
}

struct Creatures : host::UiTest {
    Creatures() { RegisterComponents(); }

    Node& CreateCreature(const std::string& model) {
        Node& node = host::CreateFromTemplate("Prefab/character/" + model + "/" + model);
        control = node.Get<AnimatControl>();
        listener = &node.Add<Listener>();
        control->SetCallback(listener);
        app.AdvanceFrame();
        listener->enteredAnimations.clear();
        return node;
    }
    std::vector<AnimatType> TakeAnimationsAfter(double seconds) {
        app.RunFor(seconds);
        return std::exchange(listener->enteredAnimations, {});
    }

    static constexpr bool stopOthers = true, keepOthers = false;

    AnimatControl* control = nullptr;
    Listener* listener = nullptr;
};

/// A fixture with the models of all species.
struct CreatureModels : Creatures {
    CreatureModels() { LoadStaticData(); }
    /// Calls the function with each species' model.
    void ForEachModel(const std::function<void(const Node& model)>& check) {
        // Row 0 isn't a species.
        for (const auto& species :
             Service<StaticDataContainer>().GetRuvoData() | std::views::drop(1)) {
            SCOPED_TRACE("species " + std::to_string(species.id));
            ASSERT_NE(species.modelName, "");
            Node& model = CreateCreature(species.modelName);
            check(model);
            model.DestroyImmediate();
        }
    }
};

TEST_F(CreatureModels, HaveAnchorsFromGroundToHead) {
    ForEachModel([](const Node& model) {
        for (const char* const anchor : {"LocatorGround", "LocatorBody", "LocatorHead",
                                         "LocatorRange", "CameraLocator", "LookAtTarget"}) {
            ASSERT_TRUE(model.Find(anchor)) << anchor;
        }
        EXPECT_LT(GetHeight(model, "LocatorGround"), GetHeight(model, "LocatorBody"));
        EXPECT_LT(GetHeight(model, "LocatorBody"), GetHeight(model, "LocatorHead"));
    });
}

TEST_F(CreatureModels, HaveHeadsNearTopOfTheirColliders) {
    ForEachModel([](const Node& model) {
        const float colliderHeight = model.Get<host::CapsuleCollider>()->height;
        constexpr float tolerance = 0.18f;
        EXPECT_NEAR(GetHeight(model, "LocatorHead"), 0.9f * colliderHeight, tolerance);
    });
}

TEST_F(Creatures, EveryAttackHitsBeforeItEnds) {
    CreateCreature("cindle");
    constexpr double longestAttack = 1.6;
    for (int32_t i = 1; i <= 10; ++i) {
        SCOPED_TRACE("attack " + std::to_string(i));
        const auto attack = AnimatType(i);
        control->PlayAnimation(attack, stopOthers);
        EXPECT_THAT(TakeAnimationsAfter(longestAttack), ElementsAre(attack, AnimatType::Idle));
        EXPECT_THAT(std::exchange(listener->events, {}),
                    ElementsAre(Def::AnimatorEventKeyStartAttack, Def::AnimatorEventKeyOnHit,
                                Def::AnimatorEventKeyEndAttack));
    }
}

TEST_F(Creatures, JumpBackIsReported) {
    CreateCreature("cindle");
    control->PlayAnimation(AnimatType::Backward, stopOthers);
    app.RunFor(1);
    EXPECT_THAT(listener->events, ElementsAre(Def::AnimatorEventKeyOnJump));
}

TEST_F(Creatures, ShortAnimationsReturnToIdle) {
    using enum AnimatType;
    CreateCreature("glacierge");
    for (const AnimatType animation : {Hit, Ready, Jump, Dash}) {
        control->PlayAnimation(animation, stopOthers);
        EXPECT_THAT(TakeAnimationsAfter(3), ElementsAre(animation, Idle));
    }
}

TEST_F(Creatures, ContinuousAnimationsLoopUntilTheyAreStopped) {
    using enum AnimatType;
    CreateCreature("glacierge");
    for (const AnimatType animation : {Move, Sick, Guard, Win, Dead}) {
        control->PlayAnimation(animation, stopOthers);
        EXPECT_THAT(TakeAnimationsAfter(4), ElementsAre(animation));
        EXPECT_EQ(control->PlayingAnimation(), animation);

        control->PlayAnimation(Idle, stopOthers);
        EXPECT_THAT(TakeAnimationsAfter(0.1), ElementsAre(Idle));
    }
}

TEST_F(Creatures, FallenCreaturesIgnoreHitsAndAttacks) {
    using enum AnimatType;
    CreateCreature("glacierge");
    control->PlayAnimation(Dead, stopOthers);
    control->PlayAnimation(Hit, keepOthers);
    control->PlayAnimation(Attack01, keepOthers);
    EXPECT_THAT(TakeAnimationsAfter(2), ElementsAre(Dead));

    control->PlayAnimation(Idle, stopOthers);
    EXPECT_THAT(TakeAnimationsAfter(2), ElementsAre(Idle))
        << "the ignored animations shouldn't be played later";
}

TEST_F(Creatures, HitDoesNotEndGuard) {
    CreateCreature("glacierge");
    control->PlayAnimation(AnimatType::Guard, stopOthers);
    control->PlayAnimation(AnimatType::Hit, keepOthers);
    EXPECT_EQ(control->CurrentAnimator().GetParameter("isGuard"), 1);
}

TEST_F(Creatures, StoppingAnyAttackCancelsTheRequestedOne) {
    CreateCreature("glacierge");
    control->PlayAnimation(AnimatType::Attack03, stopOthers);
    control->StopAnimation(AnimatType::Attack07);
    EXPECT_EQ(control->CurrentAnimator().GetParameter("attack"), 0)
        << "the number of the attack should be reset";
    EXPECT_THAT(TakeAnimationsAfter(1), ElementsAre());
}

TEST_F(Creatures, UnknownAnimationsAreIgnored) {
    CreateCreature("glacierge");
    for (const AnimatType unknown : {AnimatType(0), AnimatType::Total}) {
        control->ChangeAnimParam(unknown, true);
        EXPECT_THAT(TakeAnimationsAfter(1), ElementsAre());
    }
}

}  // namespace
}  // namespace ruvo
