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
#include "practice-server/EventTurns.h"
#include "practice-server/FileServer.h"
#include "practice-server/PracticeServer.h"
#include "practice-server/Residents.h"
#include "practice-server/Things.h"

/// Runs the practice server until it is told to end.
namespace ruvo {
namespace {

struct Options : practice::PracticeServer::Options {
    uint16_t filesPort = 3380;
    std::filesystem::path players = {};
    std::optional<uint32_t> seed = {};
};

std::filesystem::path Bundles() {
    return host::Application::Current().GetOptions().assetsFolder / "bundles";
}

/// The game's button for its website leads here, and so does that for a new version.
constexpr std::string_view website = R"(<!doctype html>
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

/// By which visitors know this server, wherever it is. Those whose game is older know it by an id
/// that it had of its own.
Json NamesOf(const std::filesystem::path& folder, const std::string& accountsId) {
    const std::string former = host::ReadFile(folder / "server-id").value_or("");
    return {{"accountsId", accountsId}, {"serverId", former.empty() ? accountsId : former}};
}

practice::WebFiles PackFiles(const std::string& address, const Json& names) {
    practice::WebFiles files = practice::PackAssets(Bundles(), address, names);
    files[""] = website;
    return files;
}

Json ReadTables() {
    const auto file = Bundles() / "staticdata/data.json~";
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error("There is no " + file.string());
    return ParseJson(practice::WithEventTurns(*text, practice::Now()), file.string());
}

void RepeatChance(uint32_t seed, const std::filesystem::path& folder) {
    if (std::filesystem::exists(folder) && !std::filesystem::is_empty(folder)) {
        // What is made would have the ids of what is there.
        throw std::runtime_error(
            "With a seed, the server needs a new folder; there is something in " + folder.string());
    }
    practice::SeedChance(seed);
}

/// Whether no program is connected, and none that plays has a share in the lock. Whoever comes then
/// waits for it until this program has ended.
bool IsAlone(practice::PracticeServer& server, int lock) {
    std::promise<bool> isEmpty;
    server.Run([&] { isEmpty.set_value(server.Clients().empty()); });
    return isEmpty.get_future().get() && ::flock(lock, LOCK_EX | LOCK_NB) == 0;
}

/// Each week the next event opens, for the server and for whoever starts the game from then on.
void OpenEventsUntil(const sigset_t& ends, practice::PracticeServer& server,
                     practice::FileServer& files, const Json& names, int players) {
    constexpr timespec second{1, 0};
    int64_t turn = practice::EventTurn(practice::Now());
    for (int seconds = 1; sigtimedwait(&ends, nullptr, &second) < 0; ++seconds) {
        if (players >= 0 && IsAlone(server, players)) return;
        if (seconds % 10 != 0 || practice::EventTurn(practice::Now()) == turn) continue;
        try {
            server.Run([tables = ReadTables()] { Service<StaticDataContainer>().Replace(tables); });
            files.Offer(PackFiles(files.Address(), names));
            turn = practice::EventTurn(practice::Now());
        } catch (const std::exception& problem) {
            Log::Exception("The next event cannot open", problem);
        }
    }
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Log::WriteCrashes();
    ruvo::Options options{{.folder = "practice-accounts", .port = 3340}};
    ruvo::CommandLine line("practice_server", "A small game server to practise and to test with.");
    line.add_option("--port", options.port, "the port to listen on; 0 takes a free one (3340)")
        ->type_name("N");
    line.add_option("--files-port", options.filesPort,
                    "the port from which the game's files are downloaded (3380)")
        ->type_name("N");
    line.add_option(
            "--folder", options.folder,
            "where the accounts are kept, which only you can open then\n(practice-accounts)")
        ->type_name("PATH");
    line.add_option("--address", options.address,
                    "who may connect: 127.0.0.1 only this computer, 0.0.0.0 the\nwhole network")
        ->type_name("IP");
    line.add_option("--players", options.players,
                    "end when nobody is connected and no program has a lock on this file")
        ->check(CLI::ExistingFile)
        ->type_name("FILE");
    line.add_option(
            "--seed", options.seed,
            "repeats what chance decides, and the ids of what is made, when the\nsame requests "
            "come in the same order. It needs a new folder, and what\nthe date brings still "
            "differs.")
        ->type_name("N");
    line.failure = 2;
    return line.Run(count, arguments, [&] {
        // Before the server's thread begins, so that only this one is woken.
        sigset_t ends;
        sigemptyset(&ends);
        sigaddset(&ends, SIGINT);
        sigaddset(&ends, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &ends, nullptr);

        // Open until the end, when everything else is gone. NFS locks only what can be written.
        const int players = ::open(options.players.c_str(), O_RDWR | O_CLOEXEC);
        const ruvo::host::Application application;
        ruvo::Service<ruvo::host::Clock>().RunByItself();
        if (options.seed) ruvo::RepeatChance(*options.seed, options.folder);
        ruvo::Service<ruvo::StaticDataContainer>().Load(ruvo::ReadTables());
        const ruvo::Json names =
            ruvo::NamesOf(options.folder, ruvo::practice::MoveInResidents(options.folder));
        // A game that comes back by itself compares the files before it signs in.
        ruvo::practice::FileServer files(options.filesPort, options.address);
        files.Offer(ruvo::PackFiles(files.Address(), names));
        ruvo::practice::PracticeServer server(options);
        // Whoever finds the accounts in use reads there how to reach this server.
        ruvo::host::WriteFile(
            options.folder / "place",
            ruvo::Format("{0} {1} {2}\n", options.address, server.Port(), files.Address()));
        std::cout << "Listening on " << options.address << " port " << server.Port()
                  << "; the files are at " << files.Address() << std::endl;
        ruvo::OpenEventsUntil(ends, server, files, names, players);
    });
}
