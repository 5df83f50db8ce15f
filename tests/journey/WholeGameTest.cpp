#include "tests/journey/Journey.h"
#include "tests/screens/Newcomer.h"
#include "tests/screens/Possessions.h"

namespace ruvo {
namespace {

/// `LOOKS=all` plays it in all languages, on a usual and on a long screen, and
/// opens every screen that home leads to. `LOOKS=all PICTURES=/tmp` with a filter such as `*jp21`
/// shows one.
std::vector<Look> Looks() {
    if (!std::getenv("LOOKS")) return {{LanguageMgr::LanguageType::LANG_EN, 16}};
    std::vector<Look> looks;
    for (const auto language : LanguageMgr::All()) {
        for (const int32_t height : {16, 21}) looks.push_back({language, height});
    }
    return looks;
}

struct WholeGame : Journey, testing::WithParamInterface<Look> {
    void TearDown() override { ExpectNoComplaints(); }
};

TEST_P(WholeGame, IsPlayedByANewPlayer) {
    Arrive(GetParam(), [](practice::Account& account) { account.profile.tutorialStep = 1; });
    Newcomer(app).Play();
    GoHome();
    PlayAll();
    if (std::getenv("LOOKS")) LookAround();
    ExpectServerAgrees();
    const auto things = Things();
    const auto amounts = Amounts();
    game.ComeBack();
    ExpectServerAgrees();
    // Nothing is forgotten.
    EXPECT_EQ(Things(), things);
    EXPECT_EQ(Amounts(), amounts);
}

std::string NameOf(const testing::TestParamInfo<Look>& look) {
    return std::string(LanguageMgr::getSuffixByLang(look.param.language)) +
           std::to_string(look.param.height);
}
INSTANTIATE_TEST_SUITE_P(Looks, WholeGame, testing::ValuesIn(Looks()), NameOf);

}  // namespace
}  // namespace ruvo
