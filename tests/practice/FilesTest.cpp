#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>
#include <thread>

#include "base/Json.h"
#include "base/Text.h"
#include "host/Application.h"
#include "host/device/Assets.h"
#include "host/device/Bundle.h"
#include "host/device/Download.h"
#include "host/device/Files.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/FileServer.h"
#include "tests/practice/Peer.h"

namespace ruvo::practice {
namespace {

namespace fs = std::filesystem;

/// A fixture with a file server and a temporary data folder.
struct Downloads : testing::Test {
    ~Downloads() override { fs::remove_all(folder); }

    struct Result {
        std::string text, error;
        float progress = 0;
    };
    static Result Download(const std::string& address) {
        Result result;
        const host::Download download(address,
                                      [&](std::string bytes) { result.text = std::move(bytes); });
        Finish(download);
        result.error = download.Error();
        result.progress = download.Progress();
        return result;
    }
    static void Finish(const host::Download& download) {
        while (!download.IsFinished()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    const fs::path folder = fs::temp_directory_path() / ("downloads" + std::to_string(getpid()));
    host::Application app{{.dataFolder = folder}};
    FileServer server;
};

/// An HTTP server that sends the same response to every request.
struct FixedServer {
    explicit FixedServer(std::string responseText)
        : response(std::move(responseText)),
          listener(network, {"127.0.0.1", 0},
                   [this](const std::shared_ptr<host::TcpSocket>& client) {
                       client->Read(requestBuffer, [this, client](std::size_t) {
                           client->Send({response.begin(), response.end()});
                       });
                   }) {}

    std::string Address() const { return Format("http://127.0.0.1:{0}/", listener.Port()); }
    std::string LastRequest() const { return {requestBuffer.begin(), requestBuffer.end()}; }

    const std::string response;
    std::array<uint8_t, 2048> requestBuffer{};
    host::Network network;
    const host::TcpListener listener;
};

TEST_F(Downloads, LargeFilesArriveCompletely) {
    // Exceeds the limit for a connection's unsent data.
    const std::string file(65 << 20, 'x');
    server.SetFiles({{"large", file}});
    const Result result = Download(server.GetBaseUrl() + "large");
    EXPECT_EQ(result.error, "");
    EXPECT_EQ(result.progress, 1);
    EXPECT_TRUE(result.text == file) << result.text.size() << " bytes";
}

TEST_F(Downloads, MissingFilesAreErrorsButEmptyOnesAreNot) {
    server.SetFiles({{"empty", ""}});
    EXPECT_EQ(Download(server.GetBaseUrl() + "empty").error, "");
    EXPECT_THAT(Download(server.GetBaseUrl() + "missing").error, testing::HasSubstr("404"));
}

TEST_F(Downloads, PathsMayContainSpacesAndAccents) {
    server.SetFiles({{"art of Tết/ế", "letters"}});
    EXPECT_EQ(Download(server.GetBaseUrl() + "art of Tết/ế").text, "letters");
}

TEST_F(Downloads, LocalServersNeedNoProxy) {
    // This proxy doesn't respond, so any download that uses it fails.
    setenv("http_proxy", "http://127.0.0.1:1", 1);
    server.SetFiles({{"file", "x"}});
    EXPECT_EQ(Download(server.GetBaseUrl() + "file").error, "");
    unsetenv("http_proxy");
}

/// Connects to a file server, and sends it the given text.
std::shared_ptr<host::TcpSocket> SendText(const FileServer& server, std::string_view text,
                                          host::Network& network) {
    const std::string url = server.GetBaseUrl();
    const int port = std::stoi(url.substr(url.rfind(':') + 1));
    auto client = ConnectTo(static_cast<uint16_t>(port), network);
    client->Send({text.begin(), text.end()});
    return client;
}

TEST_F(Downloads, OnlyIncompleteRequestsTimeOut) {
    constexpr std::chrono::seconds timeout(1);
    FileServer impatientServer(0, "127.0.0.1", timeout);
    const std::string file(20 << 20, 'x');
    impatientServer.SetFiles({{"large", file}});
    host::Network network;
    const auto slowClient = SendText(impatientServer, "GET /large HTTP/1.1\r\n\r\n", network);
    const auto idleClient = SendText(impatientServer, "GET", network);

    EXPECT_EQ(ReadToEnd(*idleClient), 0u);

    // The slow client starts to read long after the timeout.
    std::this_thread::sleep_for(timeout);
    EXPECT_GT(ReadToEnd(*slowClient), file.size()) << "the header and the whole file";
}

TEST_F(Downloads, TimeOutWithoutResponse) {
    // Keeps the connection open.
    std::shared_ptr<host::TcpSocket> acceptedSocket;
    host::Network network;
    const host::TcpListener silentServer(network, {"127.0.0.1", 0},
                                         [&](const auto& arrived) { acceptedSocket = arrived; });
    constexpr std::chrono::milliseconds timeout(50);
    const host::Download download(
        Format("http://127.0.0.1:{0}/", silentServer.Port()), [](const std::string&) {},
        host::Download::defaultMaxSize, timeout);
    Finish(download);
    EXPECT_THAT(download.Error(), testing::HasSubstr("timed out after"));
}

TEST_F(Downloads, UnsafeAddressesAreRejected) {
    const std::pair<const char*, const char*> addresses[] = {
        {"public address", "http://192.0.2.1/"},
        {"next to the private range 172.16.0.0/12", "http://172.32.0.1/"},
        {"next to the private range 192.168.0.0/16", "http://192.169.0.1/"},
        {"next to the private range 10.0.0.0/8", "http://11.0.0.1/"},
        {"local address as a subdomain", "http://127.0.0.1.example.org/"},
        {"local address as a user name", "http://127.0.0.1@example.org/"},
        {"file", "file:///etc/passwd"},
        {"no protocol", "nothing"},
    };
    for (const auto& [description, address] : addresses) {
        EXPECT_THAT(Download(address).error, testing::ContainsRegex("[Pp]rotocol|URL"))
            << description;
    }
}

TEST_F(Downloads, RedirectsToPlainHttpAreRejected) {
    server.SetFiles({{"file", "x"}});
    FixedServer redirectServer(
        Format("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: {0}file\r\n\r\n",
               server.GetBaseUrl()));
    EXPECT_THAT(Download(redirectServer.Address()).error, testing::ContainsRegex("[Pp]rotocol"));
}

TEST_F(Downloads, ContentEncodingIsDecodedIfKnown) {
    // "letters", compressed with gzip.
    constexpr char compressed[] =
        "\x1f\x8b\x08\0\0\0\0\0\2\3\xcb\x49\x2d\x29\x49\x2d\x2a\6\0\xfb\x24\x55\xfb\7\0\0\0";
    const std::pair<const char*, std::string> encodings[]{
        {"gzip", {compressed, sizeof compressed - 1}},
        // Some servers send the character set instead.
        {"utf-8", "letters"},
    };
    for (const auto& [encoding, body] : encodings) {
        FixedServer encodingServer(
            Format("HTTP/1.1 200 OK\r\nContent-Encoding: {0}\r\nContent-Length: {1}\r\n\r\n{2}",
                   encoding, body.size(), body));
        const Result result = Download(encodingServer.Address());
        EXPECT_EQ(result.text, "letters") << encoding << ": " << result.error;
        EXPECT_EQ(result.progress, 1) << encoding;
    }
}

TEST_F(Downloads, BypassHttpCaches) {
    FixedServer emptyServer("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
    Download(emptyServer.Address());
    EXPECT_THAT(emptyServer.LastRequest(), testing::HasSubstr("no-cache"))
        << "a proxy could send an older file";
}

TEST_F(Downloads, VersionFileContainsRequestedAddress) {
    server.SetFiles({{versionFilePath, server.GetBaseUrl() + "lists/"}});
    const std::string localAddress = ReplaceAll(server.GetBaseUrl(), "127.0.0.1", "localhost");
    EXPECT_EQ(Download(localAddress + versionFilePath).text, localAddress + "lists/");
}

// Cache

TEST_F(Downloads, CacheKeepsLatestVersionOfEachAddress) {
    // Both end with the same file name.
    const std::string address = "https://a/x", otherAddress = "https://a/../../x";
    host::DownloadCache cache;
    cache.Store(otherAddress, 1, "other");
    EXPECT_EQ(cache.Find(address, 1), "") << "nothing is stored yet";
    cache.Store(address, 1, "one");
    cache.Store(address, 2, "two");

    EXPECT_EQ(cache.Find(address, 1), "");
    EXPECT_EQ(host::ReadFile(cache.Find(address, 2)), "two");
    EXPECT_EQ(host::ReadFile(cache.Find(otherAddress, 1)), "other");
    EXPECT_EQ(host::ReadFile(host::DownloadCache().Find(address, 2)), "two") << "after a restart";
}

TEST_F(Downloads, ClearedCacheIsEmpty) {
    host::DownloadCache cache;
    cache.Store("https://a/x", 1, "one");
    cache.Clear();
    EXPECT_EQ(cache.Find("https://a/x", 1), "");
}

TEST_F(Downloads, CachedFilesStayInCacheFolder) {
    host::DownloadCache cache;
    EXPECT_EQ(cache.Store("https://a/../../x", 1, "").parent_path(),
              cache.Store("https://a/x", 1, "").parent_path());
}

TEST_F(Downloads, UnversionedFilesGetNewNames) {
    host::DownloadCache cache;
    constexpr int32_t unversioned = 0;
    EXPECT_NE(cache.Store("https://a/x", unversioned, "one"),
              cache.Store("https://a/x", unversioned, "two"))
        << "a client that caches files by name would show the old one";
}

TEST_F(Downloads, CachedFilesAreCompleteAfterCrash) {
    const std::string address = "https://a/x", bytes(256 << 10, 'x');
    constexpr int crashes = 30, maxVersion = 200;
    std::mt19937 random(7);
    for (int i = 0; i < crashes; ++i) {
        host::DownloadCache cache;
        cache.Store(address, 1, bytes);
        // Another process stores one version after the other, until it is killed.
        const pid_t child = fork();
        if (child == 0) {
            for (int version = 2;; ++version) cache.Store(address, version, bytes);
        }
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 5000));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);

        std::vector<std::uintmax_t> storedSizes;
        for (int version = 1; version <= maxVersion; ++version) {
            const fs::path file = cache.Find(address, version);
            if (!file.empty()) storedSizes.push_back(fs::file_size(file));
        }
        EXPECT_THAT(storedSizes, testing::Each(bytes.size()));
        EXPECT_THAT(storedSizes, testing::SizeIs(testing::AnyOf(1, 2)))
            << "the old version is only deleted once the new one is stored";
        cache.Clear();
    }
}

// Bundles

struct Bundles : Downloads {
    Bundles() {
        host::WriteFile(folder / "art/Icons/Coin.svg", "<svg/>");
        host::WriteFile(folder / "art/Text.json", "{}\n");
        host::WriteFile(folder / "art/empty", "");
        packed = host::PackBundle(folder / "art");
        host::WriteFile(bundle, packed.bytes);
    }

