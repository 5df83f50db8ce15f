#include <gmock/gmock.h>

#include <set>
#include <sstream>

#include "creatures/model/RuvoManager.h"
#include "tests/screens/AtHome.h"
#include "tests/screens/Newcomer.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUi.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {
namespace {

struct FirstRun : AtHome {
    void Enter() {
        AtHome::Enter([](practice::Account& account) { account.profile.tutorialStep = 1; });
    }

    /// What can be used besides the target and the guide.
    std::string Others() const {
        std::string names;
        for (const host::Selectable* const control : host::Selectable::AllActive()) {
            const host::Node& node = control->GetNode();
            const bool isMeant = &node == gate.GetCurrentTargetObject() ||
                                 node.GetAbove<TutorialUi>() || !control->IsInteractable();
            if (!isMeant) names += node.Name() + " ";
        }
        return names;
    }

    Newcomer newcomer{app};
    const TutorialGate& gate = *Service<host::Scenes>().FindComponent<TutorialGate>();
};

TEST_F(FirstRun, LeadsFromHomeToTheFirstHatching) {
    Enter();
    const auto creatures = [] {
        return Me()
            .Ruvos()
            .GetAllRuvo(
                [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateUnknown; })
            .size();
    };
    const auto before = creatures();
    std::vector<int32_t> steps;
    newcomer.Play([&](int32_t step) {
        steps.push_back(step);
        EXPECT_EQ(Others(), "") << "at " << step;
        Shoot("step" + std::to_string(step));
    });
    std::vector<int32_t> all(39);
    std::iota(all.begin(), all.end(), 1);
    EXPECT_EQ(steps, all);
    EXPECT_EQ(creatures(), before + 1);
    EXPECT_NE(Others(), "");
    EXPECT_EQ(game.OnServer().profile.tutorialStep, 40);
}

/// STEPS="5 12" cuts the line at these steps.
TEST_F(FirstRun, GoesOnAfterACut) {
    Enter();
    const char* const wanted = std::getenv("STEPS");
    std::istringstream steps(wanted ? wanted : "3 7 8 14 25 26 31 33 37 38");
    std::set<int32_t> left{std::istream_iterator<int32_t>(steps), {}};
    newcomer.Play([&](int32_t step) {
        if (left.erase(step) > 0) game.LogInAgain();
    });
    EXPECT_THAT(left, testing::IsEmpty());
}

}  // namespace
}  // namespace ruvo
