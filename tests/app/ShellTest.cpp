#include <gmock/gmock.h>

#include "app/AppConfig.h"
#include "app/GraphicManager.h"
#include "app/model/LocalDataMgr.h"
#include "app/model/Settings.h"
#include "app/waiting/FileUtils.h"
#include "app/waiting/SecuredFileStore.h"
#include "base/Log.h"
#include "base/Text.h"
#include "creatures/model/Team.h"
#include "host/Application.h"
#include "host/device/Clipboard.h"
#include "host/device/Files.h"
#include "host/device/Screen.h"
#include "host/device/SecretStore.h"
#include "tests/wire/Hex.h"
#include "ui/NativeWrapper.h"

namespace ruvo {
namespace {

namespace fs = std::filesystem;

struct DeviceServices : testing::Test {
    DeviceServices() { fs::remove_all(folder); }
    ~DeviceServices() override { fs::remove_all(folder); }
    /// Simulates a restart of the program on the same device.
    void Restart() {
        app.reset();
        app.emplace(host::Application::Options{.dataFolder = folder});
    }

    const fs::path folder = fs::temp_directory_path() / ("device" + std::to_string(getpid()));
    std::optional<host::Application> app{host::Application::Options{.dataFolder = folder}};
};

TEST_F(DeviceServices, ClientIsOutdatedIfServerRequiresHigherVersion) {
    const struct {
        const char *installedVersion, *requiredVersion;
        bool isRecentEnough;
    } cases[] = {{"1.2.4", "1.2.5", false}, {"1.2.5", "1.2.5", true}, {"1.2.6", "1.2.5", true},
                 {"1.3.0", "1.2.5", true},  {"2.0", "1.5", true},     {"1.10", "1.9", true}};
    for (const auto& [installedVersion, requiredVersion, isRecentEnough] : cases) {
        Service<Settings>().appVersion = installedVersion;
        EXPECT_EQ(AppTools::CheckApplicationIsLatest(requiredVersion), isRecentEnough)
            << installedVersion << " is installed, " << requiredVersion << " is required";
    }
}

TEST_F(DeviceServices, VersionComparisonIgnoresMissingParts) {
    Service<Settings>().appVersion = "1.2";
    EXPECT_TRUE(AppTools::CheckApplicationIsLatest("1.2.1"));
}

TEST_F(DeviceServices, InvalidVersionNumbersAreRejected) {
    for (const char* version : {"", "1.x", "1..2", "latest"}) {
        EXPECT_THROW(AppTools::CheckApplicationIsLatest(version), MalformedDataError) << version;
    }
}

TEST_F(DeviceServices, ShareUrlHasDefault) {
    EXPECT_EQ(AppConfig("{}").ShareUrl(), Service<Settings>().shareUrl);
}

TEST_F(DeviceServices, ServerIsClosedUnlessVersionFileSaysOtherwise) {
    EXPECT_NE(AppConfig("{}").ServerStatus(), "alive");
}

TEST_F(DeviceServices, VersionFileValuesMayHaveOtherTypes) {
    const AppConfig config(R"({"appversion_android": 1.5, "skipTutorial": "True"})");
    EXPECT_EQ(config.AppVersion(), "1.5");
    EXPECT_TRUE(config.SkipTutorial());
}

TEST_F(DeviceServices, InvalidVersionFileIsRejected) {
    EXPECT_THROW(AppConfig("[]"), MalformedDataError);
    EXPECT_THROW(AppConfig("<html>"), MalformedDataError);
}

TEST_F(DeviceServices, ServerDomainReplacesDefault) {
    AppConfig config("{}");
    config.SetServerDomain("game", 4000);
    EXPECT_EQ(config.ServerDomain(), "game");
    EXPECT_EQ(config.ServerPort(), 4000);
}

TEST_F(DeviceServices, EmptyServerDomainIsIgnored) {
    AppConfig config("{}");
    config.SetServerDomain("", 4000);
    EXPECT_EQ(config.ServerDomain(), Service<Settings>().serverDomain);
    EXPECT_EQ(config.ServerPort(), Service<Settings>().serverPort);
}

TEST_F(DeviceServices, ServerNameDeterminesAddressAndVersionUrl) {
    const struct {
        const char *name, *domain;
        int32_t port;
        const char* filesUrl;
    } cases[] = {{"192.168.1.20", "192.168.1.20", 3340, "http://192.168.1.20:3380/"},
                 {"localhost", "127.0.0.1", 3340, "http://127.0.0.1:3380/"},
                 {"10.0.0.7:3341", "10.0.0.7", 3341, "http://10.0.0.7:3380/"}};
    auto& settings = Service<Settings>();
    for (const auto& [name, domain, port, filesUrl] : cases) {
        SCOPED_TRACE(name);
        settings.SelectServer(name);
        EXPECT_EQ(settings.serverDomain, domain);
        EXPECT_EQ(settings.serverPort, port);
        EXPECT_THAT(settings.versionUrl, testing::StartsWith(filesUrl));
    }
}

TEST_F(DeviceServices, VersionFileOnOtherServerIsKept) {
    auto& settings = Service<Settings>();
    settings.versionUrl = "https://files.example.org/version.json";
    settings.SelectServer("game.example.org");
    EXPECT_EQ(settings.versionUrl, "https://files.example.org/version.json");
}

TEST_F(DeviceServices, InvalidServerAddressChangesNothing) {
    auto& settings = Service<Settings>();
    settings.SelectServer("game.example.org");
    for (const char* name : {":3340", "10.0.0.7:", "10.0.0.7:0", "10.0.0.7:99999", "http://a"}) {
        EXPECT_THROW(settings.SelectServer(name), std::invalid_argument) << name;
    }
    EXPECT_EQ(settings.serverDomain, "game.example.org");
}

TEST_F(DeviceServices, SettingsHaveDefaults) {
    const auto& settings = LocalDataMgr::Instance();
    EXPECT_EQ(settings.BgmVolume, 1.0f);
    EXPECT_EQ(settings.TempAggressionBattleBg, 6);
    EXPECT_TRUE(settings.Notification);
    EXPECT_EQ(settings.LastSelectedDungeonChapter(), 1);
}

TEST_F(DeviceServices, SettingsPersistAcrossRestarts) {
    LocalDataMgr::Instance().BgmVolume = 0.25f;
    LocalDataMgr::Instance().Notification = false;
    TeamManager().SetLastSelectedTeam(3);
    Restart();
    EXPECT_EQ(LocalDataMgr::Instance().BgmVolume, 0.25f);
    EXPECT_FALSE(LocalDataMgr::Instance().Notification);
    EXPECT_EQ(TeamManager().LastSelectedTeam(), 3);
}

TEST_F(DeviceServices, GraphicsQualityIsRestoredAtStart) {
    using enum GraphicManager::QualityLevel;
    GraphicManager::Instance().SetQualityLevel(HIGH);
    Restart();
    ASSERT_NE(Service<host::Screen>().QualityLevel(), int32_t(HIGH));
    // Creating the manager applies the stored level.
    GraphicManager::Instance();
    EXPECT_EQ(Service<host::Screen>().QualityLevel(), int32_t(HIGH));
}

TEST_F(DeviceServices, DoubleFeverEndsWhenGameRestarts) {
    LocalDataMgr::Instance().ActiveDoubleFever = true;
    Restart();
    EXPECT_FALSE(LocalDataMgr::Instance().ActiveDoubleFever);
}

TEST_F(DeviceServices, StoryChapterIsSelectedAgainAfterRestart) {
    constexpr int32_t storyChapter = 7, eventChapter = 1005;
    LocalDataMgr::Instance().SetLastSelectedDungeonChapter(storyChapter);
    LocalDataMgr::Instance().SetLastSelectedDungeonChapter(eventChapter);
    EXPECT_EQ(LocalDataMgr::Instance().LastSelectedDungeonChapter(), eventChapter);
    Restart();
    EXPECT_EQ(LocalDataMgr::Instance().LastSelectedDungeonChapter(), storyChapter);
}

TEST_F(DeviceServices, AnyPositiveNumberEnablesSetting) {
    Service<host::Preferences>().SetInt("BattleAuto", 2);
    EXPECT_TRUE(LocalDataMgr::Instance().BattleAuto);
}

TEST_F(DeviceServices, EncryptedFileFormatIsStable) {
    Service<host::SecretStore>().Set("device-id", "device-1");
    const auto encryptedHello = FromHex("4a40003ff82881764518d7c445bf29ff");
    host::WriteFile(folder / "note",
                    {reinterpret_cast<const char*>(encryptedHello.data()), encryptedHello.size()});
    EXPECT_EQ(SecuredFileStore::DecryptFromFile(folder / "note"), "hello");
}

TEST_F(DeviceServices, EmptyTextIsEncryptedToo) {
    constexpr std::size_t cipherBlockSize = 16;
    constexpr bool createBackup = false;
    SecuredFileStore::EncryptToFile(folder / "empty", "", createBackup);
    EXPECT_EQ(fs::file_size(folder / "empty"), cipherBlockSize);
    EXPECT_EQ(SecuredFileStore::DecryptFromFile(folder / "empty"), "");
}

TEST_F(DeviceServices, MissingEncryptedFileCountsAsEmpty) {
    EXPECT_EQ(SecuredFileStore::DecryptFromFile(folder / "missing"), "");
}

TEST_F(DeviceServices, EncryptionCanBeDisabled) {
    constexpr bool createBackup = false;
    SecuredFileStore::SetEnabled(false);
    SecuredFileStore::EncryptToFile(folder / "note", "plain", createBackup);
    EXPECT_EQ(host::ReadFile(folder / "note"), "plain");
}

TEST_F(DeviceServices, ByteOrderMarkIsNotPartOfText) {
    const std::string byteOrderMark = "\xEF\xBB\xBF";
    SecuredFileStore::SetEnabled(false);
    host::WriteFile(folder / "note", byteOrderMark + "plain");
    EXPECT_EQ(SecuredFileStore::DecryptFromFileAsString(folder / "note"), "plain");
}

TEST_F(DeviceServices, CopiesTextToClipboard) {
    NativeWrapper::Instance().CopyToClipBoard("4T9K2M");
    EXPECT_EQ(Service<host::Clipboard>().Text(), "4T9K2M");
}

struct CorruptTextFile : DeviceServices {
    static void Save(const char* text) { FileUtils::writeTextFile(text, "/note", ".dat"); }
    static std::string Load() { return FileUtils::loadTextFile("/note", ".dat"); }
    void Damage() const { host::WriteFile(file, "damaged"); }

    const Log::Capture log;
    const fs::path file = folder / "note.dat";
    const fs::path backup = folder / "note.dat.bak";
};

TEST_F(CorruptTextFile, IsReplacedWithBackup) {
    Save("Trứng");
    Save("second");
    EXPECT_EQ(Load(), "second");

    Damage();
    EXPECT_EQ(Load(), "Trứng");
    EXPECT_FALSE(fs::exists(backup));
    EXPECT_EQ(Load(), "Trứng");
}

TEST_F(CorruptTextFile, IsRenamedIfThereIsNoBackup) {
    Save("first");
    EXPECT_FALSE(fs::exists(backup));

    Damage();
    EXPECT_EQ(Load(), "");
    EXPECT_FALSE(fs::exists(file));
    EXPECT_EQ(host::ReadFile(folder / "note.dat.damaged"), "damaged");
}

}  // namespace
}  // namespace ruvo
