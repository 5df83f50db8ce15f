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

using practice::MakeMail;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

struct MailScreen : GameWithServer {
    /// Starts the game with the given mails, and opens the mail screen. The server adds a mail with
    /// the daily reward.
    void OpenMailbox(const std::vector<MPMail>& mails) {
        StartGame([&](practice::Account& account) {
            for (const MPMail& mail : mails) account.profile.mails->push_back(mail);
        });
        Open<UIBaseView>("GameMailListLayer");
    }
    /// Taps the button of the mail that contains `text`.
    void TapMail(std::string_view text) {
        for (const UIText* const label : Service<host::Scenes>().FindComponents<UIText>()) {
            if (label->GetText().find(text) == std::string::npos) continue;
            const host::Node* const cell = label->GetNode().Parent()->Parent()->Parent();
            return finger.Tap(*cell->Find("RewardClaimAnim/Claim"));
        }
        throw std::runtime_error("Can't find the text " + std::string(text));
    }
    void CloseMessage() {
        auto* const message = HUDController::Instance().findHUD<CommonHUD>();
        ASSERT_NE(message, nullptr);
        message->Dismiss();
        app.RunFor(0.5);
    }
    static std::vector<std::string> GetVisibleTexts() {
        std::vector<std::string> texts;
        for (const UIText* const label : Service<host::Scenes>().FindComponents<UIText>())
            texts.push_back(label->GetText());
        return texts;
    }
};

TEST_F(MailScreen, AllGiftsCanBeClaimedTogether) {
    constexpr int32_t greenEgg = 4, eggCount = 3, price = 700;
    OpenMailbox({MakeMail("sold/", {{Def::CoinItemId, price, {}, {}}}, {"<b>Ann", "700"}),
                 MakeMail("daily_reward_", practice::MakeItems(greenEgg, eggCount, "Ada"), {"2"}),
                 // A malformed mail mustn't cause a crash. Its first parameter should be a number.
                 MakeMail("invaded/", {}, {"broken"})});
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("<b>Ann")));
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("Green egg × 3")));

    const int32_t initialCoins = Me().Money();
    const int32_t initialRuvoCount = Me().Ruvos().GetCount();
    finger.Tap("UIHolder/GameMailListLayer/Gifts/BtnClaimAll");
    RunUntil([] { return Me().Mails().GetCount() == 0; });
    EXPECT_GE(Me().Money(), initialCoins + price) << "the daily reward may contain coins, too";
    EXPECT_EQ(Me().Ruvos().GetCount(), initialRuvoCount + eggCount);
}

TEST_F(MailScreen, ExpiredMailCannotBeClaimed) {
    MPMail mail = MakeMail("sold/", {}, {"Hana"});
    mail.expiredate = practice::Now() + 70;
    OpenMailbox({mail, MakeMail("sold/", {}, {"Bolt"})});
    EXPECT_THAT(GetVisibleTexts(), Not(Contains(HasSubstr("<1m left"))));
    SkipSeconds(20);
    app.RunFor(0.1);
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("<1m left")));

    SkipSeconds(60);
    TapMail("Hana paid");
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("Too late")));
    CloseMessage();
    EXPECT_THAT(GetVisibleTexts(), Not(Contains(HasSubstr("Hana paid"))));
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("Bolt paid")));
}

TEST_F(MailScreen, MailsWithoutGiftsAreShownInFull) {
    const std::string text =
        "Dear players,\n\nthe town is closed tonight from ten to eleven while we build a new "
        "bridge.\n\nSleep well!";
    MPMail notice = MakeMail("notice/", {}, {text});
    notice.title = "Closed tonight";
    notice.desc = "{0}";
    const std::string lostTrophies = "-3";
    const MPMail invasionReport = MakeMail("invaded/", {}, {lostTrophies, "Bolt"});
    OpenMailbox({MakeMail("sold/", {}, {"Hana"}), notice, invasionReport});
    TapMail("Hana paid");
    CloseMessage();

    // The list shows the text in a single line.
    TapMail("Dear players,  the town");
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr(text)));
    CloseMessage();

    TapMail("Bolt");
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("The base has fallen")));
    RunUntil([&] { return !Me().Mails().hasMail(*invasionReport.uid); });
    finger.Tap("MailDetailHUD/Bg/Buttons/BtnConfirm");
    EXPECT_FALSE(ObjectExists("MailDetailHUD"));
}

}  // namespace
}  // namespace ruvo
