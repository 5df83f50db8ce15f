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
    template <class Condition>
    bool RunUntil(Condition condition, double frame = tinyFrame) {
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

    /// A frame time in which only the network makes progress, in seconds.
    static constexpr double tinyFrame = 0.0001;
    practice::FileServer server;
    std::string baseUrl = server.GetBaseUrl();
    std::vector<std::string> events;
    std::set<std::string> startedFiles;
    std::string data, error;
};

/// A server that accepts connections but never responds.
struct SilentServer {
    std::string GetBaseUrl() const { return Format("http://127.0.0.1:{0}/", int{listener.Port()}); }

    std::vector<std::shared_ptr<host::TcpSocket>> openSockets;
    host::Network network;
    host::TcpListener listener{network, {"127.0.0.1", 0}, [this](auto socket) {
                                   openSockets.push_back(std::move(socket));
                               }};
};

TEST_F(DownloadQueue, StartsOneDownloadPerFrameUpToThree) {
    const SilentServer silentServer;
    baseUrl = silentServer.GetBaseUrl();
    for (const char* file : {"a", "b", "c", "d", "e"}) Download(file);
    for (const std::size_t expectedCount : {0u, 1u, 2u, 3u, 3u, 3u}) {
        EXPECT_EQ(startedFiles.size(), expectedCount);
        app.AdvanceFrame(tinyFrame);
    }
}

TEST_F(DownloadQueue, FailureDoesNotStopOtherDownloads) {
    const Log::Capture expectedErrors;
    server.SetFiles({{"existing", "content"}});
    Download("missing");
    Download("existing");
    ASSERT_TRUE(RunUntil([&] { return events.size() == 2; }));
    EXPECT_THAT(events, testing::UnorderedElementsAre("missing failed 1", "existing"));
}

TEST_F(DownloadQueue, RetriesFailuresWithIncreasingDelays) {
    const Log::Capture expectedErrors;
    Download("late");
    EXPECT_EQ(AwaitEvent(), "late failed 1");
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
        bundles.loadAssetList(list, bundlesUrl);
        return RunUntil([&] { return !events.empty(); });
    }
    bool RunUntilAllDownloadsFinish() {
        return RunUntil(
            [&] { return !events.empty() && !DownloadHandler::Instance().IsDownloading(); });
    }
    AAssetBundleSource InCellBundle(const std::string& name) const {
        return {name, bundlesUrl, "cell", "Prefab/Cell/" + name + ".json"};
    }
    bool LoadArt() { return Load(files["lists/art.json"]); }
    bool LoadData() { return Load(files["lists/data.json"]); }
    /// Publishes the changed bundles, and loads them as the title screen does.
    bool PublishAndReload() {
        PublishBundles();
        bundles.ClearAssetBundle();
        return LoadArt();
    }

    const std::string bundlesUrl = server.GetBaseUrl() + "bundles/";
    AAssetBundleController& bundles = AAssetBundleController::Instance();
    practice::WebFiles files;
    Subscription finishedSubscription;
};

TEST_F(AssetBundles, BundlesProvideAssets) {
    ASSERT_TRUE(LoadArt());
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "Prefab/Cell/Own.json");
    EXPECT_NE(GetAssetsUtils::GetAsset<UIBaseView>("Prefab/Cell/Own"), nullptr);

    ASSERT_TRUE(LoadData());
    EXPECT_EQ(bundles.GetBundleAsset("staticdata", "data.json~"), "data.json~");
}

TEST_F(AssetBundles, BuiltInTemplatesStayAvailable) {
    ASSERT_TRUE(LoadArt());
    EXPECT_NE(GetAssetsUtils::GetTemplate("Prefab/HUD/TroviHUD"), nullptr);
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
        const char *bundle, *file, *expectedError;
    } cases[] = {{"none", "Own", "Bundle none not found"},
                 {"cell", "Other", "File Other not found"},
                 // Exists, but in the bundle "staticdata".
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
    Write("out/sound/A.ogg", "content of A");
    Write("out/effect/B.ogg", "content of B");
    Write("out/art/Sound/C.ogg", "content of C");
    PublishBundles();
    ASSERT_TRUE(LoadArt());

    const SoundRecorder recorder;
    for (const char* sound : {"A", "B", "C"}) SoundManager::Instance().PlaySoundEffect(sound);
    EXPECT_THAT(recorder.playedSounds, ElementsAre("content of A", "content of B", "content of C"));
}

