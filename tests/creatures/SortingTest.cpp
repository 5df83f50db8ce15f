#include "creatures/model/RuvoSortingManager.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

/// A fixture for a player with the fire creatures "a" and "c", and the stronger water creature "b".
struct CreatureSorting : SignedInFixture {
    using enum Def::SortingOptions;
    static constexpr bool ascending = false, descending = true;

    CreatureSorting()
        : SignedInFixture(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60, "nature": 1},
                          {"id": 2, "exp": 1, "baseHp": 90, "nature": 4}],
            "exp1": [0], "kxp": [0]
        })") {
        profile.ruvos = {MakeCreature("a"), MakeCreature("b", 2), MakeCreature("c")};
    }

    std::string GetSortedUids(Def::SortingOptions option, bool isDescending,
                              std::vector<Def::Nature> natures = {}) {
        std::string order;
        const Subscription subscription =
            sortingManager.CreateSortedEvent().Subscribe([&](const RuvoList& ruvos) {
                for (const auto& ruvo : ruvos) order += ruvo->UID();
            });
        sortingManager.SetSorting(option, isDescending, std::move(natures));
        return order;
    }

    RuvoSortingManager& sortingManager = Service<RuvoSortingManager>();
};

TEST_F(CreatureSorting, ShowsNoCreaturesBeforeSignIn) {
    EXPECT_EQ(GetSortedUids(Level, ascending), "");
}

TEST_F(CreatureSorting, SortsAndFiltersPlayersCreatures) {
    SignIn();
    // After a disconnect, the player has new objects.
    SignIn();
    EXPECT_EQ(GetSortedUids(HP, descending), "bac");
    EXPECT_EQ(GetSortedUids(Power, ascending), "acb");
    EXPECT_EQ(GetSortedUids(Time, descending), "abc") << "all are equally old";
    EXPECT_EQ(GetSortedUids(HP, descending, {Def::Nature::Fire}), "ac");
    constexpr Def::SortingOptions unknownOption{9};
    EXPECT_EQ(GetSortedUids(unknownOption, descending), "abc");
}

TEST_F(CreatureSorting, OnlyLatestEventIsRaised) {
    SignIn();
    const Subscription previousListener = sortingManager.CreateSortedEvent().Subscribe(
        [](const RuvoList&) { ADD_FAILURE() << "another screen is listening now"; });
    GetSortedUids(LP, descending);
}

TEST_F(CreatureSorting, SavesOptionAndDirectionButNotFilter) {
    SignIn();
    GetSortedUids(LP, descending, {Def::Nature::Fire});
    const RuvoSortingManager reloadedManager;
    EXPECT_EQ(reloadedManager.LastOption(), LP);
    EXPECT_TRUE(reloadedManager.LastIsDescending());
    EXPECT_EQ(reloadedManager.LastNatureFilter().size(), 4u) << "all natures are shown";
}

}  // namespace
}  // namespace ruvo
