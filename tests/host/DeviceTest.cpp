#include <gtest/gtest.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <optional>

#include "base/Log.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/device/FolderLock.h"
#include "host/device/Preferences.h"
#include "host/device/SecretStore.h"

namespace ruvo::host {
namespace {

/// A fixture with an empty data folder.
struct DeviceStorage : testing::Test {
    DeviceStorage() { std::filesystem::remove_all(folder); }
    ~DeviceStorage() override {
        app.reset();
        std::filesystem::remove_all(folder);
    }

    /// Starts the application. If it is already running, restarts it.
    void StartApplication() {
        app.reset();
        app.emplace(Application::Options{.dataFolder = folder});
    }
    // The services read their files when they are first used.
    static void ReadPreferences() { Service<Preferences>(); }
    static void ReadSecrets() { Service<SecretStore>(); }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("ruvo-device-" + std::to_string(getpid()));
    std::optional<Application> app;
};

TEST_F(DeviceStorage, SavedPreferencesSurviveRestart) {
    StartApplication();
    Service<Preferences>().SetInt("level", 3);
    Service<Preferences>().SetFloat("volume", 0.1f);
    Service<Preferences>().SetString("name", "é");
    EXPECT_TRUE(Service<Preferences>().Save());

    StartApplication();
    EXPECT_EQ(Service<Preferences>().GetInt("level"), 3);
    EXPECT_EQ(Service<Preferences>().GetFloat("volume"), 0.1f);
    EXPECT_EQ(Service<Preferences>().GetString("name"), "é");
}

TEST_F(DeviceStorage, UnsavedPreferencesAreLost) {
    StartApplication();
    Service<Preferences>().SetInt("level", 3);
    EXPECT_TRUE(Service<Preferences>().Save());
    Service<Preferences>().SetInt("level", 4);

    StartApplication();
    EXPECT_EQ(Service<Preferences>().GetInt("level"), 3);
}

TEST_F(DeviceStorage, NanIsStoredAsZero) {
    StartApplication();
    Service<Preferences>().SetFloat("volume", std::nanf(""));
    EXPECT_TRUE(Service<Preferences>().Save());

    StartApplication();
    constexpr float defaultVolume = 1;
    EXPECT_EQ(Service<Preferences>().GetFloat("volume", defaultVolume), 0);
}

TEST_F(DeviceStorage, PreferenceOfOtherTypeIsIgnored) {
    StartApplication();
    Service<Preferences>().SetString("level", "three");
    constexpr int32_t defaultLevel = 1;
    EXPECT_EQ(Service<Preferences>().GetInt("level", defaultLevel), defaultLevel);
}

/// A fixture for corrupt files. Captures the errors about them.
struct CorruptFiles : DeviceStorage {
    const Log::Capture log;
};

TEST_F(CorruptFiles, PreferencesAreIgnored) {
    WriteFile(folder / "preferences.json", R"({"level": 3, "volume":)");
    StartApplication();
    EXPECT_FALSE(Service<Preferences>().Contains("level"));
}

TEST_F(CorruptFiles, PreferencesAreBackedUp) {
    const std::string corruptFile = R"({"level": [0,)";
    WriteFile(folder / "preferences.json", corruptFile);
    StartApplication();
    ReadPreferences();
    EXPECT_EQ(ReadFile(folder / "preferences.json.damaged"), corruptFile);
}

TEST_F(CorruptFiles, ErrorAboutPreferencesIncludesLine) {
    WriteFile(folder / "preferences.json", "{\n\"level\": [0,");
    StartApplication();
    ReadPreferences();
    EXPECT_EQ(log.Count("preferences.json:2:"), 1);
}

TEST_F(DeviceStorage, ApplicationCannotStartInLockedFolder) {
    {
        const FolderLock otherProcess(folder);
        ASSERT_TRUE(otherProcess.IsHeld());
        EXPECT_THROW(StartApplication(), std::runtime_error);
        EXPECT_FALSE(Application::IsRunning());
    }
    EXPECT_NO_THROW(StartApplication());
}

TEST_F(DeviceStorage, ApplicationLocksDataFolder) {
    StartApplication();
    EXPECT_TRUE(FolderLock(folder).IsHeldByOtherProcess());
    EXPECT_TRUE(FolderLock(folder).IsHeldByOtherProcess())
        << "the first check must not release the application's lock";
}

TEST_F(DeviceStorage, SecretsSurviveRestart) {
    StartApplication();
    Service<SecretStore>().Set("token", "abc");
    StartApplication();
    EXPECT_EQ(Service<SecretStore>().Get("token"), "abc");
}

TEST_F(DeviceStorage, RemovedSecretStaysRemovedAfterRestart) {
    StartApplication();
    Service<SecretStore>().Set("token", "abc");
    Service<SecretStore>().Remove("token");
    StartApplication();
    EXPECT_EQ(Service<SecretStore>().Get("token"), std::nullopt);
}

TEST_F(DeviceStorage, OnlyOwnerCanAccessSecretsFile) {
    StartApplication();
    Service<SecretStore>().Set("token", "abc");
    using enum std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(folder / "secrets.json").permissions(),
              owner_read | owner_write);
}

TEST_F(CorruptFiles, SecretsAreBackedUp) {
    const std::string corruptFile = R"({"token": "ab)";
    WriteFile(folder / "secrets.json", corruptFile);
    StartApplication();
    Service<SecretStore>().Set("token", "new");
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged"), corruptFile);
}

TEST_F(CorruptFiles, SecretsAreReportedOnceTheyHaveBeenRead) {
    WriteFile(folder / "secrets.json", R"({"token": "ab)");
    StartApplication();
    EXPECT_FALSE(SecretStore::WasCorrupted());
    ReadSecrets();
    EXPECT_TRUE(SecretStore::WasCorrupted());
}

TEST_F(CorruptFiles, ErrorAboutSecretsContainsNoSecrets) {
    WriteFile(folder / "secrets.json", R"({"token": "abc123)");
    StartApplication();
    ReadSecrets();
    EXPECT_EQ(log.Count("damaged secrets"), 1);
    EXPECT_EQ(log.Count("abc"), 0);
}

TEST_F(CorruptFiles, PreviousBackupOfSecretsIsKept) {
    WriteFile(folder / "secrets.json.damaged", "first");
    WriteFile(folder / "secrets.json", "second");
    StartApplication();
    ReadSecrets();
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged"), "first");
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged2"), "second");
}

/// A fixture with a secrets file that nobody can read.
struct UnreadableSecrets : DeviceStorage {
    UnreadableSecrets() {
        std::filesystem::create_directories(folder);
        // Not even root can read a symlink that points to itself.
        std::filesystem::create_symlink("secrets.json", folder / "secrets.json");
        StartApplication();
    }

    const Log::Capture log;
};

TEST_F(UnreadableSecrets, AreMissing) {
    EXPECT_EQ(Service<SecretStore>().Get("token"), std::nullopt);
}

TEST_F(UnreadableSecrets, AreNotReplacedByNewDeviceId) {
    EXPECT_THROW(DeviceId(), std::runtime_error);
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "secrets.json"));
}

}  // namespace
}  // namespace ruvo::host
