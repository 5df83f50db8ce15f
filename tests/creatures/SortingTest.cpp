#include "creatures/model/RuvoSortingManager.h"
#include "tests/connection/SignedInFixture.h"

namespace ruvo {
namespace {

struct CreatureSorting : SignedInFixture {
    using enum Def::SortingOptions;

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

TEST_F(CreatureSorting, SortsPlayersCreatures) {
    EXPECT_EQ(GetSortedUids(Level, false), "");
    SignIn();
    SignIn();
    EXPECT_EQ(GetSortedUids(HP, true), "bac");
    EXPECT_EQ(GetSortedUids(Power, false), "acb");
    EXPECT_EQ(GetSortedUids(Time, true), "abc");
    EXPECT_EQ(GetSortedUids(HP, true, {Def::Nature::Fire}), "ac");
    EXPECT_EQ(GetSortedUids(Def::SortingOptions{9}, true), "abc");
}

TEST_F(CreatureSorting, PersistsOptionAndDirection) {
    SignIn();
    int callCount = 0;
    const Subscription previousListener =
        sortingManager.CreateSortedEvent().Subscribe([&](const RuvoList&) { ++callCount; });
    GetSortedUids(LP, true, {Def::Nature::Fire});
    EXPECT_EQ(callCount, 0) << "another screen's listener has replaced it";
    const RuvoSortingManager reloadedManager;
    EXPECT_EQ(reloadedManager.LastOption(), LP);
    EXPECT_TRUE(reloadedManager.LastIsDescending());
    EXPECT_EQ(reloadedManager.LastNatureFilter().size(), 4u);
}

}  // namespace
}  // namespace ruvo
