#include <gmock/gmock.h>

#include <fstream>
#include <thread>

#include "app/WebViewHUD.h"
#include "app/model/AnalyticsRecords.h"
#include "app/model/Settings.h"
#include "core/DateTimeHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/ServerTime.h"
#include "home/news/NewsHUD.h"
#include "host/device/Links.h"
#include "host/objects/ComponentRegistry.h"
#include "host/time/Clock.h"
#include "tests/ui/Game.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

struct Adverts : GameWithData {
    using enum GlobalAdsManager::AdsResult;

    Adverts() {
        NotificationHelper::Instance().register_(
            NotificationDef::kEventOnAdsEnd, subscription, [this](const AnyRef& data) {
                results.push_back(*data.As<GlobalAdsManager::AdsResult>());
            });
        ads.Initialize();
        app.RunFor(0.1);
    }
    void Show() {
        ads.ShowAds();
        app.RunFor(0.5);
    }

    Subscription subscription;
    std::vector<GlobalAdsManager::AdsResult> results;
    GlobalAdsManager& ads = GlobalAdsManager::Instance();
};

TEST_F(Adverts, BuiltInAdvertsAlternateWithAdNetwork) {
    Service<Settings>().advertSetting = AdvertSetting::watched;
    constexpr const char* builtInAdvert = "On End Video:Finished";
    constexpr const char* rewardedVideo = "HandleRewardBasedVideoRewarded event";
    constexpr const char* interstitial = "HandleAdClosed event";
    for (const char* advert : {rewardedVideo, builtInAdvert, interstitial, builtInAdvert}) {
        const Log::Capture log;
        Show();
        EXPECT_EQ(log.Count(advert), 1) << advert;
    }
}

TEST_F(Adverts, EachWatchedAdvertIsRewardedOnce) {
    Service<Settings>().advertSetting = AdvertSetting::watched;
    constexpr int advertKinds = 4;
    for (int i = 0; i < advertKinds; ++i) Show();
    EXPECT_THAT(results, ElementsAre(Finish, Finish, Finish, Finish));
}

