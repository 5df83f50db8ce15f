#include "tests/journey/Journey.h"
#include "tests/screens/Newcomer.h"
#include "tests/screens/Possessions.h"

namespace ruvo {
namespace {

/// Returns the languages and aspect ratios to test. `LOOKS=all` tests all of them, and also opens
/// every screen that can be reached from home. Add `PICTURES=/tmp` and a filter such as `*jp21` to
/// save screenshots of a single run.
std::vector<Look> Looks() {
    if (!std::getenv("LOOKS")) return {{LanguageMgr::LanguageType::LANG_EN, 16}};
    std::vector<Look> looks;
    for (const auto language : LanguageMgr::All()) {
        for (const int32_t height : {16, 21}) looks.push_back({language, height});
    }
    return looks;
}

struct WholeGame : Journey, testing::WithParamInterface<Look> {
    void TearDown() override { ExpectNoProblems(); }
};

TEST_P(WholeGame, CanBePlayedByNewPlayer) {
    LogIn(GetParam(), [](practice::Account& account) { account.profile.tutorialStep = 1; });
    Newcomer(app).Play();
    GoHome();
    PlayAllFeatures();
    if (std::getenv("LOOKS")) OpenAllScreens();
    ExpectClientMatchesServer();
    const auto creaturesAndOffers = CreaturesAndOffers();
    const auto itemQuantities = ItemQuantities();
    game.RestartServerAndReturnHome();
    ExpectClientMatchesServer();
    EXPECT_EQ(CreaturesAndOffers(), creaturesAndOffers);
    EXPECT_EQ(ItemQuantities(), itemQuantities);
}

std::string NameOf(const testing::TestParamInfo<Look>& look) {
    return std::string(LanguageMgr::getSuffixByLang(look.param.language)) +
           std::to_string(look.param.height);
}
INSTANTIATE_TEST_SUITE_P(Looks, WholeGame, testing::ValuesIn(Looks()), NameOf);

}  // namespace
}  // namespace ruvo
