#include <gmock/gmock.h>

#include "app/AppUpdateHUD.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/CCSpriteController.h"
#include "tests/app/Start.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/resources/AAssetBundleDownloadManager.h"

namespace ruvo {
namespace {

TEST_F(Start, GameTimeStopsWhileMinimised) {
    ASSERT_TRUE(RunToScene("MainGameStart"));
    const auto& clock = Service<host::Clock>();
    app.SetPaused(true);
    app.AdvanceFrame();
    const double pausedTime = clock.Time();
    app.RunFor(10);
    EXPECT_EQ(clock.Time(), pausedTime);

    app.SetPaused(false);
    app.RunFor(5);
    EXPECT_NEAR(clock.Time(), pausedTime + 5, 1);
}

TEST_F(Start, LocalDataReplacesDownloads) {
    fileServer.SetFiles({});
    MainApplication::Instance().useLocalData = true;
    ASSERT_TRUE(RunToTitle());
    StartServer();
    TapStart();
    ASSERT_TRUE(RunToPopup<CreateProfileHUD>());
    constexpr const char* usuallyDownloadedImage = "UI_Tutorial_Ruvo_01_1";
    EXPECT_NE(Service<CCSpriteController>().getSpriteByName(usuallyDownloadedImage), nullptr);
}

/// A fixture for a player who brings a creature from the previous game.
struct CreatureFromPreviousGame : Start {
    /// Simulates that the player opens the link with which the previous game transfers a creature.
    static void OpenTransferLink() {
        const std::string encodedCreature =
            "PAAAABBDAAEAAAAQTAACAAAAEFMAAwAAABBLAAQAAAAQRQAFAAAAEHBpZAAGAAAAAnVpZAACAAAAeAAA";
        MainApplication::Instance().GetNode().Send("receivedContent", "id=" + encodedCreature);
    }
    /// Closes the daily reward, after which the transfer begins, and waits for the creature.
    bool ReceiveCreature() {
        const int initialCount = Me().Ruvos().GetCount();
        return CloseDailyReward() &&
               RunUntil([&] { return Me().Ruvos().GetCount() == initialCount + 1; });
    }
};

TEST_F(CreatureFromPreviousGame, IsRequestedOnlyOnce) {
    const Log::Capture log;
    hasFinishedTutorial = true;
    OpenTransferLink();
    ASSERT_TRUE(LogInFromStoredAccount());
    ASSERT_TRUE(ReceiveCreature());

    OpenTransferLink();
    app.RunFor(1);
    EXPECT_EQ(log.Count("Request: kAccountTransferPet"), 1);
}

TEST_F(StartWithStorage, UnwritableDownloadFolderShowsStorageError) {
    host::WriteFile(data / "downloads", "no folder can be here");
    ASSERT_TRUE(RunToMessage());
    EXPECT_EQ(GetMessageText(), LanguageMgr::getText("error/storage"));
    std::filesystem::remove(data / "downloads");
    ASSERT_TRUE(AnswerMessage(confirm));
    EXPECT_TRUE(RunToTitle());
}

/// A fixture that starts at the title screen, after all files have been downloaded.
struct DownloadedFiles : Start {
    void SetUp() override {
        ASSERT_TRUE(RunToTitle());
        downloadCount = fileServer.GetSentFileCount();
    }
    static void ChangeDownloadedFiles(const std::function<void(std::string&)>& changeContent) {
        const auto downloadFolder =
            std::filesystem::temp_directory_path() / ("ruvo-downloads-" + std::to_string(getpid()));
        for (const auto& entry : std::filesystem::recursive_directory_iterator(downloadFolder)) {
            if (!entry.is_regular_file()) continue;
            std::string content = host::ReadFile(entry.path()).value();
            changeContent(content);
            host::WriteFile(entry.path(), content);
        }
    }
    static void DamageImages() {
        ChangeDownloadedFiles([](std::string& content) {
            const std::size_t imageHeader = content.find("PNG");
            if (imageHeader != std::string::npos) content[imageHeader] = '?';
        });
    }
    bool ReopenTitle() {
        SceneManager::Instance().replaceScene("BeforeStart");
        return RunToNextTitle();
    }
    int downloadCount = 0;
};

TEST_F(DownloadedFiles, DamagedBundlesAreReplacedAtNextStart) {
    ChangeDownloadedFiles([](std::string& content) { content = "damaged"; });
    ASSERT_TRUE(ReopenTitle());
    EXPECT_EQ(fileServer.GetSentFileCount(), 2 * downloadCount);
}

TEST_F(DownloadedFiles, DamagedImagesAreReplacedWhenPlayerTapsStart) {
    DamageImages();
    StartServer();
    ASSERT_TRUE(ReopenTitle());
    TapStart();
    ASSERT_TRUE(RunToMessage());
    EXPECT_EQ(GetMessageText(), LanguageMgr::getText("error/download"));
    ASSERT_TRUE(AnswerMessage(confirm));

    ASSERT_TRUE(RunToNextTitle());
    TapStart();
    EXPECT_TRUE(RunToPopup<CreateProfileHUD>()) << "the game should start with the new images";
}

TEST_F(DownloadedFiles, AreReplacedWhenPlayerClearsCache) {
    host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnDelCache");
    ASSERT_TRUE(AnswerMessage(yes));
    ASSERT_TRUE(AnswerMessage(confirm));
    ASSERT_TRUE(RunToNextTitle());
    EXPECT_EQ(fileServer.GetSentFileCount(), 2 * downloadCount);
}

/// A fixture with a copy of the bundles, which tests can change and publish.
struct ChangedBundles : Start {
    ChangedBundles() {
        std::filesystem::copy("assets/bundles", bundles, std::filesystem::copy_options::recursive);
    }
    void Publish() { fileServer.SetFiles(practice::PackAssets(bundles, fileServer.GetBaseUrl())); }
    void AddItemToTables() const {
        Json tables = ParseJson(*host::ReadFile(tablesFile), "tables");
        Json item = tables["itemData"].back();
        item["id"] = 123'456;
        tables["itemData"].push_back(item);
        host::WriteFile(tablesFile, tables.dump());
    }
    static int32_t CountItems() { return Service<StaticDataContainer>().GetItemData().Count(); }
    /// Publishes the original bundles, and confirms the error message.
    bool RestoreAndRetry() {
        fileServer.SetFiles(packedFiles);
        return AnswerMessage(confirm) && RunToTitle();
    }