    const fs::path bundle = folder / "bundle";
    host::PackedBundle packed;
};

TEST_F(Bundles, AreReadLikeFolders) {
    auto& assets = Service<host::Assets>();
    assets.Add(bundle);
    EXPECT_EQ(host::ReadFile(assets.Find("icons/Coin.svg")), "<svg/>");
    EXPECT_EQ(host::ReadFile(assets.Find("Text.json")), "{}\n");
    EXPECT_EQ(host::ReadFile(assets.Find("empty")), "");

    assets.Remove(bundle);
    EXPECT_FALSE(assets.Exists("Text.json"));
}

TEST_F(Bundles, ContainOnlyPackedPaths) {
    EXPECT_THAT(packed.paths, testing::ElementsAre("Icons/Coin.svg", "Text.json", "empty"));
    EXPECT_EQ(host::ReadFile(bundle / "Coin.svg"), std::nullopt) << "this file is in a subfolder";
    EXPECT_EQ(host::ReadFile(bundle / "../art/Text.json"), std::nullopt) << "outside the bundle";
}

TEST_F(Bundles, AreInvalidIfTruncated) {
    EXPECT_TRUE(host::IsBundle(packed.bytes));
    for (std::size_t length = 0; length < packed.bytes.size(); ++length) {
        ASSERT_FALSE(host::IsBundle(packed.bytes.substr(0, length))) << length;
    }
    host::WriteFile(bundle, packed.bytes.substr(0, packed.bytes.size() - 1));
    EXPECT_THROW(Service<host::Assets>().Add(bundle), MalformedDataError);
}

TEST_F(Downloads, OnlyFileNamesAreCaseSensitive) {
    // The built-in assets contain Pictures/Face.png.
    host::WriteFile(folder / "other/pictures/face.png", "another");
    auto& assets = Service<host::Assets>();
    assets.Add(folder / "other");
    EXPECT_EQ(assets.Find("Pictures/Face.png"), "assets/builtin/Pictures/Face.png");
    EXPECT_EQ(host::ReadFile(assets.Find("Pictures/face.png")), "another");
}

/// A fixture with a folder of assets, from which the files for clients are packed.
struct AssetLists : Downloads {
    AssetLists() {
        host::WriteFile(dataFile, "1");
        host::WriteFile(assetFolder / "Cell/Prefab/Cell/A.json", "2");
        host::WriteFile(assetFolder / "Cell/Prefab/Cell/small/B.json", "3");
    }
    /// Packs the assets, and returns the first bundle's entry in the list "data" or "art".
    Json PackAndReadEntry(const std::string& list) const {
        return Json::parse(PackAssets(assetFolder, "https://a/").at("lists/" + list + ".json"))[0];
    }

