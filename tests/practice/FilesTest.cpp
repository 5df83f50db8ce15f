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
using namespace std::string_literals;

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

TEST_F(Downloads, EmptyFilesAreNoErrors) {
    server.SetFiles({{"empty", ""}});
    EXPECT_EQ(Download(server.GetBaseUrl() + "empty").error, "");
}

TEST_F(Downloads, MissingFilesAreErrors) {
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

TEST_F(Downloads, IncompleteRequestsTimeOut) {
    const FileServer impatientServer(0, "127.0.0.1", std::chrono::milliseconds(50));
    host::Network network;
    const auto client = SendText(impatientServer, "GET", network);
    EXPECT_EQ(ReadToEnd(*client), "");
}

TEST_F(Downloads, SlowClientsReceiveWholeFile) {
    FileServer impatientServer(0, "127.0.0.1", std::chrono::seconds(1));
    // Too large for the buffers of the connection.
    const std::string file(20 << 20, 'x');
    impatientServer.SetFiles({{"large", file}});
    host::Network network;
    const auto slowClient = SendText(impatientServer, "GET /large HTTP/1.1\r\n\r\n", network);

    // The slow client reads nothing until a later client has timed out.
    const auto laterClient = SendText(impatientServer, "GET", network);
    ReadToEnd(*laterClient);

    const std::string response = ReadToEnd(*slowClient);
    EXPECT_TRUE(response.ends_with("\r\n\r\n" + file)) << response.size() << " bytes arrived";
}

TEST_F(Downloads, TimeOutWithoutResponse) {
    // Keeps the connection open.
    std::shared_ptr<host::TcpSocket> acceptedSocket;
    host::Network network;
    const host::TcpListener silentServer(network, {"127.0.0.1", 0},
                                         [&](const auto& socket) { acceptedSocket = socket; });
    constexpr std::chrono::milliseconds timeout(50);
    const host::Download download(
        Format("http://127.0.0.1:{0}/", silentServer.Port()), [](const std::string&) {},
        host::Download::defaultMaxSize, timeout);
    Finish(download);
    EXPECT_THAT(download.Error(), testing::HasSubstr("timed out after"));
}

/// Matches the error for a protocol that isn't allowed.
const auto isProtocolError = testing::ContainsRegex("[Pp]rotocol");

TEST_F(Downloads, PlainHttpIsRejectedOutsideLocalNetwork) {
    const std::pair<const char*, const char*> addresses[] = {
        {"public address", "http://192.0.2.1/"},
        {"next to the private range 172.16.0.0/12", "http://172.32.0.1/"},
        {"next to the private range 192.168.0.0/16", "http://192.169.0.1/"},
        {"next to the private range 10.0.0.0/8", "http://11.0.0.1/"},
        {"local address as a subdomain", "http://127.0.0.1.example.org/"},
        {"local address as a user name", "http://127.0.0.1@example.org/"},
    };
    for (const auto& [description, address] : addresses) {
        EXPECT_THAT(Download(address).error, isProtocolError) << description;
    }
}

TEST_F(Downloads, LocalFilesAreRejected) {
    EXPECT_THAT(Download("file:///etc/passwd").error, isProtocolError);
}

TEST_F(Downloads, AddressesNeedProtocol) {
    EXPECT_THAT(Download("nothing").error, testing::HasSubstr("URL"));
}

TEST_F(Downloads, RedirectsToPlainHttpAreRejected) {
    server.SetFiles({{"file", "x"}});
    FixedServer redirectServer(
        Format("HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: {0}file\r\n\r\n",
               server.GetBaseUrl()));
    EXPECT_THAT(Download(redirectServer.Address()).error, isProtocolError);
}

/// Returns a successful HTTP response with the given content encoding.
std::string MakeResponse(std::string_view encoding, std::string_view body) {
    return Format("HTTP/1.1 200 OK\r\nContent-Encoding: {0}\r\nContent-Length: {1}\r\n\r\n{2}",
                  encoding, body.size(), body);
}

TEST_F(Downloads, CompressedFilesAreDecompressed) {
    // The output of: printf letters | gzip
    const std::string compressedLetters =
        "\x1f\x8b\x08\0\0\0\0\0\2\3\xcb\x49\x2d\x29\x49\x2d\x2a\6\0\xfb\x24\x55\xfb\7\0\0\0"s;
    FixedServer compressingServer(MakeResponse("gzip", compressedLetters));
    const Result result = Download(compressingServer.Address());
    EXPECT_EQ(result.text, "letters") << result.error;
    EXPECT_EQ(result.progress, 1);
}

TEST_F(Downloads, UnknownContentEncodingIsIgnored) {
    // Some servers send the character set instead of the encoding.
    FixedServer confusedServer(MakeResponse("utf-8", "letters"));
    const Result result = Download(confusedServer.Address());
    EXPECT_EQ(result.text, "letters") << result.error;
    EXPECT_EQ(result.progress, 1);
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

struct CachedDownloads : Downloads {
    const std::string address = "https://a/x";
    host::DownloadCache cache;
};

TEST_F(CachedDownloads, NewVersionReplacesPreviousOne) {
    cache.Store(address, 1, "one");
    cache.Store(address, 2, "two");
    EXPECT_EQ(cache.Find(address, 1), "");
    EXPECT_EQ(host::ReadFile(cache.Find(address, 2)), "two");
}

TEST_F(CachedDownloads, SurviveRestart) {
    cache.Store(address, 1, "one");
    EXPECT_EQ(host::ReadFile(host::DownloadCache().Find(address, 1)), "one");
}

TEST_F(CachedDownloads, MayHaveSameFileName) {
    const std::string otherAddress = "https://a/../../x";
    const fs::path otherFile = cache.Store(otherAddress, 1, "other");
    EXPECT_EQ(cache.Find(address, 1), "");
    const fs::path file = cache.Store(address, 1, "one");
    EXPECT_EQ(host::ReadFile(cache.Find(otherAddress, 1)), "other");
    EXPECT_EQ(otherFile.parent_path(), file.parent_path()) << "it shouldn't leave the cache";
}

TEST_F(CachedDownloads, CanBeCleared) {
    cache.Store(address, 1, "one");
    cache.Clear();
    EXPECT_EQ(cache.Find(address, 1), "");
}

TEST_F(CachedDownloads, UnversionedFilesGetNewNames) {
    constexpr int32_t unversioned = 0;
    EXPECT_NE(cache.Store(address, unversioned, "one"), cache.Store(address, unversioned, "two"))
        << "a client that caches files by name would show the old one";
}

/// Starts another process that stores one version after the other. Kills it after up to 5
/// milliseconds.
void CrashWhileStoring(host::DownloadCache& cache, const std::string& address,
                       const std::string& bytes, int firstVersion, std::mt19937& random) {
    const pid_t child = fork();
    if (child == 0) {
        for (int version = firstVersion;; ++version) cache.Store(address, version, bytes);
    }
    std::this_thread::sleep_for(std::chrono::microseconds(random() % 5000));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

/// Returns the sizes of all stored versions of a file.
std::vector<std::uintmax_t> GetStoredSizes(const host::DownloadCache& cache,
                                           const std::string& address) {
    // Far more versions than a process can store in 5 milliseconds.
    constexpr int maxVersion = 200;
    std::vector<std::uintmax_t> sizes;
    for (int version = 1; version <= maxVersion; ++version) {
        const fs::path file = cache.Find(address, version);
        if (!file.empty()) sizes.push_back(fs::file_size(file));
    }
    return sizes;
}

TEST_F(CachedDownloads, AreCompleteAfterCrash) {
    const std::string bytes(256 << 10, 'x');
    std::mt19937 random(7);
    for (int crash = 1; crash <= 30; ++crash) {
        SCOPED_TRACE(testing::Message() << "crash " << crash);
        cache.Store(address, 1, bytes);
        CrashWhileStoring(cache, address, bytes, /*firstVersion=*/2, random);

        const auto sizes = GetStoredSizes(cache, address);
        EXPECT_THAT(sizes, testing::Each(bytes.size()));
        EXPECT_FALSE(sizes.empty()) << "the old version was deleted too early";
        EXPECT_LE(sizes.size(), 2u) << "older versions weren't deleted";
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
    EXPECT_EQ(host::ReadFile(assets.Find("Icons/Coin.svg")), "<svg/>");
    EXPECT_EQ(host::ReadFile(assets.Find("Text.json")), "{}\n");
    EXPECT_EQ(host::ReadFile(assets.Find("empty")), "");
}

TEST_F(Bundles, CanBeRemoved) {
    auto& assets = Service<host::Assets>();
    assets.Add(bundle);
    EXPECT_TRUE(assets.Exists("Text.json"));
    assets.Remove(bundle);
    EXPECT_FALSE(assets.Exists("Text.json"));
}

TEST_F(Bundles, ContainOnlyPackedPaths) {
    EXPECT_THAT(packed.paths, testing::ElementsAre("Icons/Coin.svg", "Text.json", "empty"));
    EXPECT_EQ(host::ReadFile(bundle / "Icons/Coin.svg"), "<svg/>");
    EXPECT_EQ(host::ReadFile(bundle / "Coin.svg"), std::nullopt) << "this file is in a subfolder";
    EXPECT_EQ(host::ReadFile(bundle / "../art/Text.json"), std::nullopt) << "outside the bundle";
}

TEST_F(Bundles, AreInvalidIfTruncated) {
    EXPECT_TRUE(host::IsBundle(packed.bytes));
    for (std::size_t length = 0; length < packed.bytes.size(); ++length) {
        ASSERT_FALSE(host::IsBundle(packed.bytes.substr(0, length))) << length << " bytes";
    }
}

TEST_F(Bundles, CannotBeAddedIfTruncated) {
    host::WriteFile(bundle, packed.bytes.substr(0, packed.bytes.size() - 1));
    EXPECT_THROW(Service<host::Assets>().Add(bundle), MalformedDataError);
}

TEST_F(Bundles, FolderNamesAreNotCaseSensitive) {
    auto& assets = Service<host::Assets>();
    assets.Add(bundle);
    EXPECT_EQ(host::ReadFile(assets.Find("icons/Coin.svg")), "<svg/>");
}

TEST_F(Bundles, FileNamesAreCaseSensitive) {
    host::WriteFile(folder / "other/Icons/coin.svg", "another coin");
    auto& assets = Service<host::Assets>();
    assets.Add(bundle);
    assets.Add(folder / "other");
    EXPECT_EQ(host::ReadFile(assets.Find("Icons/Coin.svg")), "<svg/>");
    EXPECT_EQ(host::ReadFile(assets.Find("Icons/coin.svg")), "another coin");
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
    const std::vector<std::vector<int>> chaptersOfEachWeek = {
        GetOpenChapters(schedule, scheduleTime), GetOpenChapters(schedule, scheduleTime + week),
        GetOpenChapters(schedule, scheduleTime + 2 * week)};
    EXPECT_THAT(chaptersOfEachWeek, testing::UnorderedElementsAre(testing::ElementsAre(1001),
                                                                  testing::ElementsAre(1002),
                                                                  testing::ElementsAre(1003)));
}

TEST(EventScheduling, LaterScheduleContainsSameEvents) {
    const std::string schedule = AddEventSchedule(eventTables, scheduleTime);
    for (int i = 1; i < 3; ++i) {
        const int64_t time = scheduleTime + i * week;
        const std::vector<int> chapters = GetOpenChapters(schedule, time);
        EXPECT_FALSE(chapters.empty()) << "after " << i << " weeks";
        EXPECT_EQ(GetOpenChapters(AddEventSchedule(eventTables, time), time), chapters)
            << "after " << i << " weeks";
    }
}

/// Returns the schedule for three events and a news page with a link.
Json ScheduleNewsPage(const std::vector<std::string>& link) {
    Json tables = Json::parse(eventTables);
    tables["newsData"][0]["executeEvent"]["extras"] = link;
    return Json::parse(AddEventSchedule(tables.dump(), scheduleTime));
}

TEST(EventScheduling, NewsPageIsShownWhileItsEventIsOpen) {
    const Json schedule = ScheduleNewsPage({"Screen", "1002"});
    const Json event = schedule["dungeonChapterData"][1], page = schedule["newsData"][0];
    EXPECT_EQ(page["startDate"], event["startTime"]);
    EXPECT_EQ(page["endDate"], event["endTime"].get<int64_t>() - 1)
        << "unlike the end time, the end date is inclusive";
}

TEST(EventScheduling, NewsPageWithoutEventIsNotScheduled) {
    const Json page = ScheduleNewsPage({"Screen"})["newsData"][0];
    EXPECT_FALSE(page.contains("startDate"));
}

}  // namespace
}  // namespace ruvo::practice
