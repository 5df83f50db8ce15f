#include "creatures/model/RuvoSortingManager.h"
#include "tests/connection/SignedIn.h"

namespace ruvo {
namespace {

struct Sorting : SignedIn {
    using enum Def::SortingOptions;

    Sorting()
        : SignedIn(R"({
            "ruvoDatas": [{}, {"id": 1, "exp": 1, "baseHp": 60, "nature": 1},
                          {"id": 2, "exp": 1, "baseHp": 90, "nature": 4}],
            "exp1": [0], "kxp": [0]
        })") {
        profile.ruvos = {Creature("a"), Creature("b", 2), Creature("c")};
    }

    std::string Sorted(Def::SortingOptions option, bool isDescending,
                       std::vector<Def::Nature> natures = {}) {
        std::string order;
        const Subscription hearing = sorting.NewListener().Subscribe([&](const RuvoList& ruvos) {
            for (const auto& ruvo : ruvos) order += ruvo->UID();
        });
        sorting.SetSorting(option, isDescending, std::move(natures));
        return order;
    }

    RuvoSortingManager& sorting = Service<RuvoSortingManager>();
};

TEST_F(Sorting, OrdersThePlayersCreatures) {
    EXPECT_EQ(Sorted(Level, false), "");
    SignIn();
    SignIn();
    EXPECT_EQ(Sorted(HP, true), "bac");
    EXPECT_EQ(Sorted(Power, false), "acb");
    EXPECT_EQ(Sorted(Time, true), "abc");
    EXPECT_EQ(Sorted(HP, true, {Def::Nature::Fire}), "ac");
    EXPECT_EQ(Sorted(Def::SortingOptions{9}, true), "abc");
}

TEST_F(Sorting, RemembersOptionAndOrder) {
    SignIn();
    int told = 0;
    const Subscription before = sorting.NewListener().Subscribe([&](const RuvoList&) { ++told; });
    Sorted(LP, true, {Def::Nature::Fire});
    EXPECT_EQ(told, 0) << "another screen's listener has replaced it";
    const RuvoSortingManager nextStart;
    EXPECT_EQ(nextStart.LastOption(), LP);
    EXPECT_TRUE(nextStart.LastIsDescending());
    EXPECT_EQ(nextStart.LastNatureFilter().size(), 4u);
}

}  // namespace
}  // namespace ruvo
