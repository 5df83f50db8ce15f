#include <gmock/gmock.h>

#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"
#include "practice-server/requests/Requests.h"
#include "social/model/MailsManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

struct MailScreen : GameWithServer {
    static MPMail MakeMail(const std::string& name, std::vector<MPItemInstance> gifts,
                           std::vector<std::string> parameters) {
        MPMail mail = practice::MakeMail(name, gifts, parameters);
        mail.uid = name;
        return mail;
    }
    static bool IsTextVisible(std::string_view text) {
        for (const UIText* label : Service<host::Scenes>().FindComponents<UIText>()) {
            if (label->GetText().find(text) != std::string::npos) return true;
        }
        return false;
    }
    static const host::Node& FindClaimButton(std::string_view text) {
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
    StartGame([&notice](practice::Account& account) {
        auto& mails = *account.profile.mails;
        mails.push_back(MakeMail("sold/", {{Def::CoinItemId, 700, {}, {}}}, {"<b>Ann", "700"}));
        mails.push_back(MakeMail("invaded/", {}, {"-3", "Bolt"}));
        mails.push_back(MakeMail("invaded/", {}, {"broken"}));
        mails.back().uid = "broken";
        mails.push_back(MakeMail("sold/", {}, {"Hana"}));
        mails.back().uid = "plain";
        mails.push_back(MakeMail("sold/", {}, {"Late"}));
        mails.back().uid = "late";
        mails.back().expiredate = practice::Now() + 70;
        constexpr int32_t greenEgg = 4;
        mails.push_back(MakeMail("daily_reward_", practice::MakeItems(greenEgg, 3, "Ada"), {"2"}));
        mails.push_back(MakeMail("notice/", {}, {notice}));
        mails.back().title = "Closed tonight";
        mails.back().desc = "{0}";
    });
    Open<UIBaseView>("GameMailListLayer");
    SaveScreenshot("mails");
    EXPECT_TRUE(IsTextVisible("<b>Ann"));
    EXPECT_TRUE(IsTextVisible("Green egg × 3"));
    EXPECT_FALSE(IsTextVisible("<1m left"));
    SkipSeconds(20);
    app.RunFor(0.1);
    EXPECT_TRUE(IsTextVisible("<1m left"));
    SkipSeconds(60);
    finger.Tap(FindClaimButton("Late"));
    EXPECT_TRUE(IsTextVisible("Too late"));
    HUDController::Instance().findHUD<CommonHUD>()->Dismiss();
    app.RunFor(0.2);
    EXPECT_FALSE(IsTextVisible("Late has"));

    finger.Tap(FindClaimButton("Hana"));
    app.RunFor(0.5);
    ASSERT_NE(HUDController::Instance().findHUD<CommonHUD>(), nullptr)
        << "a message reports the result";
    HUDController::Instance().findHUD<CommonHUD>()->Dismiss();
    app.RunFor(0.2);
    finger.Tap(FindClaimButton("Dear players,  the town"));
    app.RunFor(0.5);
    SaveScreenshot("mail-notice");
    EXPECT_TRUE(IsTextVisible(notice));
    HUDController::Instance().findHUD<CommonHUD>()->Dismiss();
    app.RunFor(0.2);
    finger.Tap(FindClaimButton("Bolt"));
    app.RunFor(0.5);
    EXPECT_TRUE(IsTextVisible("The base has fallen"));
    RunUntil([] { return !Me().Mails().hasMail("invaded/"); });
    SaveScreenshot("mail-detail");
    finger.Tap("MailDetailHUD/Bg/Buttons/BtnConfirm");

    const int32_t initialCoins = Me().Money(), initialRuvoCount = Me().Ruvos().GetCount();
    finger.Tap("UIHolder/GameMailListLayer/Gifts/BtnClaimAll");
    RunUntil([] { return Me().Mails().GetCount() == 0; });
    // The coins include the daily reward.
    EXPECT_GE(Me().Money(), initialCoins + 700);
    EXPECT_EQ(Me().Ruvos().GetCount(), initialRuvoCount + 3);
    app.RunFor(0.5);
    SaveScreenshot("mail-got");
}

}  // namespace
}  // namespace ruvo
