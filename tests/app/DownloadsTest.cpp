#include <gmock/gmock.h>

#include "host/device/AudioPlayer.h"
#include "host/device/Bundle.h"
#include "host/device/Files.h"
#include "host/device/Network.h"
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
    /// Runs frames until the condition holds. Uses tiny time steps, so that only the network makes
    /// progress.
    template <class Condition>
    bool RunUntil(Condition condition, double frame = 0.0001) {
        return ruvo::RunUntil(app, condition, frame);
    }
    void Download(const std::string& file, std::optional<int32_t> version = {}) {
        DownloadHandler::Instance().QueueDownload(
            {server.GetBaseUrl() + file,
             [this, file](const DownloadOperation& done) {
                 events.push_back(file);
                 data = done.Response().data;
             },
             [this, file](const DownloadOperation& failed) {
                 events.push_back(file + " failed " + std::to_string(failed.RetryCount()));
                 error = failed.Response().error;
                 throw std::runtime_error("An error in a listener");
             },
             [this, file](const DownloadOperation&) { startedFiles.insert(file); }, version});
    }

    practice::FileServer server;
    std::vector<std::string> events;
    std::set<std::string> startedFiles;
    std::string data, error;
};

TEST_F(DownloadQueue, StartsOneDownloadPerFrameUpToThree) {
    // This server never responds, so the downloads stay pending.
    std::vector<std::shared_ptr<host::TcpSocket>> openSockets;
    host::Network network;
    const host::TcpListener silentServer(
        network, {"127.0.0.1", 0}, [&](auto socket) { openSockets.push_back(std::move(socket)); });
    for (const char* file : {"a", "b", "c", "d", "e"}) {
        DownloadHandler::Instance().QueueDownload(
            {Format("http://127.0.0.1:{0}/{1}", int{silentServer.Port()}, file),
             [](const DownloadOperation&) {}, [](const DownloadOperation&) {},
             [this, file](const DownloadOperation&) { startedFiles.insert(file); }});
    }
    EXPECT_TRUE(startedFiles.empty());
    for (const std::size_t count : {1, 2, 3, 3, 3}) {
        app.AdvanceFrame(0.0001);
        EXPECT_EQ(startedFiles.size(), count);
    }
    EXPECT_THROW(DownloadOperation("x", {}, {}, {}), std::invalid_argument);
}

TEST_F(DownloadQueue, RetriesFailuresWithIncreasingDelays) {
    const Log::Capture log;
    Download("late");
    Download("there");
    server.SetFiles({{"there", "1"}});
    ASSERT_TRUE(RunUntil([&] { return events.size() == 2; }));
    EXPECT_THAT(events, testing::UnorderedElementsAre("late failed 1", "there"));
    ASSERT_TRUE(RunUntil([&] { return events.size() == 3; }, 0.01));
    EXPECT_EQ(events.back(), "late failed 2");
    server.SetFiles({{"late", "2"}});
    const double start = Service<host::Clock>().RealTime();
    ASSERT_TRUE(RunUntil([&] { return events.size() == 4; }, 0.01));
    EXPECT_EQ(events.back(), "late");
    EXPECT_EQ(data, "2");
    EXPECT_GE(Service<host::Clock>().RealTime() - start, 1.9);
}

TEST_F(DownloadQueue, RejectsOversizedAssetLists) {
    server.SetFiles({{"list", std::string(17 << 20, ' ')}});
    Download("list");
    ASSERT_TRUE(RunUntil([&] { return !events.empty(); }));
    EXPECT_EQ(events.back(), "list failed 1");
    EXPECT_THAT(error, testing::HasSubstr("more than"));
}

struct AssetBundles : DownloadQueue {
    AssetBundles() {
        Write("out/staticdata/data.json~", "1");
        Write("out/Cell/Prefab/Cell/Own.json", R"({"UIBaseView": {}})");
        PublishBundles();
        auto& downloads = AAssetBundleDownloadManager::Instance();
        finishedSubscription = downloads.OnAssetBundleDownloadFinishedEvent.Subscribe(
            [this](std::string_view) { events.push_back("finished"); });
    }
    void PublishBundles() {
        files = practice::PackAssets(folder / "out", server.GetBaseUrl());
        server.SetFiles(files);
        // Ensures that the templates are only found in the downloaded bundles.
        Service<host::Assets>().Remove(folder);
    }
    bool Load(const std::string& list) {
        events.clear();
        AAssetBundleController::Instance().loadAssetList(list, server.GetBaseUrl() + "bundles/");
        return RunUntil([&] { return !events.empty(); });
    }

    practice::WebFiles files;
    Subscription finishedSubscription;
};

TEST_F(AssetBundles, BundlesAreDownloadedOnceAndProvideAssets) {
    auto& bundles = AAssetBundleController::Instance();
    ASSERT_TRUE(Load(files["lists/art.json"]));
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "Prefab/Cell/Own.json");
    EXPECT_NE(GetAssetsUtils::GetAsset<UIBaseView>("Prefab/Cell/Own"), nullptr);
    // Assets outside the bundles ship with the program.
    EXPECT_NE(GetAssetsUtils::GetTemplate("Prefab/HUD/TroviHUD"), nullptr);

    bundles.ClearAssetBundle();
    const Log::Capture log;
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "");
    EXPECT_EQ(log.Count("Bundle cell not found"), 1);
    const int sent = server.GetSentFileCount();
    ASSERT_TRUE(Load(files["lists/art.json"]));
    EXPECT_EQ(server.GetSentFileCount(), sent);
    EXPECT_EQ(bundles.GetBundleAsset("cell", "Other"), "");
    EXPECT_EQ(log.Count("File Other not found"), 1);
    ASSERT_TRUE(Load(files["lists/data.json"]));
    EXPECT_EQ(bundles.GetBundleAsset("staticdata", "data.json~"), "data.json~");
    EXPECT_EQ(bundles.GetBundleAsset("cell", "data.json~"), "");
    EXPECT_EQ(log.Count("Path data.json~ from cell not found"), 1);
}

