#include <gmock/gmock.h>

#include "connection/answers/Handlers.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/SocialAnswers.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/ServerTime.h"
#include "player/model/ProfileManager.h"
#include "practice-server/requests/Requests.h"
#include "social/mail/GameMailListLayer.h"
#include "social/mail/MailDetailHUD.h"
#include "social/mail/MailGridViewItem.h"
#include "social/model/MailsManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "wire/BodyText.h"

namespace ruvo {
namespace {

using practice::MakeMail;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

/// Creates a mail with the coins that a buyer has paid Ada.
MPMail MakeSale(const std::string& buyer, int32_t price) {
    return MakeMail("sold/", practice::MakeItems(Def::CoinItemId, price, "Ada"),
                    {buyer, std::to_string(price)});
}

/// Creates a mail with green eggs, as a reward for stars.
MPMail MakeEggReward(int32_t count) {
    constexpr int32_t greenEgg = 4;
    return MakeMail("star_reward_", practice::MakeItems(greenEgg, count, "Ada"), {"2"});
}

/// A fixture with the mail screen, without a server. Requests are only recorded.
struct MailScreen : GameWithData {
    MailScreen() {
        SignIn();
        Service<ServerTime>().UpdateServerTime(practice::Now());
        Service<ServerLink>().showLoadingIndicator = [] {};
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
        host::CreateFromTemplate<GameMailListLayer>("UILayer/GameMailListLayer", &canvas).Show();
    }
    void Receive(const MPMail& mail) {
        onSocketMailUpdate(S2CMailListResponse::Parse(mail));
        app.RunFor(0.1);
    }
    /// Receives a mail without a gift.
    void ReceiveNotice(const std::string& text) {
        MPMail notice = MakeMail("notice/", {}, {text});
        notice.title = "Closed tonight";
        notice.desc = "{0}";
        Receive(notice);
    }
    /// Advances the clock in a single frame.
    void SkipSeconds(double seconds) { app.AdvanceFrame(seconds); }
    /// Taps the button of the only mail in the list.
    void TapMail() {
        const host::Node& cell = canvas.GetInChildren<MailGridViewItem>()->GetNode();
        finger.Tap(*cell.Find("Content/RewardClaimAnim/Claim"));
        app.RunFor(0.5);
    }
    static std::vector<std::string> GetVisibleTexts() {
        std::vector<std::string> texts;
        for (const UIText* const label : Service<host::Scenes>().FindComponents<UIText>())
            texts.push_back(label->GetText());
        return texts;
    }

    host::Finger finger;
    std::vector<std::string> sentRequests;
};

TEST_F(MailScreen, SaleIsReportedWithBuyer) {
    Receive(MakeSale("<b>Ann", 700));
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("<b>Ann paid")));
}

TEST_F(MailScreen, EggsInDailyRewardAreCounted) {
    constexpr int32_t greenEgg = 4;
    Receive(MakeMail("daily_reward_", practice::MakeItems(greenEgg, 3, "Ada"), {"2"}));
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("Green egg × 3")));
}

TEST_F(MailScreen, ReportWithInvalidParameterIsStillListed) {
    // The first parameter should be the number of trophies, and the second one a name.
    Receive(MakeMail("invaded/", {}, {"broken"}));
    EXPECT_THAT(GetVisibleTexts(), Contains(LanguageMgr::getText("mail/invaded/title")));
}

TEST_F(MailScreen, RemainingTimeIsUpdated) {
    constexpr int32_t minute = 60;
    MPMail mail = MakeMail("sold/", {}, {"Ann"});
    mail.expiredate = practice::Now() + minute + 10;
    Receive(mail);
    EXPECT_THAT(GetVisibleTexts(), Contains("1m left"));
    SkipSeconds(20);
    EXPECT_THAT(GetVisibleTexts(), Contains("<1m left"));
}

TEST_F(MailScreen, ExpiredMailCannotBeClaimed) {
    constexpr int32_t remainingSeconds = 70;
    MPMail mail = MakeSale("Ann", 700);
    mail.expiredate = practice::Now() + remainingSeconds;
    Receive(mail);
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("Ann paid")));
    SkipSeconds(remainingSeconds + 10);
    TapMail();
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("Too late")));
    EXPECT_THAT(GetVisibleTexts(), Not(Contains(HasSubstr("Ann paid"))));
    EXPECT_THAT(sentRequests, testing::IsEmpty());
}

TEST_F(MailScreen, ListShowsTextInSingleLine) {
    ReceiveNotice("Dear players,\n\nsleep well!");
    EXPECT_THAT(GetVisibleTexts(), Contains("Dear players,  sleep well!"));
}

TEST_F(MailScreen, MailWithoutGiftOpensInFull) {
    ReceiveNotice("Dear players,\n\nsleep well!");
    TapMail();
    ASSERT_NE(HUDController::Instance().findHUD<CommonHUD>(), nullptr);
    EXPECT_THAT(GetVisibleTexts(), Contains("Dear players,\n\nsleep well!"));
}

TEST_F(MailScreen, InvasionReportShowsResult) {
    const std::string lostTrophies = "-3";
    Receive(MakeMail("invaded/", {}, {lostTrophies, "Bolt"}));
    TapMail();
    EXPECT_THAT(GetVisibleTexts(), Contains(HasSubstr("The base has fallen")));
    finger.Tap("MailDetailHUD/Bg/Buttons/BtnConfirm");
    EXPECT_EQ(HUDController::Instance().findHUD<MailDetailHUD>(), nullptr);
}

TEST_F(MailScreen, OpeningMailMarksItAsRead) {
    const MPMail mail = MakeMail("sold/", {}, {"Ann"});
    Receive(mail);
    TapMail();
    EXPECT_THAT(sentRequests, ElementsAre(HasSubstr(*mail.uid)));
}

using MailsOnServer = GameWithServer;

TEST_F(MailsOnServer, AllGiftsCanBeClaimedTogether) {
    constexpr int32_t price = 1'000'000, eggCount = 3;
    const MPMail mailWithoutGift = MakeMail("invaded/", {}, {"-3", "Bolt"});
    StartGame([&](practice::Account& account) {
        account.profile.mails = {
            {MakeSale("Ann", price), MakeEggReward(eggCount), mailWithoutGift}};
    });
    Open<UIBaseView>("GameMailListLayer");
    const int32_t initialCoins = Me().Money(), initialRuvoCount = Me().Ruvos().GetCount();
    finger.Tap("UIHolder/GameMailListLayer/Gifts/BtnClaimAll");
    RunUntil([] { return Me().Mails().GetCount() == 0; });
    // The server may also add the daily reward, which is much smaller.
    EXPECT_GE(Me().Money(), initialCoins + price);
    EXPECT_EQ(Me().Ruvos().GetCount(), initialRuvoCount + eggCount);
}

}  // namespace
}  // namespace ruvo