TEST_F(AssetBundles, OnlySoundFilesReplaceBuiltInSounds) {
    Write("out/effect/Victory.ogg", "new sound");
    Write("out/effect/Defeat.json", "{}");
    PublishBundles();
    ASSERT_TRUE(LoadArt());

    const SoundRecorder recorder;
    for (const char* sound : {"Victory", "Defeat"}) SoundManager::Instance().PlaySoundEffect(sound);
    const auto builtInSound = testing::StartsWith("OggS");
    EXPECT_THAT(recorder.playedSounds, ElementsAre("new sound", builtInSound));
}

TEST_F(AssetBundles, AssetsInSameBundleAreDownloadedTogether) {
    Write("out/Cell/Prefab/Cell/Other.json", "{}");
    PublishBundles();
    checkAssetsVersion(std::array{InCellBundle("Own"), InCellBundle("Other")});
    ASSERT_TRUE(RunUntilAllDownloadsFinish());
    EXPECT_TRUE(bundles.HasBundleAsset("Prefab/Cell/Own"));
    EXPECT_TRUE(bundles.HasBundleAsset("Prefab/Cell/Other"));
    EXPECT_EQ(server.GetSentFileCount(), 1);
}

TEST(BundleVersions, RememberBaseUrl) {
    const host::Application app;
    AAssetBundleCacheVersion::Save(AAssetBundleCacheVersion::kUrlKey, "https://a/");
    EXPECT_EQ(AAssetBundleCacheVersion().baseUrl, "https://a/");
}

TEST_F(AssetBundles, LaterAssetListDoesNotMoveAssets) {
    ASSERT_TRUE(LoadArt());
    Json laterList = Json::parse(files["lists/art.json"]);
    laterList[0]["relativePath"] = "Elsewhere";
    ASSERT_TRUE(Load(laterList.dump()));
    EXPECT_EQ(bundles.GetBundleAsset("Prefab/Cell/Own"), "Prefab/Cell/Own.json");
}

TEST_F(AssetBundles, LaterAssetListDoesNotDeleteLoadedBundle) {
    ASSERT_TRUE(LoadArt());
    Json laterList = Json::parse(files["lists/art.json"]);
    constexpr int otherVersion = 7;
    laterList[0]["version"] = otherVersion;
    ASSERT_TRUE(Load(laterList.dump()));
    EXPECT_TRUE(host::ReadFile(Service<host::Assets>().Find("Prefab/Cell/Own.json")));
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

/// A fixture with a built-in template, whose image is in a bundle.
struct ImageInBundle : AssetBundles {
    ImageInBundle() {
        Write("stays/Sign.json", R"({"Image": {"sprite": "Icons/Coin"}})");
        Service<host::Assets>().Add(folder / "stays");
    }
    bool PublishImage(int width) {
        Write("out/Cell/Icons/Coin.svg",
              Format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="5"/>)", width));
        return PublishAndReload();
    }
    static int GetDisplayedWidth() {
        return host::CreateFromTemplate("Sign").Get<host::Image>()->GetSprite()->Width();
    }
};

TEST_F(ImageInBundle, IsReplacedInLoadedTemplate) {
    // Loads the template before its image exists.
    EXPECT_NE(GetDisplayedWidth(), 7);
    ASSERT_TRUE(PublishImage(/*width=*/7));
    EXPECT_EQ(GetDisplayedWidth(), 7);
    ASSERT_TRUE(PublishImage(/*width=*/9));
    EXPECT_EQ(GetDisplayedWidth(), 9);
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
    const std::pair<const char*, const char*> invalidLists[] = {
        {"empty file", ""},
        {"no array", "{}"},
        {"fractional version", R"([{"version": "1.5", "name": "a", "assets": []}])"},
        {"excessive version of the second bundle",
         R"([{"version": 1, "name": "a", "assets": [{"filename": "A.json", "name": "A"}]},
             {"version": 9999999999, "name": "b", "assets": []}])"}};
    ASSERT_TRUE(LoadArt());
    const auto assetCount = bundles.Sources().Count();
    events.clear();
    for (const auto& [fault, list] : invalidLists) {
        SCOPED_TRACE(fault);
        EXPECT_THROW(bundles.loadAssetList(list, bundlesUrl), MalformedDataError);
        EXPECT_TRUE(bundles.HasBundleAsset("Prefab/Cell/Own"));
        EXPECT_EQ(bundles.Sources().Count(), assetCount);
        EXPECT_THAT(events, testing::IsEmpty());
    }
}

}  // namespace
}  // namespace ruvo
