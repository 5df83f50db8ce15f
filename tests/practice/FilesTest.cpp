#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>
#include <set>
#include <thread>

#include "base/Json.h"
#include "base/Log.h"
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

struct Downloads : testing::Test {
    ~Downloads() override { fs::remove_all(folder); }

    static void Finish(const host::Download& download) {
        while (!download.IsFinished()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    static std::string GetDownloadError(const std::string& address) {
        const host::Download download(address, [](const std::string&) {});
        Finish(download);
        return download.Error();
    }

    const fs::path folder = fs::temp_directory_path() / ("downloads" + std::to_string(getpid()));
    host::Application app{{.dataFolder = folder}};
    FileServer server;
};

TEST_F(Downloads, CompleteOrReportError) {
    // This proxy doesn't respond, so any download that uses it would fail.
    setenv("http_proxy", "http://127.0.0.1:1", 1);
    const std::string large(65 << 20, 'x');
    server.SetFiles({{"large", large}, {"empty", ""}, {"art of Tết/ế", "letters"}});
    std::string received;
    const host::Download download(server.GetBaseUrl() + "large",
                                  [&](std::string bytes) { received = std::move(bytes); });
    Finish(download);
    EXPECT_EQ(download.Error(), "");
    EXPECT_EQ(download.Progress(), 1);
    EXPECT_TRUE(received == large);
    EXPECT_EQ(GetDownloadError(server.GetBaseUrl() + "empty"), "");
    EXPECT_EQ(GetDownloadError(server.GetBaseUrl() + "art of Tết/ế"), "");
    EXPECT_THAT(GetDownloadError(server.GetBaseUrl() + "other"), testing::HasSubstr("404"));
}

TEST_F(Downloads, OnlyIdleClientsAreDisconnected) {
    FileServer impatientServer(0, "127.0.0.1", std::chrono::seconds(1));
    const std::string large(20 << 20, 'x'), address = impatientServer.GetBaseUrl();
    impatientServer.SetFiles({{"large", large}});
    host::Network network;
    const auto connect = [&](std::string_view request) {
        const auto port = std::stoi(address.substr(address.rfind(':') + 1));
        const auto client = ConnectTo(static_cast<uint16_t>(port), network);
        client->Send({request.begin(), request.end()});
        return client;
    };
    const auto slowClient = connect("GET /large HTTP/1.1\r\n\r\n"), idleClient = connect("GET");
    EXPECT_EQ(ReadToEnd(*idleClient), 0u);
    std::this_thread::sleep_for(std::chrono::seconds(1));
    EXPECT_GT(ReadToEnd(*slowClient), large.size());
}

TEST_F(Downloads, TimeOutWithoutResponse) {
    std::shared_ptr<host::TcpSocket> acceptedSocket;
    host::Network network;
    const host::TcpListener silentServer(network, {"127.0.0.1", 0},
                                         [&](const auto& arrived) { acceptedSocket = arrived; });
    const host::Download download(
        Format("http://127.0.0.1:{0}/", silentServer.Port()), [](const std::string&) {},
        host::Download::defaultMaxSize, std::chrono::milliseconds(50));
    Finish(download);
    EXPECT_THAT(download.Error(), testing::HasSubstr("timed out after"));
}

TEST_F(Downloads, AllowPlainHttpOnlyInLocalNetwork) {
    for (const char* address : {"http://192.0.2.1/", "http://172.32.0.1/", "http://192.169.0.1/",
                                "http://11.0.0.1/", "http://127.0.0.1.example.org/",
                                "http://127.0.0.1@example.org/", "file:///etc/passwd", "nothing"}) {
        EXPECT_THAT(GetDownloadError(address), testing::ContainsRegex("rotocol|URL")) << address;
    }

    server.SetFiles({{"file", "x"}});
    const std::string redirectResponse =
        "HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: " + server.GetBaseUrl() +
        "file\r\n\r\n";
    host::Network network;
    const host::TcpListener redirectServer(network, {"127.0.0.2", 0}, [&](const auto& client) {
        client->Send({redirectResponse.begin(), redirectResponse.end()});
    });
    EXPECT_THAT(GetDownloadError(Format("http://127.0.0.2:{0}/", redirectServer.Port())),
                testing::HasSubstr("rotocol"));
}

TEST_F(Downloads, AreDecompressedAndNeverCached) {
    // "letters", compressed with gzip.
    constexpr char compressed[] =
        "\x1f\x8b\x08\0\0\0\0\0\2\3\xcb\x49\x2d\x29\x49\x2d\x2a\6\0\xfb\x24\x55\xfb\7\0\0\0";
    std::string response;
    std::array<uint8_t, 2048> requestBuffer{};
    host::Network network;
    const host::TcpListener other(network, {"127.0.0.1", 0}, [&](const auto& client) {
        client->Read(requestBuffer, [&, client](std::size_t) {
            client->Send({response.begin(), response.end()});
        });
    });
    const std::pair<const char*, std::string> encodings[]{
        {"gzip", {compressed, sizeof compressed - 1}}, {"utf-8", "letters"}};
    for (const auto& [encoding, body] : encodings) {
        response =
            Format("HTTP/1.1 200 OK\r\nContent-Encoding: {0}\r\nContent-Length: {1}\r\n\r\n{2}",
                   encoding, body.size(), body);
        std::string text;
        const host::Download download(Format("http://127.0.0.1:{0}/", other.Port()),
                                      [&](std::string bytes) { text = std::move(bytes); });
        Finish(download);
        EXPECT_EQ(text, "letters") << encoding << download.Error();
        EXPECT_EQ(download.Progress(), 1);
        EXPECT_THAT(std::string(requestBuffer.begin(), requestBuffer.end()),
                    testing::HasSubstr("no-cache"));
    }
}

TEST_F(Downloads, VersionFileContainsRequestedAddress) {
    server.SetFiles({{versionFilePath, server.GetBaseUrl() + "lists/"}});
    const std::string localAddress = ReplaceAll(server.GetBaseUrl(), "127.0.0.1", "localhost");
    std::string text;
    Finish(host::Download(localAddress + versionFilePath,
                          [&](std::string bytes) { text = std::move(bytes); }));
    EXPECT_EQ(text, localAddress + "lists/");
}

TEST_F(Downloads, AreCachedByAddressAndVersion) {
    host::DownloadCache cache;
    EXPECT_EQ(cache.Find("https://a/x", 1), "");
    const fs::path firstFile = cache.Store("https://a/x", 1, "one");
    cache.Store("https://a/../../x", 1, "other");
    EXPECT_EQ(host::ReadFile(cache.Find("https://a/x", 1)), "one");
    cache.Store("https://a/x", 2, "two");
    EXPECT_EQ(cache.Find("https://a/x", 1), "");
    EXPECT_EQ(host::ReadFile(host::DownloadCache().Find("https://a/x", 2)), "two");
    EXPECT_EQ(host::ReadFile(cache.Find("https://a/../../x", 1)), "other");
    EXPECT_NE(cache.Store("https://a/fresh", 0, "one"), cache.Store("https://a/fresh", 0, "two"))
        << "a client that caches files by name would show the old one";
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        EXPECT_TRUE(entry.is_directory() || entry.path().parent_path() == firstFile.parent_path());
    }
    cache.Clear();
    EXPECT_EQ(cache.Find("https://a/x", 2), "");
}

TEST_F(Downloads, AreStoredAtomicallyDespiteCrashes) {
    host::DownloadCache cache;
    const std::string bytes(256 << 10, 'x');
    std::mt19937 random(7);
    for (int i = 0; i < 30; ++i) {
        int storedPipe[2];
        ASSERT_EQ(pipe(storedPipe), 0);
        const pid_t child = fork();
        if (child == 0) {
            for (int version = 1;; ++version) {
                cache.Store("https://a/x", version, bytes);
                if (write(storedPipe[1], "", 1) != 1) _exit(1);
            }
        }
        // Waits for the first file, so that the process is killed while it is writing.
        char signal;
        ASSERT_EQ(read(storedPipe[0], &signal, 1), 1);
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 4000));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(storedPipe[0]);
        close(storedPipe[1]);
        int versionCount = 0;
        for (int version = 1; version < 200; ++version) {
            const fs::path file = cache.Find("https://a/x", version);
            if (file.empty()) continue;
            ++versionCount;
            ASSERT_EQ(fs::file_size(file), bytes.size());
        }
        // The old version is only deleted once the new one is stored.
        EXPECT_TRUE(versionCount == 1 || versionCount == 2) << versionCount;
        cache.Clear();
    }
}

