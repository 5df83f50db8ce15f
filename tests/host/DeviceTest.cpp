#include <gtest/gtest.h>
#include <sys/stat.h>

#include <cmath>
#include <filesystem>
#include <fstream>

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
        preferences.SetFloat("broken", std::nanf(""));
        preferences.SetString("name", "é");
        EXPECT_TRUE(preferences.Save());
        preferences.SetInt("level", 4);
    }
    {
        Application app({.dataFolder = folder});
        const auto& preferences = Service<Preferences>();
        EXPECT_EQ(preferences.GetInt("level"), 3);
        EXPECT_EQ(preferences.GetFloat("volume"), 0.1f);
        EXPECT_EQ(preferences.GetString("name"), "é");
        EXPECT_EQ(preferences.GetInt("name", -1), -1);
    }
    std::ofstream(folder / "preferences.json") << "{\"level\": [0,";
    Log::Capture log;
    Application app({.dataFolder = folder});
    EXPECT_FALSE(Service<Preferences>().Contains("level"));
    EXPECT_EQ(log.Count("preferences.json:1:"), 1);
    EXPECT_TRUE(std::filesystem::exists(folder / "preferences.json.damaged"));
}

TEST_F(DeviceStorage, DataFolderIsLockedExclusively) {
    {
        const FolderLock other(folder);
        EXPECT_FALSE(other.IsHeldByOtherProcess());
        EXPECT_THROW(Application({.dataFolder = folder}), std::runtime_error);
        EXPECT_FALSE(Application::IsRunning());
    }
    const Application app({.dataFolder = folder});
    EXPECT_TRUE(FolderLock(folder).IsHeldByOtherProcess());
    EXPECT_TRUE(FolderLock(folder).IsHeldByOtherProcess()) << "checking the lock doesn't change it";
}

TEST_F(DeviceStorage, SecretsFileIsReadableOnlyByOwner) {
    {
        Application app({.dataFolder = folder});
        Service<SecretStore>().Set("token-key", "abc");
        Service<SecretStore>().Set("otp-pw", "def");
        Service<SecretStore>().Remove("otp-pw");
    }
    struct stat status{};
    ASSERT_EQ(stat((folder / "secrets.json").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);
    Application app({.dataFolder = folder});
    EXPECT_EQ(Service<SecretStore>().Get("token-key"), "abc");
    EXPECT_EQ(Service<SecretStore>().Get("otp-pw"), std::nullopt);
}

TEST_F(DeviceStorage, CorruptSecretsFileIsBackedUp) {
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "secrets.json") << R"({"token-key": "ab)";
    const Log::Capture log;
    Application app({.dataFolder = folder});
    EXPECT_FALSE(SecretStore::WasCorrupted());
    Service<SecretStore>().Set("device-id", "new");
    EXPECT_TRUE(SecretStore::WasCorrupted());
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged"), R"({"token-key": "ab)");
    EXPECT_EQ(log.Count("\"ab"), 0);
    std::ofstream(folder / "secrets.json") << "{";
    const SecretStore reloadedStore;
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged"), R"({"token-key": "ab)");
    EXPECT_EQ(ReadFile(folder / "secrets.json.damaged2"), "{");
}

TEST_F(DeviceStorage, UnreadableSecretsFileIsNotOverwritten) {
    std::filesystem::create_directories(folder);
    // Not even root can read a symlink that points to itself.
    std::filesystem::create_symlink("secrets.json", folder / "secrets.json");
    const Log::Capture log;
    Application app({.dataFolder = folder});
    EXPECT_EQ(Service<SecretStore>().Get("token-key"), std::nullopt);
    EXPECT_THROW(DeviceId(), std::exception);
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "secrets.json"));
}

}  // namespace
}  // namespace ruvo::host