    const std::filesystem::path bundles = folder / "bundles";
    const std::filesystem::path tablesFile = bundles / "staticdata/data.json~";
    const std::filesystem::path textsFile = bundles / "staticdata/lang.json~";
};

TEST_F(ChangedBundles, MissingTextsAreReplacedWithBuiltInOnes) {
    host::WriteFile(textsFile, R"({"langData": [{"languageCode": "en", "languageKeyValuePairs": [
        {"key": "trade/title", "value": "Bazaar"}]}]})");
    Publish();
    ASSERT_TRUE(RunUntilDataIsLoaded());
    Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_EN);
    EXPECT_EQ(LanguageMgr::getText("trade/title"), "Bazaar");
    EXPECT_EQ(LanguageMgr::getText("advert/take"), "Claim");
}

TEST_F(ChangedBundles, MissingTablesAreDownloadedAgain) {
    std::filesystem::remove(tablesFile);
    Publish();
    ASSERT_TRUE(RunToMessage());
    EXPECT_TRUE(RestoreAndRetry());
}

TEST_F(ChangedBundles, TablesFromFailedUpdateAreReplacedAtRetry) {
    ASSERT_TRUE(RunToTitle());
    const int32_t originalCount = CountItems();
    AddItemToTables();
    host::WriteFile(textsFile, "{");
    Publish();

    SceneManager::Instance().replaceScene("BeforeStart");
    ASSERT_TRUE(RunToMessage()) << "the damaged texts should be reported";
    EXPECT_EQ(CountItems(), originalCount + 1);
    ASSERT_TRUE(RestoreAndRetry());
    EXPECT_EQ(CountItems(), originalCount);
}

/// A fixture in which the title screen is downloading bundles.
struct ProgressBar : Start {
    void SetUp() override {
        ASSERT_TRUE(RunUntil(
            [] { return Title() && Title()->CurrentStatus() == GameStartScene::Status::Assets; }));
    }
    /// Reports the number of finished bundles and the current download's progress, from 0 to 1.
    static void Report(std::string_view finishedBundles, float progress) {
        AAssetBundleDownloadManager::Instance().OnAssetBundleDownloadProgessEvent(finishedBundles,
                                                                                  progress);
    }
    static std::string GetText() {
        const host::Node& page =
            SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode();
        return page.Find("LoadingBar/Status/Percentage/TxtValue")->Get<UIText>()->GetText();
    }
};

TEST_F(ProgressBar, ShowsPercentageOfFinishedBundles) {
    Report("(3/12)", 0.5f);
    EXPECT_EQ(GetText(), "25%");
}

