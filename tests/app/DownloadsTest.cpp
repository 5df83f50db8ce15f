#include <gmock/gmock.h>

#include "host/device/Bundle.h"
#include "host/device/Files.h"
#include "host/device/Network.h"
#include "host/device/Sounds.h"
#include "host/time/Clock.h"
#include "host/ui/Image.h"
#include "practice-server/FileServer.h"
#include "tests/screens/Patience.h"
#include "tests/ui/Game.h"
#include "ui/resources/AAssetBundleController.h"
#include "ui/resources/AAssetBundleDownloadManager.h"
#include "ui/resources/GetAssetsUtils.h"
#include "ui/resources/SoundManager.h"
#include "ui/resources/waiting/BundleVersions.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

struct DownloadQueue : Game {
    /// Lets the network work while the game's clock almost stands.
    template <class Condition>
    bool PlayUntil(Condition condition, double frame = 0.0001) {
        return ruvo::PlayUntil(app, condition, frame);
    }
    void Get(const std::string& file, std::optional<int32_t> version = {}) {
        DownloadHandler::Instance().Get(
            {server.Address() + file,
             [this, file](const DownloadOperation& done) {
                 events.push_back(file);
                 data = done.Response().data;
             },
             [this, file](const DownloadOperation& failed) {
                 events.push_back(file + " failed " + std::to_string(failed.RetryCount()));
                 error = failed.Response().error;
                 throw std::runtime_error("A listener's own mistake");
             },
             [this, file](const DownloadOperation&) { running.insert(file); }, version});
    }

    practice::FileServer server;
    std::vector<std::string> events;
    std::set<std::string> running;
    std::string data, error;
};

TEST_F(DownloadQueue, StartsOneAFrameAndThreeAtATime) {
    // Nobody answers here, so they stay on their way.
    std::vector<std::shared_ptr<host::TcpSocket>> unanswered;
    host::Network network;
    const host::TcpListener silent(network, {"127.0.0.1", 0},
                                   [&](auto socket) { unanswered.push_back(std::move(socket)); });
    for (const char* file : {"a", "b", "c", "d", "e"}) {
        DownloadHandler::Instance().Get(
            {Format("http://127.0.0.1:{0}/{1}", int{silent.Port()}, file),
             [](const DownloadOperation&) {}, [](const DownloadOperation&) {},
             [this, file](const DownloadOperation&) { running.insert(file); }});
    }
    EXPECT_TRUE(running.empty());
    for (const std::size_t count : {1, 2, 3, 3, 3}) {
        app.Frame(0.0001);
        EXPECT_EQ(running.size(), count);
    }
    EXPECT_THROW(DownloadOperation("x", {}, {}, {}), std::invalid_argument);
}

TEST_F(DownloadQueue, WhatFailsComesAgainAfterGrowingPauses) {
    const Log::Capture log;
    Get("late");
    Get("there");
    server.Offer({{"there", "1"}});
    ASSERT_TRUE(PlayUntil([&] { return events.size() == 2; }));
    EXPECT_THAT(events, testing::UnorderedElementsAre("late failed 1", "there"));
    ASSERT_TRUE(PlayUntil([&] { return events.size() == 3; }, 0.01));
    EXPECT_EQ(events.back(), "late failed 2");
    server.Offer({{"late", "2"}});
    const double start = Service<host::Clock>().RealTime();
    ASSERT_TRUE(PlayUntil([&] { return events.size() == 4; }, 0.01));
    EXPECT_EQ(events.back(), "late");
    EXPECT_EQ(data, "2");
    EXPECT_GE(Service<host::Clock>().RealTime() - start, 1.9);
}

TEST_F(DownloadQueue, AListIsShortWhateverComes) {
    server.Offer({{"list", std::string(17 << 20, ' ')}});
    Get("list");
    ASSERT_TRUE(PlayUntil([&] { return !events.empty(); }));
    EXPECT_EQ(events.back(), "list failed 1");
    EXPECT_THAT(error, testing::HasSubstr("more than"));
}

struct Bundles : DownloadQueue {
    Bundles() {
        Write("out/staticdata/data.json~", "1");
        Write("out/Cell/Prefab/Cell/Own.json", R"({"UIBaseView": {}})");
        Publish();
        auto& downloads = AAssetBundleDownloadManager::Instance();
        finished = downloads.OnAssetBundleDownloadFinishedEvent.Subscribe(
            [this](std::string_view) { events.push_back("finished"); });
    }
    void Publish() {
        files = practice::PackAssets(folder / "out", server.Address());
        server.Offer(files);
        // The templates in it are found in the download only.
        Service<host::Assets>().Remove(folder);
    }
    bool Load(const std::string& list) {
        events.clear();
        AAssetBundleController::Instance().loadAssetList(list, server.Address() + "bundles/");
        return PlayUntil([&] { return !events.empty(); });
    }

    practice::WebFiles files;
    Subscription finished;
};

TEST_F(Bundles, AreDownloadedOnceAndTheirAssetsFound) {
    auto& bundles = AAssetBundleController::Instance();
    ASSERT_TRUE(Load(files["lists/art.json"]));
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "Prefab/Cell/Own.json");
    EXPECT_NE(GetAssetsUtils::GetAsset<UIBaseView>("Prefab/Cell/Own"), nullptr);
    // What no bundle holds came with the program.
    EXPECT_NE(GetAssetsUtils::GetTemplate("Prefab/HUD/TroviHUD"), nullptr);

    bundles.ClearAssetBundle();
    const Log::Capture log;
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "");
    EXPECT_EQ(log.Count("Bundle cell not found"), 1);
    const int sent = server.SentCount();
    ASSERT_TRUE(Load(files["lists/art.json"]));
    EXPECT_EQ(server.SentCount(), sent);
    EXPECT_EQ(bundles.GetBundleAsset("cell", "Other"), "");
    EXPECT_EQ(log.Count("File Other not found"), 1);
    ASSERT_TRUE(Load(files["lists/data.json"]));
    EXPECT_EQ(bundles.GetBundleAsset("staticdata", "data.json~"), "data.json~");
    EXPECT_EQ(bundles.GetBundleAsset("cell", "data.json~"), "");
    EXPECT_EQ(log.Count("Path data.json~ from cell not found"), 1);
}

