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

TEST_F(Adverts, AdvertNetworksAlternate) {
    Service<Settings>().advertSetting = AdvertSetting::watched;
    const Log::Capture log;
    for (const int fromEngine : {0, 1, 1, 2}) {
        Show();
        EXPECT_EQ(log.Count("On End Video:Finished"), fromEngine);
    }
    // The mobile network shows a rewarded video first, then an interstitial.
    EXPECT_EQ(log.Count("HandleRewardBasedVideoRewarded event"), 1);
    EXPECT_EQ(log.Count("HandleAdClosed event"), 1);
    EXPECT_THAT(results, ElementsAre(Finish, Finish, Finish, Finish));
    ads.ShowAds(GlobalAdsManager::AdsType::Total);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(Adverts, LoadingPopupClosesIfNoAdvertIsAvailable) {
    GoogleAdsManager::Instance().ShowAds();
    app.RunFor(0.5);
    HUDController::Instance().DismissHUD<AdvertHUD>();
    Service<Settings>().advertSetting = AdvertSetting::none;
    Show();
    EXPECT_THAT(results, ElementsAre(Failed));
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    // An advert that finishes loading later doesn't open automatically.
    Service<Settings>().advertSetting = AdvertSetting::panel;
    GoogleAdsManager::Instance().LoadAdsVideo();
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
}

TEST_F(Adverts, OnlyFullyWatchedVideosAreRewarded) {
    Show();
    host::Finger().Tap("AdvertHUD/Bg/BtnCloseHUD");
    EXPECT_THAT(results, ElementsAre(Cancel));
    app.RunFor(0.5);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    Show();
    EXPECT_FALSE(Service<host::Scenes>().FindComponent<LoadingHUD>())
        << "a loading popup would darken the advert";
    app.RunFor(5);
    host::Finger().Tap("AdvertHUD/Bg/BtnConfirm");
    EXPECT_THAT(results, ElementsAre(Cancel, Finish));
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
    std::vector<Json> Events() const {
        std::ifstream file(folder / "events");
        std::vector<Json> events;
        for (std::string line; std::getline(file, line);) events.push_back(Json::parse(line));
        return events;
    }

    EngineAnalyticsManager& analytics = EngineAnalyticsManager::Instance();
};

TEST_F(Analytics, RecordIncludesOpeningAndPushingTimes) {
    analytics.GetRecordingEvent<ShopAnalytics>().AddBuyItem(1, 1);
    SignIn();
    SetTime(100);
    analytics.GetRecordingEvent<ShopAnalytics>();
    SetTime(150);
    analytics.GetRecordingEvent<ShopAnalytics>().AddBuyItem(3, 1);
    SetTime(200);
    analytics.PushRecordingEvent<ShopAnalytics>();
    analytics.PushRecordingEvent<ShopAnalytics>();
    const auto events = Events();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0]["event"], "Login");
    EXPECT_EQ(events[0]["json"], "{}");
    EXPECT_EQ(events[1], Json({{"event", "Shop"},
                               {"UUID", "4T9K2M"},
                               {"RTime", 200},
                               {"idx", 0},
                               {"json", R"({"DataQ":[{"shopID":3,"time":[150],"count":[1]}],)"
                                        R"("EnterTime":100,"ExitTime":200})"}}));
}

