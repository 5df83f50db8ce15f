#include <gmock/gmock.h>

#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"
#include "practice-server/requests/Requests.h"
#include "social/model/MailsManager.h"
#include "tests/screens/AtHome.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct MailScreen : AtHome {
    static MPMail Letter(const std::string& name, std::vector<MPItemInstance> gifts,
                         std::vector<std::string> parameters) {
        MPMail mail = practice::MakeMail(name, gifts, parameters);
        mail.uid = name;
        return mail;
    }
    static bool Shows(std::string_view text) {
        for (const UIText* label : Service<host::Scenes>().FindComponents<UIText>()) {
            if (label->GetText().find(text) != std::string::npos) return true;
        }
        return false;
    }
    static const host::Node& ClaimButtonOf(std::string_view text) {
        for (const UIText* label : Service<host::Scenes>().FindComponents<UIText>()) {
            if (label->GetText().find(text) == std::string::npos) continue;
            const host::Node* const cell = label->GetNode().Parent()->Parent()->Parent();
            return *cell->Find("RewardClaimAnim/Claim");
        }
        throw std::runtime_error("Can't find the text " + std::string(text));
    }
};

TEST_F(MailScreen, ShowsMailsAndClaimsRewards) {
    const std::string notice =
        "Dear players,\n\nthe town is closed tonight from ten to eleven while we build a new "
        "bridge.\n\nSleep well!";
    Enter([&notice](practice::Account& account) {
        auto& mails = *account.profile.mails;
        mails.push_back(Letter("sold/", {{Def::CoinItemId, 700, {}, {}}}, {"<b>Ann", "700"}));
        mails.push_back(Letter("invaded/", {}, {"-3", "Bolt"}));
        mails.push_back(Letter("invaded/", {}, {"broken"}));
        mails.back().uid = "broken";
        mails.push_back(Letter("sold/", {}, {"Hana"}));
        mails.back().uid = "plain";
        mails.push_back(Letter("sold/", {}, {"Late"}));
        mails.back().uid = "late";
        mails.back().expiredate = practice::Now() + 70;
        constexpr int32_t greenEgg = 4;
        mails.push_back(Letter("daily_reward_", practice::MakeItems(greenEgg, 3, "Ada"), {"2"}));
        mails.push_back(Letter("notice/", {}, {notice}));
        mails.back().title = "Closed tonight";
        mails.back().desc = "{0}";
    });
    Open<UIBaseView>("GameMailListLayer");
    SaveScreenshot("mails");
    EXPECT_TRUE(Shows("<b>Ann"));
    EXPECT_TRUE(Shows("Green egg × 3"));
    EXPECT_FALSE(Shows("<1m left"));
    SkipSeconds(20);
    app.RunFor(0.1);
    EXPECT_TRUE(Shows("<1m left"));
    SkipSeconds(60);
    finger.Tap(ClaimButtonOf("Late"));
    EXPECT_TRUE(Shows("Too late"));
    HUDController::Instance().findHUD<CommonHUD>()->Dismiss();
    app.RunFor(0.2);
    EXPECT_FALSE(Shows("Late has"));

    finger.Tap(ClaimButtonOf("Hana"));
    app.RunFor(0.5);
    ASSERT_NE(HUDController::Instance().findHUD<CommonHUD>(), nullptr)
        << "a message reports the result";
    HUDController::Instance().findHUD<CommonHUD>()->Dismiss();
    app.RunFor(0.2);
    finger.Tap(ClaimButtonOf("Dear players,  the town"));
    app.RunFor(0.5);
    SaveScreenshot("mail-notice");
    EXPECT_TRUE(Shows(notice));
    HUDController::Instance().findHUD<CommonHUD>()->Dismiss();
    app.RunFor(0.2);
    finger.Tap(ClaimButtonOf("Bolt"));
    app.RunFor(0.5);
    EXPECT_TRUE(Shows("The base has fallen"));
    RunUntil([] { return !Me().Mails().hasMail("invaded/"); });
    SaveScreenshot("mail-detail");
    finger.Tap("MailDetailHUD/Bg/Buttons/BtnConfirm");

    const int32_t before = Me().Money(), creatures = Me().Ruvos().GetCount();
    finger.Tap("UIHolder/GameMailListLayer/Gifts/BtnClaimAll");
    RunUntil([] { return Me().Mails().GetCount() == 0; });
    // The coins include the daily reward.
    EXPECT_GE(Me().Money(), before + 700);
    EXPECT_EQ(Me().Ruvos().GetCount(), creatures + 3);
    app.RunFor(0.5);
    SaveScreenshot("mail-got");
}

}  // namespace
}  // namespace ruvo
