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

struct DeviceStorage : testing::Test {
    DeviceStorage() { std::filesystem::remove_all(folder); }
    ~DeviceStorage() override { std::filesystem::remove_all(folder); }
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("ruvo-device-" + std::to_string(getpid()));
};

TEST_F(DeviceStorage, PreferencesPersistOnlyIfSaved) {
    {
        Application app({.dataFolder = folder});
        auto& preferences = Service<Preferences>();
        preferences.SetInt("level", 3);
        preferences.SetFloat("volume", 0.1f);
        preferences.SetString("name", "é");
        // JSON has no NaN. Storing it must not make the file invalid.
        preferences.SetFloat("broken", std::nanf(""));
        EXPECT_TRUE(preferences.Save());
        preferences.SetInt("level", 4);
    }

    Application app({.dataFolder = folder});
    const auto& preferences = Service<Preferences>();
    EXPECT_EQ(preferences.GetInt("level"), 3);
    EXPECT_EQ(preferences.GetFloat("volume"), 0.1f);
    EXPECT_EQ(preferences.GetString("name"), "é");
    EXPECT_EQ(preferences.GetInt("name", -1), -1) << "the name isn't a number";
}

TEST_F(DeviceStorage, CorruptPreferencesFileIsBackedUp) {
    WriteFile(folder / "preferences.json", R"({"level": [0,)");
    const Log::Capture log;
    Application app({.dataFolder = folder});

    EXPECT_FALSE(Service<Preferences>().Contains("level"));
    EXPECT_EQ(log.Count("preferences.json:1:"), 1) << "the error is in line 1";
    EXPECT_TRUE(std::filesystem::exists(folder / "preferences.json.damaged"));
}

TEST_F(DeviceStorage, ApplicationCannotStartInLockedFolder) {
    std::optional<FolderLock> otherProcess(std::in_place, folder);
    EXPECT_FALSE(otherProcess->IsHeldByOtherProcess());
    EXPECT_THROW(Application({.dataFolder = folder}), std::runtime_error);
    EXPECT_FALSE(Application::IsRunning());

    otherProcess.reset();
    EXPECT_NO_THROW(Application({.dataFolder = folder}));
}

TEST_F(DeviceStorage, ApplicationLocksDataFolder) {
    const Application app({.dataFolder = folder});
    EXPECT_TRUE(FolderLock(folder).IsHeldByOtherProcess());
    EXPECT_TRUE(FolderLock(folder).IsHeldByOtherProcess()) << "checking the lock doesn't change it";
}

TEST_F(DeviceStorage, SecretsPersistInPrivateFile) {
    {
        Application app({.dataFolder = folder});
        Service<SecretStore>().Set("token-key", "abc");
        Service<SecretStore>().Set("otp-pw", "def");
        Service<SecretStore>().Remove("otp-pw");
    }

    using enum std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(folder / "secrets.json").permissions(),
              owner_read | owner_write);
    Application app({.dataFolder = folder});
    EXPECT_EQ(Service<SecretStore>().Get("token-key"), "abc");
    EXPECT_EQ(Service<SecretStore>().Get("otp-pw"), std::nullopt);
}

TEST_F(DeviceStorage, CorruptSecretsFileIsBackedUp) {
    const std::string incompleteFile = R"({"token-key": "ab)";
    WriteFile(folder / "secrets.json", incompleteFile);
    const Log::Capture log;
    Application app({.dataFolder = folder});
    EXPECT_FALSE(SecretStore::WasCorrupted()) << "the file hasn't been read yet";

    Service<SecretStore>().Set("device-id", "new");
    EXPECT_TRUE(SecretStore::WasCorrupted());
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged"), incompleteFile);
    EXPECT_EQ(log.Count("\"ab"), 0) << "the log must not contain secrets";
}

TEST_F(DeviceStorage, NextCorruptSecretsFileDoesNotReplaceBackup) {
    WriteFile(folder / "secrets.json.damaged", "first");
    WriteFile(folder / "secrets.json", "second");
    const Log::Capture log;
    Application app({.dataFolder = folder});
    const SecretStore store;
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged"), "first");
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged2"), "second");
}

TEST_F(DeviceStorage, UnreadableSecretsFileIsNotOverwritten) {
    std::filesystem::create_directories(folder);
    // Not even root can read a symlink that points to itself.
    std::filesystem::create_symlink("secrets.json", folder / "secrets.json");
    const Log::Capture log;
    Application app({.dataFolder = folder});
    EXPECT_EQ(Service<SecretStore>().Get("token-key"), std::nullopt);
    EXPECT_THROW(DeviceId(), std::exception) << "a new ID can't be saved";
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "secrets.json"));
}

}  // namespace
}  // namespace ruvo::host