TEST_F(AssetBundles, BundlesProvideSoundsFromAnyFolder) {
    struct SoundRecorder : host::AudioOutput {
        SoundRecorder() { Service<host::AudioPlayer>().SetOutput(this); }
        ~SoundRecorder() override { Service<host::AudioPlayer>().SetOutput(nullptr); }
        void Play(const std::filesystem::path& file) override {
            playedSounds.push_back(host::ReadFile(file).value());
        }
        void PlayMusic(const std::filesystem::path&) override {}
        void StopMusic() override {}
        void SetVolumes(float, float) override {}
        std::vector<std::string> playedSounds;
    } recorder;
    Write("out/sound/A.ogg", "A");
    Write("out/effect/B.ogg", "B");
    Write("out/effect/Victory.ogg", "new");
    Write("out/art/Sound/C.ogg", "C");
    // Another asset may have the same name as a sound.
    Write("out/effect/Defeat.json", "{}");
    PublishBundles();
    ASSERT_TRUE(Load(files["lists/art.json"]));
    for (const char* key : {"A", "B", "Victory", "C", "Defeat"}) {
        SoundManager::Instance().PlaySoundEffect(key);
    }
    ASSERT_EQ(recorder.playedSounds.size(), 5u);
    recorder.playedSounds.pop_back();
    EXPECT_THAT(recorder.playedSounds, ElementsAre("A", "B", "new", "C"));
}

TEST_F(AssetBundles, BundlesCanBeDownloadedWithoutAssetList) {
    const std::string address = server.GetBaseUrl() + "bundles/";
    // Both assets are in the same bundle, which is only downloaded once.
    checkAssetsVersion(
        std::array{AAssetBundleSource{"Own", address, "cell", "Prefab/Cell/Own.json"},
                   AAssetBundleSource{"Other", address, "cell", "Other.json"}});
    ASSERT_TRUE(RunUntil([&] { return !events.empty(); }));
    EXPECT_EQ(server.GetSentFileCount(), 1);
    EXPECT_EQ(AAssetBundleController::Instance().GetBundleAsset("Prefab/Cell/Own"),
              "Prefab/Cell/Own.json");
    AAssetBundleCacheVersion::Save(AAssetBundleCacheVersion::kUrlKey, address);
    EXPECT_EQ(AAssetBundleCacheVersion().baseUrl, address);
}

TEST_F(AssetBundles, FirstAssetListTakesPrecedence) {
    ASSERT_TRUE(Load(files["lists/art.json"]));
    Json laterList = Json::parse(files["lists/art.json"]);
    laterList[0]["version"] = 7;
    laterList[0]["relativePath"] = "Elsewhere";
    ASSERT_TRUE(Load(laterList.dump()));
    EXPECT_EQ(AAssetBundleController::Instance().GetBundleAsset("Prefab/Cell/Own"),
              "Prefab/Cell/Own.json");
    EXPECT_TRUE(host::ReadFile(Service<host::Assets>().Find("Prefab/Cell/Own.json")));
}

TEST_F(AssetBundles, NewBundleVersionReplacesPreviousOne) {
    ASSERT_TRUE(Load(files["lists/art.json"]));
    GetAssetsUtils::GetTemplate("Prefab/Cell/Own");
    Write("out/Cell/Prefab/Cell/Own.json", R"({"UIBaseView": {}, "/New": {}})");
    const auto republish = [&] {
        PublishBundles();
        AAssetBundleController::Instance().ClearAssetBundle();
        return Load(files["lists/art.json"]);
    };
    ASSERT_TRUE(republish());
    EXPECT_EQ(GetAssetsUtils::GetTemplate("Prefab/Cell/Own")->ChildCount(), 1);

    // Templates that are already loaded use the updated image.
    Write("stays/Sign.json", R"({"Image": {"sprite": "Icons/Coin"}})");
    Service<host::Assets>().Add(folder / "stays");
    host::CreateFromTemplate("Sign");
    for (const int width : {7, 9}) {
        Write("out/Cell/Icons/Coin.svg",
              Format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="5"/>)", width));
        ASSERT_TRUE(republish());
        EXPECT_EQ(host::CreateFromTemplate("Sign").Get<host::Image>()->GetSprite()->Width(), width);
    }

    std::filesystem::rename(folder / "out/Cell/Prefab/Cell", folder / "out/Cell/Prefab/Moved");
    ASSERT_TRUE(republish());
    EXPECT_EQ(AAssetBundleController::Instance().GetBundleAsset("cell", "Own"),
              "Prefab/Moved/Own.json");
}

TEST_F(AssetBundles, EmptyAssetListFinishesAndInvalidListThrows) {
    auto& bundles = AAssetBundleController::Instance();
    bundles.loadAssetList("[]", "");
    EXPECT_THAT(events, ElementsAre("finished"));
    for (const char* list :
         {"", "{}", R"([{"version": "1.5", "name": "a", "assets": []}])",
          R"([{"version": 1, "name": "a", "assets": []}, {"version": 9999999999, "name": "b"}])"}) {
        EXPECT_THROW(bundles.loadAssetList(list, ""), MalformedDataError) << list;
    }
    EXPECT_EQ(bundles.Sources().Count(), 0u);
    EXPECT_THAT(events, ElementsAre("finished"));
}

}  // namespace
}  // namespace ruvo