TEST_F(Downloads, BundlesAreReadLikeFolders) {
    host::WriteFile(folder / "art/Icons/Coin.svg", "<svg/>");
    host::WriteFile(folder / "art/empty", "");
    host::WriteFile(folder / "art/Text.json", "{}\n");
    const host::PackedBundle packed = host::PackBundle(folder / "art");
    EXPECT_THAT(packed.paths, testing::ElementsAre("Icons/Coin.svg", "Text.json", "empty"));

    const fs::path bundle = folder / "bundle";
    host::WriteFile(bundle, packed.bytes);
    auto& assets = Service<host::Assets>();
    assets.Add(bundle);
    EXPECT_EQ(host::ReadFile(assets.Find("icons/Coin.svg")), "<svg/>");
    EXPECT_EQ(host::ReadFile(assets.Find("Text.json")), "{}\n");
    EXPECT_EQ(host::ReadFile(assets.Find("empty")), "");
    EXPECT_EQ(host::ReadFile(bundle / "Coin.svg"), std::nullopt);
    EXPECT_EQ(host::ReadFile(bundle / "../art/Text.json"), std::nullopt);
    assets.Remove(bundle);
    EXPECT_FALSE(assets.Exists("Text.json"));
    host::WriteFile(folder / "other/pictures/face.png", "another");
    assets.Add(folder / "other");
    EXPECT_EQ(assets.Find("Pictures/Face.png"), "assets/builtin/Pictures/Face.png")
        << "a file whose name differs in case doesn't replace it";
    EXPECT_EQ(host::ReadFile(assets.Find("Pictures/face.png")), "another");

    EXPECT_TRUE(host::IsBundle(packed.bytes));
    for (std::size_t length = 0; length < packed.bytes.size(); ++length) {
        ASSERT_FALSE(host::IsBundle(packed.bytes.substr(0, length))) << length;
    }
    host::WriteFile(bundle, packed.bytes.substr(0, packed.bytes.size() - 1));
    EXPECT_THROW(assets.Add(bundle), MalformedDataError);
}