TEST_F(Adverts, UnknownNetworkIsIgnored) {
    ads.ShowAds(GlobalAdsManager::AdsType::Total);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

/// A fixture in which no advert has been loaded yet.
struct MissingAdvert : Adverts {
    MissingAdvert() {
        // Uses up the advert that has already loaded.
        GoogleAdsManager::Instance().ShowAds();
        app.RunFor(0.5);
        HUDController::Instance().DismissHUD<AdvertHUD>();
        Service<Settings>().advertSetting = AdvertSetting::none;
    }
};

TEST_F(MissingAdvert, ClosesLoadingPopup) {
    Show();
    EXPECT_THAT(results, ElementsAre(Failed));
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(MissingAdvert, DoesNotOpenIfItLoadsTooLate) {
    Show();
    Service<Settings>().advertSetting = AdvertSetting::panel;
    GoogleAdsManager::Instance().LoadAdsVideo();
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(Adverts, ClosingVideoEarlyForfeitsReward) {
    Show();
    host::Finger().Tap("AdvertHUD/Bg/BtnCloseHUD");
    EXPECT_THAT(results, ElementsAre(Cancel));
    app.RunFor(0.5);
    EXPECT_TRUE(HUDController::Instance().AnyAlert()) << "a message should explain the reason";
}

TEST_F(Adverts, BuiltInAdvertIsRewardedAfterCountdown) {
    ads.ShowAds(GlobalAdsManager::AdsType::BuiltIn);
    constexpr double countdownSeconds = 5;
    app.RunFor(countdownSeconds + 0.5);
    host::Finger().Tap("AdvertHUD/Bg/BtnConfirm");
    EXPECT_THAT(results, ElementsAre(Finish));
}

TEST_F(Adverts, LoadingPopupClosesWhenAdvertOpens) {
    ads.ShowAds(GlobalAdsManager::AdsType::BuiltIn);
    app.RunFor(0.5);
    EXPECT_TRUE(HUDController::Instance().findHUD<AdvertHUD>());
    EXPECT_FALSE(Service<host::Scenes>().FindComponent<LoadingHUD>())
        << "a loading popup would darken the advert";
}

TEST_F(Adverts, ResultsFromOtherThreadsArriveNextFrame) {
    std::thread([] { GoogleAdsManager::Instance().HandleRewardBasedVideoRewarded(); }).join();
    EXPECT_TRUE(results.empty());
    app.AdvanceFrame();
    EXPECT_THAT(results, ElementsAre(Finish));
}

struct Analytics : GameWithData {
    Analytics() { Service<Settings>().analyticsFile = (folder / "events").string(); }
    static void SetTime(int64_t unixTime) {
        Service<host::Clock>().SetUtcNow(DateTimeHelper::FromUnixTime(unixTime));
    }
    /// Returns the recorded events with this name.
    std::vector<Json> GetEvents(std::string_view name) const {
        std::ifstream file(folder / "events");
        std::vector<Json> events;
        for (std::string line; std::getline(file, line);) {
            Json event = Json::parse(line);
            if (event["event"] == name) events.push_back(std::move(event));
        }
        return events;
    }

    EngineAnalyticsManager& analytics = EngineAnalyticsManager::Instance();
};

TEST_F(Analytics, LoginIsRecorded) {
    SetTime(200);
    SignIn();
    const Json expectedEvent = {
        {"event", "Login"}, {"UUID", "4T9K2M"}, {"RTime", 200}, {"idx", 0}, {"json", "{}"}};
    EXPECT_THAT(GetEvents("Login"), ElementsAre(expectedEvent));
}

TEST_F(Analytics, ShopRecordIncludesTimesOfVisitAndPurchases) {
    constexpr int64_t entryTime = 100, purchaseTime = 150, exitTime = 200;
    constexpr int32_t shopId = 3, count = 1;
    SignIn();
    SetTime(entryTime);
    auto& record = analytics.GetRecordingEvent<ShopAnalytics>();
    SetTime(purchaseTime);
    record.AddBuyItem(shopId, count);
    SetTime(exitTime);
    analytics.PushRecordingEvent<ShopAnalytics>();

    const Json purchase = {{"shopID", shopId}, {"time", {purchaseTime}}, {"count", {count}}};
    const Json expectedRecord = {
        {"EnterTime", entryTime}, {"ExitTime", exitTime}, {"DataQ", Json::array({purchase})}};
    const auto events = GetEvents("Shop");
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(Json::parse(events[0].at("json").get<std::string>()), expectedRecord);
}

TEST_F(Analytics, RecordIsSubmittedOnlyOnce) {
    SignIn();
    analytics.GetRecordingEvent<ShopAnalytics>();
    analytics.PushRecordingEvent<ShopAnalytics>();
    analytics.PushRecordingEvent<ShopAnalytics>();
    EXPECT_EQ(GetEvents("Shop").size(), 1u);
}

TEST_F(Analytics, RecordFromBeforeLoginIsDiscarded) {
    analytics.GetRecordingEvent<ShopAnalytics>().AddBuyItem(1, 1);
    SignIn();
    EXPECT_THAT(analytics.GetRecordingEvent<ShopAnalytics>().purchases, testing::IsEmpty());
    EXPECT_THAT(GetEvents("Shop"), testing::IsEmpty());
}

TEST(VisitedScreens, AreRecordedExceptHome) {
    const host::Application app;
    GlobalAnalytics record;
    for (const char* name : {"HomeDefaultOverlay", "ShopLayer", "GameCharacterInfoLayer"}) {
        record.AddUiQ(name);
    }
    EXPECT_EQ(record.visitedScreens, "Shop/GameCharacterInfo/");
}

TEST(AnalyticsOverhead, IncludesPlayerIdTimeAndNames) {
    constexpr int32_t idLength = 24, timeLength = 10, namesLength = 20;
    const std::string playerId(idLength, 'a');
    EXPECT_EQ(EngineAnalyticsManager::GetOverheadLength(playerId, 1'700'000'000),
              idLength + timeLength + namesLength);
}

TEST_F(Analytics, ShortRecordOfScreensIsContinued) {
    SignIn();
    auto& record = analytics.GetRecordingEvent<GlobalAnalytics>();
    record.AddUiQ("ShopLayer");
    analytics.PushGlobalAnalytics();
    EXPECT_THAT(GetEvents("Global"), testing::IsEmpty());
    EXPECT_EQ(record.visitedScreens, "Shop/");
}

/// A fixture in which a record has been sent that is too long for one event.
struct LongRecord : Analytics {
    LongRecord() {
        SignIn();
        SetTime(1'700'000'000);
        auto& record = analytics.GetRecordingEvent<GlobalAnalytics>();
        // Non-ASCII characters are escaped, which makes them longer.
        for (int i = 0; i < 200; ++i) record.AddUiQ("é");
        fullRecord = EngineAnalyticsManager::ToJsonString(record);
        analytics.PushGlobalAnalytics();
        events = GetEvents("Global");
    }
    std::string fullRecord;
    std::vector<Json> events;
};

TEST_F(LongRecord, IsSentInNumberedParts) {
    ASSERT_GT(events.size(), 1u);
    std::string joinedParts;
    for (std::size_t i = 0; i < events.size(); ++i) {
        EXPECT_EQ(events[i].at("idx"), i);
        joinedParts += events[i].at("json").get<std::string>();
    }
    EXPECT_EQ(joinedParts, fullRecord);
}

TEST_F(LongRecord, PartsLeaveRoomForOtherParameters) {
    constexpr std::size_t maxEventLength = 500, otherParametersLength = 36;
    EXPECT_EQ(events.at(0).at("json").get<std::string>().size(),
              maxEventLength - otherParametersLength);
}

struct NewsPages : GameWithData {
    NewsPages() {
        Service<host::ComponentRegistry>().Register<WufScene>();
        Write("Scenes/Hall.json", R"({"WufScene": {}})");
        Write("UILayer/ShopLayer.json", R"({"UIBaseView": {}, "/AnimatedTitle": {"height": 90}})");
        Service<StaticDataContainer>().Replace(ParseJson(R"({"newsData": [
            {"id": 1, "fileName": "ends now", "startDate": 100, "endDate": 200},
            {"id": 2, "fileName": "starts now", "startDate": 200, "endDate": 300,
             "executeEvent": {"func": "goTo", "extras": ["ShopLayer"]}},
            {"id": 3, "fileName": "has started", "startDate": 150, "endDate": 300},
            {"id": 4, "fileName": "starts later", "startDate": 201, "endDate": 300},
            {"id": 5, "fileName": "has ended", "endDate": 199}]})",
                                                         "test"));
        SceneManager::Instance().replaceScene("Hall");
        app.RunFor(1.2);
        constexpr int64_t now = 200;
        Service<ServerTime>().UpdateServerTime(now);
    }
    void OpenNews() {
        Executor::excute({"show", {"GameNewsHUD"}});
        app.RunFor(0.5);
    }
    void TapNext() {
        host::Finger().Tap("GameNewsHUD/Bg/Content/SlideControl/btnNext");
        app.RunFor(1);
    }
    static float GetPageOffset() {
        return Service<host::Scenes>()
            .FindNodeByPath("GameNewsHUD/Bg/Content/UI_GridView")
            ->Get<GridView>()
            ->ContentOffset()
            .x;
    }
    /// Returns the name of the dot that represents the current page.
    static std::string GetSelectedDot() {
        for (const host::Toggle* const dot :
             Service<host::Scenes>()
                 .FindNodeByPath("GameNewsHUD/Bg/Content/SlideControl/Dots")
                 ->GetAllInChildren<host::Toggle>()) {
            if (dot->IsOn()) return dot->GetNode().Name();
        }
        return "none";
    }
};

TEST_F(NewsPages, CurrentPagesAreShownNewestFirst) {
    std::vector<std::string> pages;
    for (const News& page : NewsManager::Instance().NewsList()) pages.push_back(page.content);
    EXPECT_THAT(pages, ElementsAre("starts now", "has started", "ends now"));
}

TEST_F(NewsPages, OpeningNewsMarksThemAsSeenToday) {
    EXPECT_FALSE(NewsManager::Instance().IsShowDidToday);
    OpenNews();
    EXPECT_TRUE(NewsManager::Instance().IsShowDidToday);
}

TEST_F(NewsPages, TapOpensPagesLink) {
    const News& firstPage = NewsManager::Instance().NewsList().at(0);
    ASSERT_THAT(firstPage.action.extras, ElementsAre("ShopLayer"));
    OpenNews();
    host::Finger().Tap("GameNewsHUD/Bg/Content/UI_GridView");
    app.RunFor(0.5);
    EXPECT_EQ(HUDController::Instance().findHUD<NewsHUD>(), nullptr);
    const UIBaseView* const screen = SceneManager::Instance().getScene()->GetUIHolder().Current();
    ASSERT_NE(screen, nullptr);
    EXPECT_EQ(screen->GetNode().Name(), "ShopLayer");
}

TEST(NewsActions, AreIgnoredWithoutParameters) {
    // Only a crash can fail this test.
    for (const char* name : {"", "goTo", "show", "fly"}) Executor::excute({name, {}});
}

TEST_F(NewsPages, NextButtonReturnsFromLastPageToFirst) {
    OpenNews();
    const float firstPageOffset = GetPageOffset();
    TapNext();
    EXPECT_EQ(GetSelectedDot(), "2");
    TapNext();
    EXPECT_EQ(GetSelectedDot(), "3");
    EXPECT_NE(GetPageOffset(), firstPageOffset);

    TapNext();
    EXPECT_EQ(GetSelectedDot(), "1");
    EXPECT_EQ(GetPageOffset(), firstPageOffset);
}

struct WebLinks : testing::Test {
    WebLinks() {
        Service<host::Links>().SetUrlOpener(
            [this](const std::string& link) { openedLinks.push_back(link); });
    }
    const host::Application app;
    std::vector<std::string> openedLinks;
};

TEST_F(WebLinks, AreEncoded) {
    WebViewHelper::OpenUrl("https://a/b c");
    EXPECT_THAT(openedLinks, ElementsAre("https://a/b%20c"));
}

TEST_F(WebLinks, AreRejectedIfUnsafe) {
    for (const char* link : {"httpx://a", "file:///etc/passwd", "/etc/hosts.html", "../README.html",
                             "builtin/none.html", "builtin/Fonts.json"}) {
        const Log::Capture log;
        WebViewHelper::OpenUrl(link);
        EXPECT_EQ(log.Count("Can't open the page"), 1) << link;
    }
    EXPECT_THAT(openedLinks, testing::IsEmpty());
}

}  // namespace
}  // namespace ruvo
