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

TEST_F(DeviceServices, VersionComparisonIgnoresMissingParts) {
    const struct {
        const char *installedVersion, *requiredVersion;
        bool isLatest;
    } cases[] = {{"2.0", "1.5", true},   {"1.3.0", "1.2.5", true}, {"1.2.4", "1.2.5", false},
                 {"1.2", "1.2.1", true}, {"1.10", "1.9", true},    {"1.2", "1.2", true}};
    for (const auto& [own, needed, isLatest] : cases) {
        Service<Settings>().appVersion = own;
        EXPECT_EQ(AppTools::CheckApplicationIsLatest(needed), isLatest) << own << ' ' << needed;
    }
    for (const char* wrong : {"", "1.x", "1..2", "latest"}) {
        EXPECT_THROW(AppTools::CheckApplicationIsLatest(wrong), MalformedDataError) << wrong;
    }
}

TEST_F(DeviceServices, MissingVersionFileEntriesUseDefaults) {
    AppConfig config(R"({"appversion_android": 1.5, "dataUrl_android": "d", "serverStatus": "alive",
                         "skipTutorial": "True"})");
    EXPECT_EQ(config.AppVersion(), "1.5");
    EXPECT_EQ(config.DataUrl(), "d");
    EXPECT_EQ(config.ShareUrl(), Service<Settings>().shareUrl);
    EXPECT_TRUE(config.SkipTutorial());
    config.SetServerDomain("", 4000);
    EXPECT_EQ(config.ServerPort(), 3340);
    config.SetServerDomain("game", 0);
    EXPECT_EQ(config.ServerDomain() + std::to_string(config.ServerPort()), "game0");
    EXPECT_NE(AppConfig("{}").ServerStatus(), "alive");
    EXPECT_THROW(AppConfig("[]"), MalformedDataError);
    EXPECT_THROW(AppConfig("<html>"), MalformedDataError);
}

TEST_F(DeviceServices, ServerAddressIsParsedAndValidated) {
    const struct {
        const char *name, *server, *files;
    } cases[] = {{"192.168.1.20", "192.168.1.20 3340", "http://192.168.1.20:3380/"},
                 {"localhost", "127.0.0.1 3340", "http://127.0.0.1:3380/"},
                 {"10.0.0.7:3341", "10.0.0.7 3341", "http://10.0.0.7:3380/"}};
    auto& settings = Service<Settings>();
    for (const auto& [name, server, files] : cases) {
        settings.SelectServer(name);
        EXPECT_EQ(Format("{0} {1}", settings.serverDomain, settings.serverPort), server);
        EXPECT_THAT(settings.versionUrl, testing::StartsWith(files));
    }
    settings.versionUrl = "https://files.example.org/version.json";
    settings.SelectServer("game.example.org");
    EXPECT_EQ(settings.versionUrl, "https://files.example.org/version.json");
    for (const char* wrong : {":3340", "10.0.0.7:", "10.0.0.7:0", "10.0.0.7:99999", "http://a"}) {
        EXPECT_THROW(settings.SelectServer(wrong), std::invalid_argument) << wrong;
    }
    EXPECT_EQ(settings.serverDomain, "game.example.org");
}

TEST_F(DeviceServices, SettingsPersistAcrossRestarts) {
    {
        auto& settings = LocalDataMgr::Instance();
        EXPECT_EQ(settings.BgmVolume, 1.0f);
        EXPECT_EQ(settings.TempAggressionBattleBg, 6);
        EXPECT_TRUE(settings.Notification);
        EXPECT_EQ(settings.LastSelectedDungeonChapter(), 1);
        settings.BgmVolume = 0.25f;
        settings.Notification = false;
        settings.ActiveDoubleFever = true;
        TeamManager().SetLastSelectedTeam(3);
        settings.SetLastSelectedDungeonChapter(7);
        settings.SetLastSelectedDungeonChapter(1005);
        EXPECT_EQ(settings.LastSelectedDungeonChapter(), 1005);
        GraphicManager::Instance().SetQualityLevel(GraphicManager::QualityLevel::HIGH);
    }
    Service<host::Preferences>().SetInt("BattleAuto", 2);
    Service<host::Preferences>().Save();
    Restart();
    auto& settings = LocalDataMgr::Instance();
    EXPECT_EQ(settings.BgmVolume, 0.25f);
    EXPECT_FALSE(settings.Notification);
    EXPECT_FALSE(settings.ActiveDoubleFever);
    EXPECT_EQ(TeamManager().LastSelectedTeam(), 3);
    EXPECT_TRUE(settings.BattleAuto);
    EXPECT_EQ(settings.LastSelectedDungeonChapter(), 7);
    GraphicManager::Instance();
    EXPECT_EQ(Service<host::Screen>().QualityLevel(), 2);
}

TEST_F(DeviceServices, EncryptedFileFormatIsStable) {
    Service<host::SecretStore>().Set("device-id", "device-1");
    const auto encryptedBytes = FromHex("4a40003ff82881764518d7c445bf29ff");
    host::WriteFile(folder / "a",
                    {reinterpret_cast<const char*>(encryptedBytes.data()), encryptedBytes.size()});
    EXPECT_EQ(SecuredFileStore::DecryptFromFile(folder / "a"), "hello");
    SecuredFileStore::EncryptToFile(folder / "b", "", false);
    EXPECT_EQ(fs::file_size(folder / "b"), 16u);
    EXPECT_EQ(SecuredFileStore::DecryptFromFile(folder / "b"), "");
    EXPECT_EQ(SecuredFileStore::DecryptFromFile(folder / "none"), "");
    SecuredFileStore::SetEnabled(false);
    SecuredFileStore::EncryptToFile(folder / "c", "\xEF\xBB\xBFplain", false);
    EXPECT_EQ(host::ReadFile(folder / "c"), "\xEF\xBB\xBFplain");
    EXPECT_EQ(SecuredFileStore::DecryptFromFileAsString(folder / "c"), "plain");
}

TEST_F(DeviceServices, CorruptTextFileIsRestoredFromBackup) {
    const Log::Capture log;
    const auto damage = [&] { host::WriteFile(folder / "note.dat", "damaged"); };
    FileUtils::writeTextFile("Trứng", "/note", ".dat");
    EXPECT_FALSE(fs::exists(folder / "note.dat.bak"));
    FileUtils::writeTextFile("second", "/note", ".dat");
    EXPECT_EQ(FileUtils::loadTextFile("/note", ".dat"), "second");
    damage();
    EXPECT_EQ(FileUtils::loadTextFile("/note", ".dat"), "Trứng");
    EXPECT_FALSE(fs::exists(folder / "note.dat.bak"));
    EXPECT_EQ(FileUtils::loadTextFile("/note", ".dat"), "Trứng");
    damage();
    EXPECT_EQ(FileUtils::loadTextFile("/note", ".dat"), "");
    EXPECT_FALSE(fs::exists(folder / "note.dat"));
    EXPECT_EQ(host::ReadFile(folder / "note.dat.damaged"), "damaged");
}

TEST_F(DeviceServices, CopiesTextToClipboard) {
    NativeWrapper::Instance().CopyToClipBoard("4T9K2M");
    EXPECT_EQ(Service<host::Clipboard>().Text(), "4T9K2M");
}

}  // namespace
}  // namespace ruvo
