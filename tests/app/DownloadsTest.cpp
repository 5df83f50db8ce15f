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
    /// Waits for the next event, and returns it.
    std::string AwaitEvent() {
        events.clear();
        return RunUntil([&] { return !events.empty(); }) ? events.front() : "timed out";
    }
    /// Returns the time until the next download starts, in seconds.
    double MeasureRetryDelay() {
        const auto& clock = Service<host::Clock>();
        const double start = clock.RealTime();
        EXPECT_TRUE(RunUntil([] { return DownloadHandler::Instance().IsDownloading(); }, 0.1));
        return clock.RealTime() - start;
    }
    void Download(const std::string& file) {
        DownloadHandler::Instance().QueueDownload(
            {baseUrl + file,
             [this, file](const DownloadOperation& done) {
                 events.push_back(file);
                 data = done.Response().data;
             },
             [this, file](const DownloadOperation& failed) {
                 events.push_back(file + " failed " + std::to_string(failed.FailureCount()));
                 error = failed.Response().error;
                 throw std::runtime_error("An error in a listener, which doesn't stop the queue");
             },
             [this, file](const DownloadOperation&) { startedFiles.insert(file); }});
    }

    practice::FileServer server;
    std::string baseUrl = server.GetBaseUrl();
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
    baseUrl = Format("http://127.0.0.1:{0}/", int{silentServer.Port()});
    for (const char* file : {"a", "b", "c", "d", "e"}) Download(file);
    EXPECT_TRUE(startedFiles.empty());
    for (const std::size_t count : {1, 2, 3, 3, 3}) {
        app.AdvanceFrame(0.0001);
        EXPECT_EQ(startedFiles.size(), count);
    }
}

TEST_F(DownloadQueue, RetriesFailuresWithIncreasingDelays) {
    const Log::Capture log;
    server.SetFiles({{"existing", "1"}});
    Download("late");
    Download("existing");
    ASSERT_TRUE(RunUntil([&] { return events.size() == 2; }));
    EXPECT_THAT(events, testing::UnorderedElementsAre("late failed 1", "existing"))
        << "the failure doesn't stop the other download";

    EXPECT_NEAR(MeasureRetryDelay(), 1, 0.2);
    EXPECT_EQ(AwaitEvent(), "late failed 2");

    server.SetFiles({{"late", "content"}});
    EXPECT_NEAR(MeasureRetryDelay(), 2, 0.2);
    EXPECT_EQ(AwaitEvent(), "late");
    EXPECT_EQ(data, "content");
}

TEST_F(DownloadQueue, RejectsOversizedAssetLists) {
    constexpr std::size_t mebibyte = 1 << 20, maxSize = 16 * mebibyte;
    server.SetFiles({{"list", std::string(maxSize + mebibyte, ' ')}});
    Download("list");
    EXPECT_EQ(AwaitEvent(), "list failed 1");
    EXPECT_THAT(error, testing::HasSubstr("more than"));
}

TEST(DownloadListeners, AreRequired) {
    EXPECT_THROW(DownloadOperation("x", {}, {}, {}), std::invalid_argument);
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
        bundles.loadAssetList(list, server.GetBaseUrl() + "bundles/");
        return RunUntil([&] { return !events.empty(); });
    }
    bool LoadArt() { return Load(files["lists/art.json"]); }
    bool LoadData() { return Load(files["lists/data.json"]); }
    /// Publishes the changed bundles, and loads them as the title screen does.
    bool PublishAndReload() {
        PublishBundles();
        bundles.ClearAssetBundle();
        return LoadArt();
    }

    AAssetBundleController& bundles = AAssetBundleController::Instance();
    practice::WebFiles files;
    Subscription finishedSubscription;
};

TEST_F(AssetBundles, BundlesProvideAssets) {
    ASSERT_TRUE(LoadArt());
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "Prefab/Cell/Own.json");
    EXPECT_NE(GetAssetsUtils::GetAsset<UIBaseView>("Prefab/Cell/Own"), nullptr);
    EXPECT_NE(GetAssetsUtils::GetTemplate("Prefab/HUD/TroviHUD"), nullptr)
        << "the built-in templates stay available";

    ASSERT_TRUE(LoadData());
    EXPECT_EQ(bundles.GetBundleAsset("staticdata", "data.json~"), "data.json~");
}

TEST_F(AssetBundles, BundlesAreDownloadedOnlyOnce) {
    ASSERT_TRUE(LoadArt());
    const int sentFileCount = server.GetSentFileCount();
    bundles.ClearAssetBundle();
    EXPECT_FALSE(bundles.HasBundleAsset("Prefab/Cell/Own"));

    ASSERT_TRUE(LoadArt());
    EXPECT_TRUE(bundles.HasBundleAsset("Prefab/Cell/Own"));
    EXPECT_EQ(server.GetSentFileCount(), sentFileCount);
}

TEST_F(AssetBundles, MissingAssetsAreReported) {
    ASSERT_TRUE(LoadArt());
    ASSERT_TRUE(LoadData());
    const struct {
        const char *bundle, *file, *error;
    } cases[] = {{"none", "Own", "Bundle none not found"},
                 {"cell", "Other", "File Other not found"},
                 {"cell", "data.json~", "Path data.json~ from cell not found"}};
    for (const auto& [bundle, file, expectedError] : cases) {
        const Log::Capture log;
        EXPECT_EQ(bundles.GetBundleAsset(bundle, file), "");
        EXPECT_EQ(log.Count(expectedError), 1) << expectedError;
    }
}

