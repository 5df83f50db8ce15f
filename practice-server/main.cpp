#include <fcntl.h>
#include <sys/file.h>

#include <csignal>
#include <future>
#include <iostream>
#include <optional>

#include "base/CommandLine.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/time/Clock.h"
#include "practice-server/EventSchedule.h"
#include "practice-server/FileServer.h"
#include "practice-server/GameObjects.h"
#include "practice-server/PracticeServer.h"
#include "practice-server/Residents.h"

namespace ruvo {
namespace {

struct Options : practice::PracticeServer::Options {
    uint16_t filePort = 3380;
    std::filesystem::path lockFile = {};
    std::optional<uint32_t> seed = {};
};

std::filesystem::path GetBundlesFolder() {
    return host::Application::Current().GetOptions().assetsFolder / "bundles";
}

/// The web page that the game opens when it links to its website or requires an update.
constexpr std::string_view websiteHtml = R"(<!doctype html>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Ruvo</title>
<body style="margin: 15vh 1em; text-align: center; font: 1.2em/1.8 sans-serif; color: #3b3561; background: #ece8f6">
<h1 style="color: #8d72ea">Ruvo</h1>
<p>You play on a practice server. Have fun!</p>
<p lang="zh-Hant">你正在練習伺服器上遊玩，祝你玩得開心！</p>
<p lang="zh-Hans">你正在练习服务器上游玩，祝你玩得开心！</p>
<p lang="vi">Bạn đang chơi trên máy chủ luyện tập. Chúc bạn chơi vui!</p>
<p lang="ja">練習用サーバーで遊んでいます。楽しんでね！</p>
<hr style="max-width: 12em; border: 1px solid #d5cdee">
<p>Does your game ask for a new version? You both need the same copy of the project: get it from the player you join. Then copy the folders player, visitor and practice-accounts from your old project into the new one: your progress is in them.</p>
<p lang="zh-Hant">遊戲要求更新版本嗎？你們兩人需要同一份專案，請向你要加入的玩家索取。再把舊專案的 player、visitor 和 practice-accounts 資料夾複製到新專案，你的遊戲進度就在這些資料夾裡。</p>
<p lang="zh-Hans">游戏要求更新版本吗？你们两人需要同一份项目，请向你要加入的玩家索取。再把旧项目的 player、visitor 和 practice-accounts 文件夹复制到新项目，你的游戏进度就在这些文件夹里。</p>
<p lang="vi">Trò chơi đòi phiên bản mới? Hai bạn cần cùng một bản của dự án: hãy lấy từ người mà bạn vào chơi cùng. Rồi chép các thư mục player, visitor và practice-accounts từ bản cũ sang bản mới của bạn: hồ sơ của bạn nằm trong đó.</p>
<p lang="ja">新しいバージョンを求められたら、参加先のプレイヤーから同じプロジェクトのコピーをもらってください。そのあと、古いコピーの player、visitor、practice-accounts フォルダを新しいコピーに移してください。あなたのセーブデータが入っています。</p>
)";

/// Returns the IDs by which clients recognise this server at any address. Earlier versions of the
/// game use `serverId`.
Json GetServerIds(const std::filesystem::path& folder, const std::string& accountsId) {
    const std::string previousId = host::ReadFile(folder / "server-id").value_or("");
    return {{"accountsId", accountsId}, {"serverId", previousId.empty() ? accountsId : previousId}};
}

practice::WebFiles PackFiles(const std::string& address, const Json& names) {
    practice::WebFiles files = practice::PackAssets(GetBundlesFolder(), address, names);
    files[""] = websiteHtml;
    return files;
}

Json ReadTables() {
    const auto file = GetBundlesFolder() / "staticdata/data.json~";
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error(file.string() + " not found");
    return ParseJson(practice::AddEventSchedule(*text, practice::Now()), file.string());
}

void ApplySeed(uint32_t seed, const std::filesystem::path& folder) {
    if (std::filesystem::exists(folder) && !std::filesystem::is_empty(folder)) {
        // New objects would get the same IDs as the existing ones.
        throw std::runtime_error("--seed requires an empty folder, but " + folder.string() +
                                 " contains files");
    }
    practice::SeedRandom(seed);
}

/// Returns true if no client is connected and no other program holds a lock on the file. In that
/// case, locks the file exclusively, so that new players wait until this program has ended.
bool TryLockIfUnused(practice::PracticeServer& server, int lockFd) {
    std::promise<bool> isEmpty;
    server.Post([&] { isEmpty.set_value(server.Clients().empty()); });
    return isEmpty.get_future().get() && ::flock(lockFd, LOCK_EX | LOCK_NB) == 0;
}

/// Opens a new event every week, both on the server and for clients that start afterwards. Returns
/// when a signal ends the program. If `lockFd` is an open file, also returns once `TryLockIfUnused`
/// succeeds.
void RunWeeklyEvents(const sigset_t& endSignals, practice::PracticeServer& server,
                     practice::FileServer& files, const Json& names, int lockFd) {
    constexpr timespec second{1, 0};
    int64_t week = practice::GetEventWeek(practice::Now());
    for (int seconds = 1; sigtimedwait(&endSignals, nullptr, &second) < 0; ++seconds) {
        if (lockFd >= 0 && TryLockIfUnused(server, lockFd)) return;
        if (seconds % 10 != 0 || practice::GetEventWeek(practice::Now()) == week) continue;
        try {
            server.Post(
                [tables = ReadTables()] { Service<StaticDataContainer>().Replace(tables); });
            files.SetFiles(PackFiles(files.GetBaseUrl(), names));
            week = practice::GetEventWeek(practice::Now());
        } catch (const std::exception& exception) {
            Log::Exception("Can't open the next event", exception);
        }
    }
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Log::InstallCrashHandler();
    ruvo::Options options{{.folder = "practice-accounts", .port = 3340}};
    ruvo::CommandLine line("practice_server", "Runs a small game server for practice and tests.");
    line.add_option("--port", options.port,
                    "Port to listen on, or 0 for any free port (default: 3340)")
        ->type_name("N");
    line.add_option("--files-port", options.filePort,
                    "Port that serves the game's files (default: 3380)")
        ->type_name("N");
    line.add_option("--folder", options.folder,
                    "Folder for the accounts, to which only you will have access\n(default: "
                    "practice-accounts)")
        ->type_name("FOLDER");
    line.add_option("--address", options.address,
                    "Address to listen on: 127.0.0.1 for this computer only\n(default), or 0.0.0.0 "
                    "for the whole network")
        ->type_name("IP");
    line.add_option("--players", options.lockFile,
                    "Exit when no client is connected and no program holds a\nlock on FILE")
        ->check(CLI::ExistingFile.description(""))
        ->type_name("FILE");
    line.add_option("--seed", options.seed,
                    "Seed for random results and new IDs. The same requests then\nhave the same "
                    "results, except those that depend on the date.\nRequires an empty folder.")
        ->type_name("N");
    line.failureExitCode = 2;
    return line.Run(count, arguments, [&] {
        // Blocks the signals before the server's thread starts, so that only this thread receives
        // them.
        sigset_t endSignals;
        sigemptyset(&endSignals);
        sigaddset(&endSignals, SIGINT);
        sigaddset(&endSignals, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &endSignals, nullptr);

        // Never closed, so that the lock lasts until the process ends. Opened for writing, because
        // NFS can't lock the file otherwise.
        const int lockFd = ::open(options.lockFile.c_str(), O_RDWR | O_CLOEXEC);
        const ruvo::host::Application application;
        ruvo::Service<ruvo::host::Clock>().FollowSystemClock();
        if (options.seed) ruvo::ApplySeed(*options.seed, options.folder);
        ruvo::Service<ruvo::StaticDataContainer>().Load(ruvo::ReadTables());
        const ruvo::Json names =
            ruvo::GetServerIds(options.folder, ruvo::practice::UpdateNpcAccounts(options.folder));
        // Started before the server, because clients that reconnect automatically check the files
        // before they sign in.
        ruvo::practice::FileServer files(options.filePort, options.address);
        files.SetFiles(ruvo::PackFiles(files.GetBaseUrl(), names));
        ruvo::practice::PracticeServer server(options);
        // If the accounts are already in use, `./play` reads this file to find the running server.
        ruvo::host::WriteFile(
            options.folder / "place",
            ruvo::Format("{0} {1} {2}\n", options.address, server.Port(), files.GetBaseUrl()));
        std::cout << "Listening on " << options.address << " port " << server.Port()
                  << "; the files are at " << files.GetBaseUrl() << std::endl;
        ruvo::RunWeeklyEvents(endSignals, server, files, names, lockFd);
    });
}
