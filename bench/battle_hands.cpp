#include <iostream>
#include <optional>
#include <random>
#include <thread>

#include "app/MainApplication.h"
#include "app/SceneManager.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "connection/MainGameControl.h"
#include "connection/NetworkHelper.h"
#include "definitions/Formulas.h"
#include "host/device/Input.h"
#include "host/device/Screen.h"
#include "host/objects/Scenes.h"
#include "host/ui/Finger.h"
#include "host/ui/Interface.h"
#include "practice-server/PracticeServer.h"
#include "tests/ui/GameData.h"
#include "ui/Components.h"
#include "wire/messages/AccountRequests.h"

/// Fights battles with a finger that touches whatever there is.
namespace ruvo {
namespace {

constexpr std::string_view usage =
    "battle_hands [BATTLES [SEED]]\n"
    "Logs in at a practice server of its own, enters dungeons and taps by chance: balls, pause,\n"
    "auto, speed, and all the questions that follow, until the result has been looked at and the\n"
    "player is home again. Run it in the project's folder.\n"
    "It answers 0 when all battles came to an end, nothing stayed behind from them, and the "
    "server\n"
    "knows the same player as the game; otherwise 1.\n";

class Hands {
public:
    Hands(uint16_t port, uint32_t seed) : chance(seed) {
        MainApplication::Instance().GetNode().Add<MainGameControl>();
        auto& network = NetworkHelper::Instance();
        network.ConnectSocket("127.0.0.1", port);
        PlayUntil([&] { return network.isConnected(); }, "connect");
        network.send(C2SCreateAccount::Build("hands", "Hands", 1, Def::Platform, ""));
        PlayUntil([] { return IsAt("Home"); }, "come home");
        host::Application::Current().PlayFor(0.5);
        host::Finger().Tap("GameNewsHUD/Bg/BtnCloseHUD");
    }

    void Fight() {
        host::Finger().Tap("UIHolder/HomeGreetingLayer/BtnBattle");
        PlayUntil([] { return IsAt("MainGame2"); }, "enter the battle");
        int32_t rounds = 1;
        bool isWon = false;
        PlayUntil(
            [&] {
                if (!IsAt("MainGame2")) return true;
                if (const auto* const game = MainGameMgr::InstanceIfAny()) {
                    const Battle& battle = game->GetBattle();
                    rounds = battle.currentRound;
                    isWon = battle.Result() == Battle::ResultState::Victory;
                }
                if (chance() % 4 == 0) TouchSomething();
                return false;
            },
            "end the battle");
        PlayUntil([] { return IsAt("Home"); }, "come home");
        std::cout << (isWon ? "won" : "lost") << " after " << rounds << " rounds" << std::endl;
    }

    /// How many objects there are at home.
    static int CountThings() {
        int count = 0;
        const host::Scene& scene = Service<host::Scenes>().Active();
        for (int i = 0; i < scene.RootCount(); ++i) {
            count += static_cast<int>(scene.Root(i).GetAllBelow<host::Component>().size());
        }
        return count;
    }

private:
    static bool IsAt(std::string_view scene) {
        const auto& scenes = SceneManager::Instance();
        return !scenes.IsLoading() && scenes.getCurrentSceneName() == scene;
    }

    /// The game's time runs faster than ours, but the server answers in ours.
    template <class Condition>
    void PlayUntil(const Condition& condition, const char* what) {
        constexpr int frames = 60 * 60 * 30;
        for (int i = 0; i < frames; ++i) {
            if (condition()) return;
            host::Application::Current().Frame(1.0 / 30);
            if (!MainGameMgr::InstanceIfAny()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        }
        throw std::runtime_error(std::string("The player could not ") + what + ".");
    }

    void TouchSomething() {
        const auto size = Vector2(Service<host::Screen>().Size());
        const auto anywhere = [this] { return std::uniform_real_distribution<float>()(chance); };
        // Most often where the balls are.
        const float height = chance() % 4 > 0 ? 0.4f : 1;
        host::Finger().Tap({anywhere() * size.x, anywhere() * size.y * height});
    }

    std::mt19937 chance;
};

void Expect(std::string_view what, int64_t here, int64_t there) {
    if (here == there) return;
    throw std::runtime_error(
        Format("The player has {0} {1}, and {2} on the server.", here, what, there));
}

void Compare(Player& me, const practice::Account& account) {
    const MPProfile& profile = account.profile;
    Expect("coins", me.Money(), profile.money);
    Expect("gems", me.Gems(), profile.gems);
    Expect("experience", me.KXP(), profile.exp);
    for (const auto& ruvo : me.Ruvos().GetAllRuvo()) {
        const MPRuvoStruct* const known = account.FindRuvo(ruvo->UID());
        if (!known) throw std::runtime_error("The server does not know a creature.");
        Expect("experience of a creature", ruvo->Exp(), known->exp);
    }
    for (const MPDungeonFormat& dungeon : *profile.completedDungeons) {
        Expect("stars", me.CompleteDungeon().Get(Def::DungeonType::kDungeonStory, dungeon.offset),
               dungeon.dungeons->front());
    }
}

void Run(int battles, uint32_t seed) {
    const auto folder = std::filesystem::temp_directory_path() / ("hands-" + practice::RandomId(8));
    const host::Application application;
    host::StartInterface();
    Service<host::Screen>().Resize({704, 1254});
    RegisterUiComponents();
    MainApplication::Instance();
    LoadGameData();
    auto server = std::make_unique<practice::PracticeServer>(
        practice::PracticeServer::Options{.folder = folder, .port = 0});
    Hands hands(server->Port(), seed);
    std::optional<int> things;
    for (int i = 0; i < battles; ++i) {
        hands.Fight();
        const int now = Hands::CountThings();
        if (now != things.value_or(now)) throw std::runtime_error("Something was left behind.");
        things = now;
    }
    server.reset();
    const practice::Accounts accounts(folder);
    for (const practice::Account& account : accounts.All()) {
        if (account.device == "hands") Compare(Service<ProfileManager>().Me(), account);
    }
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    try {
        if (count > 1 && arguments[1][0] == '-') {
            std::cout << ruvo::usage;
            return 0;
        }
        ruvo::Run(count > 1 ? std::stoi(arguments[1]) : 100,
                  count > 2 ? static_cast<uint32_t>(std::stoul(arguments[2])) : 1);
        return 0;
    } catch (const std::exception& problem) {
        std::cerr << "battle_hands: " << problem.what() << '\n';
        return 1;
    }
}