/// Records the content of the sound files that are played.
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
};

TEST_F(AssetBundles, BundlesProvideSoundsFromAnyFolder) {
    Write("out/sound/A.ogg", "A");
    Write("out/effect/B.ogg", "B");
    Write("out/art/Sound/C.ogg", "C");
    Write("out/effect/Victory.ogg", "replaces the built-in sound");
    // Isn't a sound, so the built-in one is still played.
    Write("out/effect/Defeat.json", "{}");
    PublishBundles();
    ASSERT_TRUE(LoadArt());

    SoundRecorder recorder;
    for (const char* key : {"A", "B", "C", "Victory", "Defeat"}) {
        SoundManager::Instance().PlaySoundEffect(key);
    }
    const auto builtInSound = testing::StartsWith("OggS");
    EXPECT_THAT(recorder.playedSounds,
                ElementsAre("A", "B", "C", "replaces the built-in sound", builtInSound));
}

TEST_F(AssetBundles, BundlesCanBeDownloadedWithoutAssetList) {
    const std::string address = server.GetBaseUrl() + "bundles/";
    // Both assets are in the same bundle, which is only downloaded once.
    checkAssetsVersion(
        std::array{AAssetBundleSource{"Own", address, "cell", "Prefab/Cell/Own.json"},
                   AAssetBundleSource{"Other", address, "cell", "Other.json"}});
    ASSERT_TRUE(RunUntil([&] { return !events.empty(); }));
    EXPECT_EQ(server.GetSentFileCount(), 1);
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "Prefab/Cell/Own.json");
}

TEST(BundleVersions, RememberBaseUrl) {
    const host::Application app;
    AAssetBundleCacheVersion::Save(AAssetBundleCacheVersion::kUrlKey, "https://a/");
    EXPECT_EQ(AAssetBundleCacheVersion().baseUrl, "https://a/");
}

TEST_F(AssetBundles, FirstAssetListTakesPrecedence) {
    ASSERT_TRUE(LoadArt());
    Json laterList = Json::parse(files["lists/art.json"]);
    constexpr int otherVersion = 7;
    laterList[0]["version"] = otherVersion;
    laterList[0]["relativePath"] = "Elsewhere";
    ASSERT_TRUE(Load(laterList.dump()));
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "Prefab/Cell/Own.json");
    EXPECT_TRUE(host::ReadFile(Service<host::Assets>().Find("Prefab/Cell/Own.json")))
        << "the loaded bundle's file isn't deleted";
}

TEST_F(AssetBundles, NewBundleVersionReplacesTemplates) {
    const auto countChildren = [] {
        return GetAssetsUtils::GetTemplate("Prefab/Cell/Own")->ChildCount();
    };
    ASSERT_TRUE(LoadArt());
    EXPECT_EQ(countChildren(), 0);
    Write("out/Cell/Prefab/Cell/Own.json", R"({"UIBaseView": {}, "/New": {}})");
    ASSERT_TRUE(PublishAndReload());
    EXPECT_EQ(countChildren(), 1);
}

TEST_F(AssetBundles, NewBundleVersionReplacesImagesInLoadedTemplates) {
    Write("stays/Sign.json", R"({"Image": {"sprite": "Icons/Coin"}})");
    Service<host::Assets>().Add(folder / "stays");
    host::CreateFromTemplate("Sign");
    for (const int width : {7, 9}) {
        Write("out/Cell/Icons/Coin.svg",
              Format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="5"/>)", width));
        ASSERT_TRUE(PublishAndReload());
        EXPECT_EQ(host::CreateFromTemplate("Sign").Get<host::Image>()->GetSprite()->Width(), width);
    }
}

TEST_F(AssetBundles, NewBundleVersionMayMoveAssets) {
    ASSERT_TRUE(LoadArt());
    std::filesystem::rename(folder / "out/Cell/Prefab/Cell", folder / "out/Cell/Prefab/Moved");
    ASSERT_TRUE(PublishAndReload());
    EXPECT_EQ(bundles.GetBundleAsset("cell", "Own"), "Prefab/Moved/Own.json");
}

TEST_F(AssetBundles, EmptyAssetListFinishesImmediately) {
    bundles.loadAssetList("[]", "");
    EXPECT_THAT(events, ElementsAre("finished"));
}

TEST_F(AssetBundles, InvalidAssetListChangesNothing) {
    const char* const invalidLists[] = {
        "", "{}", R"([{"version": "1.5", "name": "a", "assets": []}])",
        // Only the second bundle is invalid.
        R"([{"version": 1, "name": "a", "assets": [{"filename": "A.json", "name": "A"}]},
            {"version": 9999999999, "name": "b"}])"};
    for (const char* list : invalidLists) {
        EXPECT_THROW(bundles.loadAssetList(list, ""), MalformedDataError) << list;
    }
    EXPECT_EQ(bundles.Sources().Count(), 0u);
    EXPECT_THAT(events, testing::IsEmpty());
}

}  // namespace
}  // namespace ruvo
