#include "tests/journey/Journey.h"
#include "tests/screens/Newcomer.h"
#include "tests/screens/Possessions.h"

namespace ruvo {
namespace {

/// Returns the languages and aspect ratios to test. `LOOKS=all` tests all of them, and also opens
/// every screen that can be reached from home. Add `PICTURES=/tmp` and a filter such as `*jp21` to
/// save screenshots of a single run.
std::vector<DisplaySettings> GetDisplaySettings() {
    if (!std::getenv("LOOKS")) return {{LanguageMgr::LanguageType::LANG_EN, 16}};
    std::vector<DisplaySettings> allSettings;
    for (const auto language : LanguageMgr::GetAllLanguages()) {
        for (const int32_t height : {16, 21}) allSettings.push_back({language, height});
    }
    return allSettings;
}

struct WholeGame : Journey, testing::WithParamInterface<DisplaySettings> {
    void TearDown() override { ExpectNoProblems(); }
};

TEST_P(WholeGame, CanBePlayedByNewPlayer) {
    LogIn(GetParam(), [](practice::Account& account) { account.profile.tutorialStep = 1; });
    Newcomer(app).Play();
    GoHome();
    PlayAllFeatures();
    if (std::getenv("LOOKS")) OpenAllScreens();
    ExpectClientMatchesServer();
    const auto creaturesAndOffers = GetCreaturesAndOffers();
    const auto itemQuantities = GetItemQuantities();
    game.RestartServerAndReturnHome();
    ExpectClientMatchesServer();
    EXPECT_EQ(GetCreaturesAndOffers(), creaturesAndOffers);
    EXPECT_EQ(GetItemQuantities(), itemQuantities);
}

std::string GetTestName(const testing::TestParamInfo<DisplaySettings>& info) {
    return std::string(LanguageMgr::getSuffixByLang(info.param.language)) +
           std::to_string(info.param.height);
}
INSTANTIATE_TEST_SUITE_P(Looks, WholeGame, testing::ValuesIn(GetDisplaySettings()), GetTestName);

}  // namespace
}  // namespace ruvo
