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

    AnimatControl* control = nullptr;
    Listener* listener = nullptr;
};

TEST_F(Creatures, EverySpeciesHasABattleModel) {
    LoadStaticData();
    int32_t count = 0;
    for (const auto& species : Service<StaticDataContainer>().GetRuvoData()) {
        if (species.modelName.empty()) continue;
        ++count;
        const Node& node = CreateCreature(species.modelName);
        const auto& collider = *node.Get<host::CapsuleCollider>();
        const auto height = [&](const char* name) {
            const Node* const anchor = node.Find(name);
            EXPECT_TRUE(anchor) << species.modelName << " lacks " << name;
            return anchor ? anchor->transform.Position().y : 0;
        };
        EXPECT_LT(height("LocatorGround"), height("LocatorBody"));
        EXPECT_LT(height("LocatorBody"), height("LocatorHead"));
        EXPECT_NEAR(collider.height, height("LocatorHead") / 0.9f, 0.2f) << species.modelName;
        height("LocatorRange"), height("CameraLocator"), height("LookAtTarget");
    }
    EXPECT_EQ(count, Service<StaticDataContainer>().GetRuvoData().Count() - 1)
        << "row 0 isn't a species";
}

TEST_F(Creatures, EveryAttackHitsAndEnds) {
    CreateCreature("cindle");
    for (int32_t i = 1; i <= 10; ++i) {
        const auto attack = AnimatType(i);
        control->PlayAnimation(attack, true);
        EXPECT_THAT(TakeAnimationsAfter(1.6), ElementsAre(attack, AnimatType::Idle));
        EXPECT_THAT(std::exchange(listener->events, {}),
                    ElementsAre(Def::AnimatorEventKeyStartAttack, Def::AnimatorEventKeyOnHit,
                                Def::AnimatorEventKeyEndAttack));
    }
    control->PlayAnimation(AnimatType::Backward, true);
    TakeAnimationsAfter(1);
    EXPECT_THAT(listener->events, ElementsAre(Def::AnimatorEventKeyOnJump));
}

TEST_F(Creatures, OnlyContinuousAnimationsLoop) {
    using enum AnimatType;
    CreateCreature("glacierge");
    for (const AnimatType once : {Hit, Ready, Jump, Dash}) {
        control->PlayAnimation(once, true);
        EXPECT_THAT(TakeAnimationsAfter(3), ElementsAre(once, Idle));
    }
    for (const AnimatType steady : {Move, Sick, Guard, Win, Dead}) {
        control->PlayAnimation(steady, true);
        EXPECT_THAT(TakeAnimationsAfter(4), ElementsAre(steady));
        EXPECT_EQ(control->PlayingAnimation(), steady);
        control->PlayAnimation(Idle, true);
        EXPECT_THAT(TakeAnimationsAfter(0.1), ElementsAre(Idle));
    }
    // Fallen creatures neither react to hits nor attack.
    control->PlayAnimation(Dead, true);
    control->PlayAnimation(Hit, false);
    control->PlayAnimation(Attack01, false);
    EXPECT_THAT(TakeAnimationsAfter(2), ElementsAre(Dead));
    control->PlayAnimation(Idle, true);
    EXPECT_THAT(TakeAnimationsAfter(2), ElementsAre(Idle));

    control->PlayAnimation(Guard, true);
    control->PlayAnimation(Hit, false);
    EXPECT_EQ(control->CurrentAnimator().GetParameter("isGuard"), 1);
    control->PlayAnimation(Attack03, true);
    EXPECT_EQ(control->CurrentAnimator().GetParameter("attack"), 2);
    control->StopAnimation(Attack07);
    EXPECT_EQ(control->CurrentAnimator().GetParameter("attack"), 0);
    control->ChangeAnimParam(Total, true);
    control->ChangeAnimParam(AnimatType(0), true);
    EXPECT_THAT(TakeAnimationsAfter(1), ElementsAre());
}

}  // namespace
}  // namespace ruvo