TEST_F(Bundles, BringSoundsInAnyFolder) {
    struct Ear : host::Loudspeaker {
        Ear() { Service<host::Sounds>().Connect(this); }
        ~Ear() override { Service<host::Sounds>().Connect(nullptr); }
        void Play(const std::filesystem::path& file) override {
            heard.push_back(host::ReadFile(file).value());
        }
        void PlayMusic(const std::filesystem::path&) override {}
        void StopMusic() override {}
        void SetVolumes(float, float) override {}
        std::vector<std::string> heard;
    } ear;
    Write("out/sound/A.ogg", "A");
    Write("out/effect/B.ogg", "B");
    Write("out/effect/Victory.ogg", "new");
    Write("out/art/Sound/C.ogg", "C");
    // Something else may have the same name.
    Write("out/effect/Defeat.json", "{}");
    Publish();
    ASSERT_TRUE(Load(files["lists/art.json"]));
    for (const char* key : {"A", "B", "Victory", "C", "Defeat"}) {
        SoundManager::Instance().PlaySoundEffect(key);
    }
    ASSERT_EQ(ear.heard.size(), 5u);
    ear.heard.pop_back();
    EXPECT_THAT(ear.heard, ElementsAre("A", "B", "new", "C"));
}

TEST_F(Bundles, CanBeHadWithoutAList) {
    const std::string address = server.Address() + "bundles/";
    // One download for both.
    checkAssetsVersion(
        std::array{AAssetBundleSource{"Own", address, "cell", "Prefab/Cell/Own.json"},
                   AAssetBundleSource{"Other", address, "cell", "Other.json"}});
    ASSERT_TRUE(PlayUntil([&] { return !events.empty(); }));
    EXPECT_EQ(server.SentCount(), 1);
    EXPECT_EQ(AAssetBundleController::Instance().GetBundleAsset("Prefab/Cell/Own"),
              "Prefab/Cell/Own.json");
    AAssetBundleCacheVersion::Save(AAssetBundleCacheVersion::kUrl, address);
    EXPECT_EQ(AAssetBundleCacheVersion().url, address);
}

TEST_F(Bundles, OneInBothListsStaysAsTheFirstHasIt) {
    ASSERT_TRUE(Load(files["lists/art.json"]));
    Json later = Json::parse(files["lists/art.json"]);
    later[0]["version"] = 7;
    later[0]["relativePath"] = "Elsewhere";
    ASSERT_TRUE(Load(later.dump()));
    EXPECT_EQ(AAssetBundleController::Instance().GetBundleAsset("Prefab/Cell/Own"),
              "Prefab/Cell/Own.json");
    EXPECT_TRUE(host::ReadFile(Service<host::Assets>().Find("Prefab/Cell/Own.json")));
}

TEST_F(Bundles, ANewVersionTakesTheOldOnesPlace) {
    ASSERT_TRUE(Load(files["lists/art.json"]));
    GetAssetsUtils::GetTemplate("Prefab/Cell/Own");
    Write("out/Cell/Prefab/Cell/Own.json", R"({"UIBaseView": {}, "/New": {}})");
    const auto renew = [&] {
        Publish();
        AAssetBundleController::Instance().ClearAssetBundle();
        return Load(files["lists/art.json"]);
    };
    ASSERT_TRUE(renew());
    EXPECT_EQ(GetAssetsUtils::GetTemplate("Prefab/Cell/Own")->ChildCount(), 1);

    // A template that stays shows the pictures that come.
    Write("stays/Sign.json", R"({"Image": {"sprite": "Icons/Coin"}})");
    Service<host::Assets>().Add(folder / "stays");
    host::CreateFromTemplate("Sign");
    for (const int width : {7, 9}) {
        Write("out/Cell/Icons/Coin.svg",
              Format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="5"/>)", width));
        ASSERT_TRUE(renew());
        EXPECT_EQ(host::CreateFromTemplate("Sign").Get<host::Image>()->GetSprite()->Width(), width);
    }

    std::filesystem::rename(folder / "out/Cell/Prefab/Cell", folder / "out/Cell/Prefab/Moved");
    ASSERT_TRUE(renew());
    EXPECT_EQ(AAssetBundleController::Instance().GetBundleAsset("cell", "Own"),
              "Prefab/Moved/Own.json");
}

TEST_F(Bundles, AnEmptyListIsFinishedAtOnceAndADamagedOneChangesNothing) {
    auto& bundles = AAssetBundleController::Instance();
    bundles.loadAssetList("[]", "");
    EXPECT_THAT(events, ElementsAre("finished"));
    for (const char* list :
         {"", "{}", R"([{"version": "1.5", "name": "a", "assets": []}])",
          R"([{"version": 1, "name": "a", "assets": []}, {"version": 9999999999, "name": "b"}])"}) {
        EXPECT_THROW(bundles.loadAssetList(list, ""), MalformedData) << list;
    }
    EXPECT_EQ(bundles.Sources().Count(), 0u);
    EXPECT_THAT(events, ElementsAre("finished"));
}

}  // namespace
}  // namespace ruvo