    const fs::path assetFolder = folder / "in";
    const fs::path dataFile = assetFolder / "staticdata/data.json~";
};

TEST_F(AssetLists, ContainPathsBelowCommonFolder) {
    const Json cells = PackAndReadEntry("art");
    EXPECT_EQ(cells["relativePath"], "Prefab/Cell");
    EXPECT_EQ(cells["assets"][1], Json::parse(R"({"filename": "small/B.json", "name": "B"})"));
}

TEST_F(AssetLists, NameDataFilesWithExtension) {
    EXPECT_EQ(PackAndReadEntry("data")["assets"],
              Json::parse(R"([{"filename": "data.json~", "name": "data.json~"}])"));
}

TEST_F(AssetLists, ChangedBundleGetsNewPositiveVersion) {
    const Json initialVersion = PackAndReadEntry("data")["version"];
    EXPECT_GE(initialVersion, 1);
    host::WriteFile(dataFile, "2");
    EXPECT_NE(PackAndReadEntry("data")["version"], initialVersion);
}

// Events

constexpr int64_t week = 7 * 24 * 3600;
/// The time at which the event schedule is created. Can be any time.
constexpr int64_t scheduleTime = 2900 * week + 5;

/// Returns the IDs of the chapters that are open at a time.
std::vector<int> GetOpenChapters(const std::string& tables, int64_t time) {
    std::vector<int> open;
    const Json json = Json::parse(tables);
    for (const Json& chapter : json["dungeonChapterData"]) {
        const bool isOpen = chapter.value("startTime", 0ll) <= time && time < chapter["endTime"];
        if (isOpen) open.push_back(chapter["ChapterID"]);
    }
    return open;
}

/// Tables with three events. The last chapter belongs to the story, and isn't open any more.
constexpr std::string_view eventTables = R"({"dungeonChapterData": [
    {"ChapterID": 1001}, {"ChapterID": 1002}, {"ChapterID": 1003},
    {"ChapterID": 1, "endTime": 9}]})";