TEST_F(Downloads, EachFolderIsPackedAsBundle) {
    host::WriteFile(folder / "in/staticdata/data.json~", "1");
    host::WriteFile(folder / "in/Cell/Prefab/Cell/A.json", "2");
    host::WriteFile(folder / "in/Cell/Prefab/Cell/small/B.json", "3");
    const WebFiles files = PackAssets(folder / "in", "https://a/");
    const Json data = Json::parse(files.at("lists/data.json")),
               artList = Json::parse(files.at("lists/art.json"));
    EXPECT_EQ(data[0]["assets"],
              Json::parse(R"([{"filename": "data.json~", "name": "data.json~"}])"));
    EXPECT_EQ(artList[0]["relativePath"], "Prefab/Cell");
    EXPECT_EQ(artList[0]["assets"][1], Json::parse(R"({"filename": "small/B.json", "name": "B"})"));
    EXPECT_GE(artList[0]["version"], 1);
    host::WriteFile(folder / "in/staticdata/data.json~", "2");
    EXPECT_NE(Json::parse(PackAssets(folder / "in", "")["lists/data.json"])[0]["version"],
              data[0]["version"]);
}

TEST(EventScheduling, EventsOpenOneAtATime) {
    constexpr std::string_view tables = R"({"dungeonChapterData": [
        {"ChapterID": 1001}, {"ChapterID": 1002}, {"ChapterID": 1003}, {"ChapterID": 1, "endTime": 9}],
        "newsData": [{"executeEvent": {"extras": ["Screen", "1002"]}}, {"executeEvent": {"extras": ["Screen"]}}]})";
    constexpr int64_t week = 7 * 24 * 3600, start = 2900 * week + 5;
    const auto openAt = [](const std::string& scheduled, int64_t time) {
        const Json json = Json::parse(scheduled);
        std::vector<int> open;
        for (const Json& chapter : json["dungeonChapterData"]) {
            const bool isOpen =
                chapter.value("startTime", 0ll) <= time && time < chapter["endTime"];
            if (isOpen) open.push_back(chapter["ChapterID"]);
        }
        return open;
    };
    const std::string firstSchedule = AddEventSchedule(tables, start);
    const Json page = Json::parse(firstSchedule)["newsData"][0];
    EXPECT_EQ(openAt(firstSchedule, page["startDate"]), std::vector{1002});
    EXPECT_EQ(openAt(firstSchedule, page["endDate"]), std::vector{1002});
    std::set<int> openedEvents;
    for (int i = 0; i < 3; ++i) {
        const auto open = openAt(firstSchedule, start + i * week);
        ASSERT_EQ(open.size(), 1u);
        openedEvents.insert(open.front());
        // Tables that are generated later must contain the same event.
        EXPECT_EQ(openAt(AddEventSchedule(tables, start + i * week), start + i * week), open);
    }
    EXPECT_EQ(openedEvents.size(), 3u);
    const std::string tablesWithoutNews =
        AddEventSchedule(R"({"dungeonChapterData": [{"ChapterID": 1001}]})", start);
    EXPECT_EQ(openAt(tablesWithoutNews, start), std::vector{1001})
        << "events open even if there are no news";
}

}  // namespace
}  // namespace ruvo::practice
