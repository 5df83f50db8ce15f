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
    EXPECT_THAT(results, ElementsAre(Finish, Finish, Finish, Finish));
}

TEST_F(Adverts, UnknownNetworkIsIgnored) {
    ads.ShowAds(GlobalAdsManager::AdsType::Total);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(Adverts, LoadingPopupClosesIfNoAdvertIsAvailable) {
    // Uses up the advert that has already loaded.
    GoogleAdsManager::Instance().ShowAds();
    app.RunFor(0.5);
    HUDController::Instance().DismissHUD<AdvertHUD>();

    Service<Settings>().advertSetting = AdvertSetting::none;
    Show();
    EXPECT_THAT(results, ElementsAre(Failed));
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    Service<Settings>().advertSetting = AdvertSetting::panel;
    GoogleAdsManager::Instance().LoadAdsVideo();
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "an advert that loads late doesn't open";
}

TEST_F(Adverts, OnlyFullyWatchedVideosAreRewarded) {
    Show();
    host::Finger().Tap("AdvertHUD/Bg/BtnCloseHUD");
    EXPECT_THAT(results, ElementsAre(Cancel));
    app.RunFor(0.5);
    // A message explains the reason.
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");

    results.clear();
    Show();
    constexpr double countdownSeconds = 5;
    app.RunFor(countdownSeconds);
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
    SignIn();
    const auto events = GetEvents("Login");
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0]["json"], "{}");
}

TEST_F(Analytics, RecordIncludesOpeningAndPushingTimes) {
    SignIn();
    SetTime(100);
    analytics.GetRecordingEvent<ShopAnalytics>();
    SetTime(150);
    constexpr int32_t shopId = 3, count = 1;
    analytics.GetRecordingEvent<ShopAnalytics>().AddBuyItem(shopId, count);
    SetTime(200);
    analytics.PushRecordingEvent<ShopAnalytics>();
    // Has no effect, because the record has already been submitted.
    analytics.PushRecordingEvent<ShopAnalytics>();

    const auto events = GetEvents("Shop");
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0], Json({{"event", "Shop"},
                               {"UUID", "4T9K2M"},
                               {"RTime", 200},
                               {"idx", 0},
                               {"json", R"({"DataQ":[{"shopID":3,"time":[150],"count":[1]}],)"
                                        R"("EnterTime":100,"ExitTime":200})"}}));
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

TEST_F(Analytics, LongRecordsAreSentInParts) {
    SignIn();
    SetTime(1'700'000'000);
    auto& record = analytics.GetRecordingEvent<GlobalAnalytics>();
    record.AddUiQ("ShopLayer");
    analytics.PushGlobalAnalytics();
    EXPECT_THAT(GetEvents("Global"), testing::IsEmpty()) << "the record is still too short";
    EXPECT_EQ(record.visitedScreens, "Shop/");

    // Each screen takes seven characters: "\u00e9/".
    for (int i = 0; i < 200; ++i) record.AddUiQ("é");
    const std::string fullRecord = EngineAnalyticsManager::ToJsonString(record);
    analytics.PushGlobalAnalytics();

    // An event has 500 characters, including the player's ID, the time and the names.
    constexpr std::size_t maxPartSize = 500 - (6 + 10 + 20);
    int partCount = 0;
    std::string joinedParts;
    for (const Json& event : GetEvents("Global")) {
        EXPECT_EQ(event.at("idx"), partCount++);
        const auto part = event.at("json").get<std::string>();
        EXPECT_LE(part.size(), maxPartSize);
        joinedParts += part;
    }
    EXPECT_EQ(joinedParts, fullRecord);
    EXPECT_EQ(partCount, 4) << "for " << fullRecord.size() << " characters";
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
};

TEST_F(NewsPages, CurrentPagesAreShownNewestFirst) {
    std::vector<std::string> pages;
    for (const News& page : NewsManager::Instance().NewsList()) pages.push_back(page.content);
    EXPECT_THAT(pages, ElementsAre("starts now", "has started", "ends now"));
}

TEST_F(NewsPages, TapOpensPagesLink) {
    EXPECT_FALSE(NewsManager::Instance().IsShowDidToday);
    OpenNews();
    EXPECT_TRUE(NewsManager::Instance().IsShowDidToday) << "home would open the news again";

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

TEST_F(NewsPages, NextButtonWrapsAroundToFirstPage) {
    OpenNews();
    const std::string control = "GameNewsHUD/Bg/Content/SlideControl/";
    const auto& view = *Service<host::Scenes>()
                            .FindNodeByPath("GameNewsHUD/Bg/Content/UI_GridView")
                            ->Get<GridView>();
    /// Returns how far the pages move to the right.
    const auto tapNext = [&] {
        const float before = view.ContentOffset().x;
        host::Finger().Tap(control + "btnNext");
        app.RunFor(1);
        return view.ContentOffset().x - before;
    };
    const auto isDotSelected = [&](const char* number) {
        return Service<host::Scenes>()
            .FindNodeByPath(control + "Dots/" + number)
            ->Get<host::Toggle>()
            ->IsOn();
    };
    EXPECT_LT(tapNext(), 0);
    EXPECT_TRUE(isDotSelected("2"));
    EXPECT_LT(tapNext(), 0);
    EXPECT_TRUE(isDotSelected("3"));
    EXPECT_GT(tapNext(), 0) << "the first page is to the left of the last one";
    EXPECT_TRUE(isDotSelected("1"));
}

TEST(WebLinks, AreOpenedOnlyIfSafe) {
    const host::Application app;
    std::vector<std::string> openedLinks;
    Service<host::Links>().SetUrlOpener(
        [&](const std::string& link) { openedLinks.push_back(link); });
    WebViewHelper::OpenUrl("https://a/b c");
    for (const char* link : {"httpx://a", "file:///etc/passwd", "/etc/hosts.html", "../README.html",
                             "builtin/none.html", "builtin/Fonts.json"}) {
        const Log::Capture log;
        WebViewHelper::OpenUrl(link);
        EXPECT_EQ(log.Count("Can't open the page"), 1) << link;
    }
    EXPECT_THAT(openedLinks, ElementsAre("https://a/b%20c"));
}

}  // namespace
}  // namespace ruvo