TEST(EventScheduling, EachWeekAnotherEventIsOpen) {
    const std::string schedule = AddEventSchedule(eventTables, scheduleTime);
    std::vector<std::vector<int>> weeklyChapters;
    for (int i = 0; i < 3; ++i) {
        weeklyChapters.push_back(GetOpenChapters(schedule, scheduleTime + i * week));
    }
    EXPECT_THAT(weeklyChapters, testing::UnorderedElementsAre(testing::ElementsAre(1001),
                                                              testing::ElementsAre(1002),
                                                              testing::ElementsAre(1003)));
}

TEST(EventScheduling, LaterScheduleContainsSameEvents) {
    const std::string schedule = AddEventSchedule(eventTables, scheduleTime);
    for (int i = 1; i < 3; ++i) {
        const int64_t time = scheduleTime + i * week;
        EXPECT_EQ(GetOpenChapters(AddEventSchedule(eventTables, time), time),
                  GetOpenChapters(schedule, time))
            << "after " << i << " weeks";
    }
}

TEST(EventScheduling, NewsPageIsShownWhileItsEventIsOpen) {
    constexpr std::string_view tables = R"({
        "dungeonChapterData": [{"ChapterID": 1001}, {"ChapterID": 1002}, {"ChapterID": 1003}],
        "newsData": [{"executeEvent": {"extras": ["Screen", "1002"]}},
                     {"executeEvent": {"extras": ["Screen"]}}]})";
    const std::string schedule = AddEventSchedule(tables, scheduleTime);
    const Json page = Json::parse(schedule)["newsData"][0];
    EXPECT_THAT(GetOpenChapters(schedule, page["startDate"]), testing::ElementsAre(1002));
    EXPECT_THAT(GetOpenChapters(schedule, page["endDate"]), testing::ElementsAre(1002));
}

}  // namespace
}  // namespace ruvo::practice