TEST_F(ProgressBar, ShowsProgressOfSingleBundle) {
    Report("(0/1)", 0.5f);
    EXPECT_EQ(GetText(), "50%");
}

TEST_F(Start, InvalidVersionFileIsDownloadedAgain) {
    practice::WebFiles invalidFiles = packedFiles;
    invalidFiles[practice::versionFilePath] = "{";
    fileServer.SetFiles(invalidFiles);
    ASSERT_TRUE(RunToMessage());
    fileServer.SetFiles(packedFiles);
    ASSERT_TRUE(AnswerMessage(confirm));
    EXPECT_TRUE(RunToTitle());
}

/// A fixture with a file server that can't be reached.
struct DownloadError : Start {
    DownloadError() { fileServer.SetFiles({}); }
    /// Waits until the pause before the next automatic attempt is eight seconds long. It doubles
    /// after each failure, starting with one second.
    bool RunToLongPause() {
        return RunUntil([&] { return CountFailures() == failuresBeforeLongPause; });
    }
    int CountFailures() const { return log.Count("OnDownloadTaskFail"); }

    static constexpr int failuresBeforeLongPause = 4;
    /// With frames of this length, hardly any game time passes while a test waits.
    static constexpr double tinyFrame = 0.0001;
    const Log::Capture log;
};

TEST_F(DownloadError, ConfirmingItRetriesImmediately) {
    ASSERT_TRUE(RunToLongPause());
    fileServer.SetFiles(packedFiles);
    TapMessageButton(confirm);
    EXPECT_TRUE(RunUntil([] { return Title()->CurrentStatus() != GameStartScene::Status::Version; },
                         tinyFrame));
}

TEST_F(DownloadError, IsReportedAgainIfRetryFails) {
    ASSERT_TRUE(RunToLongPause());
    TapMessageButton(confirm);
    ASSERT_FALSE(IsMessageOpen());
    ASSERT_TRUE(
        RunUntil([&] { return CountFailures() == failuresBeforeLongPause + 1; }, tinyFrame));
    EXPECT_TRUE(IsMessageOpen());
}

TEST_F(DownloadError, NamesSelectedServer) {
    Service<Settings>().selectedServer = "192.168.1.20";
    ASSERT_TRUE(RunToMessage());
    EXPECT_THAT(GetMessageText(), testing::HasSubstr("192.168.1.20"));
}

TEST_F(Start, OutdatedClientDownloadsOnlyVersionFile) {
    SetVersionEntry("appversion_android", "99.0");
    ASSERT_TRUE(RunToPopup<AppUpdateHUD>());
    app.RunFor(1);
    EXPECT_EQ(fileServer.GetSentFileCount(), 1);
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Version);
}

TEST_F(Start, GameQuitsIfServerIsClosed) {
    SetVersionEntry("serverStatus", "closed");
    ASSERT_TRUE(RunToMessage());
    EXPECT_EQ(Title()->CurrentStatus(), GameStartScene::Status::Assets);
    EXPECT_EQ(GetMessageText(), LanguageMgr::getText("common/maintenance"));
    ASSERT_TRUE(AnswerMessage(confirm));
    EXPECT_TRUE(app.IsQuitting());
}

TEST_F(Start, BackButtonQuitsOnlyAfterConfirmation) {
    ASSERT_TRUE(RunToScene("MainGameStart"));
    MainApplication::Instance().OnBackPressed();
    ASSERT_TRUE(AnswerMessage(no));
    EXPECT_FALSE(app.IsQuitting());

    MainApplication::Instance().OnBackPressed();
    ASSERT_TRUE(AnswerMessage(yes));
    EXPECT_TRUE(app.IsQuitting());
}

TEST_F(Start, QuitQuestionOpensOnlyOnce) {
    ASSERT_TRUE(RunToScene("MainGameStart"));
    MainApplication::Instance().OnBackPressed();
    MainApplication::Instance().OnBackPressed();
    ASSERT_TRUE(AnswerMessage(no));
    EXPECT_FALSE(IsAnyPopupOpen());
}

TEST_F(Start, BackButtonIsIgnoredDuringTutorial) {
    ASSERT_TRUE(LogInFromStoredAccount());
    ASSERT_FALSE(Service<TutorialMgr>().IsFinish());
    MainApplication::Instance().OnBackPressed();
    EXPECT_FALSE(IsMessageOpen());
}

}  // namespace
}  // namespace ruvo
