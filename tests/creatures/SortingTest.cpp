#include "creatures/model/RuvoSortingManager.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A fixture for a player with two equal fire creatures and a stronger water creature.
struct CreatureSorting : SignedInFixture {
    using enum Def::SortingOptions;
    static constexpr bool ascending = false, descending = true;

    CreatureSorting()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60, "nature": 1},
                          {"id": 2, "exp": 1, "baseHp": 90, "nature": 4}],
            "exp1": [0], "kxp": [0]
        })") {
        profile.ruvos = {MakeCreature("fire 1"), MakeCreature("water", 2), MakeCreature("fire 2")};
    }

    /// Sorts the player's creatures, and returns their UIDs as passed to the listener.
    std::vector<std::string> Sort(Def::SortingOptions option, bool isDescending,
                                  std::vector<Def::Nature> natures = {}) {
        std::vector<std::string> uids;
        const Subscription listener =
            sortingManager.CreateSortedEvent().Subscribe([&](const RuvoList& ruvos) {
                for (const auto& ruvo : ruvos) uids.push_back(ruvo->UID());
            });
        sortingManager.SetSorting(option, isDescending, std::move(natures));
        return uids;
    }

    RuvoSortingManager& sortingManager = Service<RuvoSortingManager>();
};

TEST_F(CreatureSorting, ShowsNoCreaturesBeforeSignIn) {
    EXPECT_THAT(Sort(Level, ascending), IsEmpty());
}

TEST_F(CreatureSorting, FollowsOptionAndDirection) {
    SignIn();
    EXPECT_THAT(Sort(HP, descending), ElementsAre("water", "fire 1", "fire 2"));
    EXPECT_THAT(Sort(Power, ascending), ElementsAre("fire 1", "fire 2", "water"));
}

TEST_F(CreatureSorting, EqualCreaturesKeepTheirOrder) {
    SignIn();
    EXPECT_THAT(Sort(Time, descending), ElementsAre("fire 1", "water", "fire 2"));
}

TEST_F(CreatureSorting, UnknownOptionKeepsOrder) {
    SignIn();
    constexpr Def::SortingOptions unknownOption{9};
    EXPECT_THAT(Sort(unknownOption, descending), ElementsAre("fire 1", "water", "fire 2"));
}

TEST_F(CreatureSorting, FilterHidesOtherElements) {
    SignIn();
    EXPECT_THAT(Sort(HP, descending, {Def::Nature::Fire}), ElementsAre("fire 1", "fire 2"));
}

TEST_F(CreatureSorting, UsesCreaturesOfLatestSignIn) {
    SignIn();
    profile.ruvos = {MakeCreature("new")};
    SignIn();
    EXPECT_THAT(Sort(Level, ascending), ElementsAre("new"));
}

TEST_F(CreatureSorting, OnlyLatestListenerIsNotified) {
    SignIn();
    const Subscription previousListener = sortingManager.CreateSortedEvent().Subscribe(
        [](const RuvoList&) { ADD_FAILURE() << "another screen is listening now"; });
    int32_t notifications = 0;
    const Subscription latestListener =
        sortingManager.CreateSortedEvent().Subscribe([&](const RuvoList&) { ++notifications; });
    sortingManager.SetSorting(LP, descending);
    EXPECT_EQ(notifications, 1);
}

TEST_F(CreatureSorting, SortOrderIsSaved) {
    sortingManager.SetSorting(LP, descending);
    const RuvoSortingManager reloadedManager;
    EXPECT_EQ(reloadedManager.LastOption(), LP);
    EXPECT_TRUE(reloadedManager.LastIsDescending());
}

TEST_F(CreatureSorting, SortOrderSurvivesReconnect) {
    SignIn();
    sortingManager.SetSorting(LP, descending);
    SignIn();
    EXPECT_EQ(sortingManager.LastOption(), LP);
    EXPECT_TRUE(sortingManager.LastIsDescending());
}

TEST_F(CreatureSorting, FilterIsNotSaved) {
    sortingManager.SetSorting(LP, descending, {Def::Nature::Fire});
    const RuvoSortingManager reloadedManager;
    EXPECT_THAT(reloadedManager.LastNatureFilter(), testing::SizeIs(4)) << "all elements are shown";
}

}  // namespace
}  // namespace ruvo