TEST_F(Analytics, LongRecordsAreSplitIntoParts) {
    EXPECT_EQ(EngineAnalyticsManager::GetOverheadLength(std::string(24, 'a'), 1'700'000'000), 54);
    SignIn();
    SetTime(1'700'000'000);
    auto& record = analytics.GetRecordingEvent<GlobalAnalytics>();
    for (const char* name : {"HomeDefaultOverlay", "ShopLayer", "GameCharacterInfoLayer"}) {
        record.AddUiQ(name);
    }
    EXPECT_EQ(record.visitedScreens, "Shop/GameCharacterInfo/");
    analytics.PushGlobalAnalytics();
    EXPECT_EQ(Events().size(), 1u);
    for (int i = 0; i < 200; ++i) record.AddUiQ("é");
    const std::string fullRecord = EngineAnalyticsManager::ToJsonString(record);
    analytics.PushGlobalAnalytics();
    std::string parts;
    const auto events = Events();
    for (std::size_t i = 1; i < events.size(); ++i) {
        EXPECT_EQ(events[i]["idx"], i - 1);
        parts += events[i]["json"];
        EXPECT_LE(events[i]["json"].get<std::string>().size(), 464u);
    }
    EXPECT_EQ(parts, fullRecord);
    EXPECT_EQ(events.size(), 1 + (fullRecord.size() + 463) / 464);
}

struct NewsPages : GameWithData {
    NewsPages() {
        Service<host::ComponentRegistry>().Register<WufScene>();
        Write("Scenes/Hall.json", R"({"WufScene": {}})");
        Write("UILayer/ShopLayer.json", R"({"UIBaseView": {}, "/AnimatedTitle": {"height": 90}})");
        Service<StaticDataContainer>().Replace(ParseJson(R"({"newsData": [
            {"id": 1, "startDate": 100, "endDate": 200, "fileName": "a"},
            {"id": 2, "startDate": 200, "endDate": 300, "fileName": "b",
             "executeEvent": {"func": "goTo", "extras": ["ShopLayer"]}},
            {"id": 3, "startDate": 150, "endDate": 300, "fileName": "c"},
            {"id": 4, "startDate": 201, "endDate": 300}, {"id": 5, "endDate": 199}]})",
                                                         "test"));
        SceneManager::Instance().replaceScene("Hall");
        app.RunFor(1.2);
        Service<ServerTime>().UpdateServerTime(200);
    }
};

TEST_F(NewsPages, NewestPageIsFirstAndTapOpensItsLink) {
    std::vector<int32_t> ids;
    for (const News& page : NewsManager::Instance().NewsList()) ids.push_back(page.id);
    EXPECT_THAT(ids, ElementsAre(2, 3, 1));
    EXPECT_FALSE(NewsManager::Instance().IsShowDidToday);

    Executor::excute({"show", {"GameNewsHUD"}});
    app.RunFor(0.5);
    EXPECT_TRUE(NewsManager::Instance().IsShowDidToday);
    host::Finger().Tap("GameNewsHUD/Bg/Content/UI_GridView");
    app.RunFor(0.5);
    EXPECT_EQ(HUDController::Instance().findHUD<NewsHUD>(), nullptr);
    const UIBaseView* const screen = SceneManager::Instance().getScene()->GetUIHolder().Current();
    ASSERT_NE(screen, nullptr);
    EXPECT_EQ(screen->GetNode().Name(), "ShopLayer");
    for (const char* name : {"", "goTo", "show", "fly"}) Executor::excute({name, {}});
}

TEST_F(NewsPages, NextButtonWrapsAroundToFirstPage) {
    Executor::excute({"show", {"GameNewsHUD"}});
    app.RunFor(0.5);
    const std::string control = "GameNewsHUD/Bg/Content/SlideControl/";
    const auto& view = *Service<host::Scenes>()
                            .FindNodeByPath("GameNewsHUD/Bg/Content/UI_GridView")
                            ->Get<GridView>();
    for (const int page : {1, 2, 0}) {
        const float before = view.ContentOffset().x;
        host::Finger().Tap(control + "btnNext");
        app.RunFor(1);
        EXPECT_EQ(view.ContentOffset().x < before, page != 0);
        const std::string dot = control + "Dots/" + std::to_string(page + 1);
        EXPECT_TRUE(Service<host::Scenes>().FindNodeByPath(dot)->Get<host::Toggle>()->IsOn())
            << page;
    }
}

TEST_F(NewsPages, UnsafeLinksAreNotOpened) {
    std::vector<std::string> opened;
    Service<host::Links>().SetUrlOpener([&](const std::string& link) { opened.push_back(link); });
    const Log::Capture log;
    for (const char* link : {"https://a/b c", "httpx://a", "file:///etc/passwd", "/etc/hosts.html",
                             "../README.html", "builtin/none.html", "builtin/Fonts.json"}) {
        WebViewHelper::OpenUrl(link);
    }
    EXPECT_THAT(opened, ElementsAre("https://a/b%20c"));
    EXPECT_EQ(log.Count("Can't open the page"), 6);
}

}  // namespace
}  // namespace ruvo
