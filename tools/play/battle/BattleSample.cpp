#include "tools/play/battle/BattleSample.h"

#include "base/Json.h"
#include "battle/rules/flow/BattleMessages.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "tools/play/battle/BattleTrace.h"
#include "tools/play/battle/HeadlessPartners.h"
#include "wire/MessagePack.h"
#include "wire/Registry.h"

namespace ruvo {

namespace {

/// The values in a sample file that don't belong to any other type.
struct SelfTeam {
    std::vector<NetBattleData> selfTeam;
    static constexpr auto fields = Fields(Field("selfTeam", &SelfTeam::selfTeam));
};
struct RunSettings {
    float startOffset = 0;
    int32_t maxRounds = 100;
    static constexpr auto fields = Fields(Field("startOffset", &RunSettings::startOffset),
                                          Field("maxRounds", &RunSettings::maxRounds));
};

std::vector<uint8_t> SerializeRequest(const BattleRequest& request) {
    PackWriter writer;
    std::visit(
        [&]<class Request>(const Request& value) {
            if constexpr (!std::is_same_v<Request, std::monostate>) {
                GeneratedResolver::GetFormatter<Request>()->serialize(writer, value, 0);
            }
        },
        request);
    return {writer.Bytes().begin(), writer.Bytes().end()};
}

/// Runs a battle to its end and records it.
class BattleRunner {
public:
    BattleRunner(const BattleSample& sample, std::string* trace, TickQueue& tickQueue)
        : sample(sample), trace(trace), stage(*this, tickQueue), battleUi(*this, tickQueue) {}

    BattleOutcome Play(TickQueue& tickQueue) {
        auto& mgr = host::CreateNode("Battle").Add<MainGameMgr>();
        game = &mgr;
        mgr.Init(sample.setup, {stage, battleUi, services});
        // The battle waits for a callback or, between two rounds, for time to pass.
        while (!outcome) {
            if (!tickQueue.RunDue()) host::Application::Current().AdvanceFrame(1);
        }
        mgr.GetNode().DestroyImmediate();
        if (trace) {
            battleTrace.WriteResult(*outcome);
            *trace += battleTrace.Text();
        }
        return *std::move(outcome);
    }

private:
    struct Stage : HeadlessStage {
        Stage(BattleRunner& runner, TickQueue& tickQueue)
            : HeadlessStage(tickQueue), runner(runner) {}

        void Play(BattleDisplayDetailData record, Callback onEnd) override {
            if (runner.trace) runner.battleTrace.AddStep(std::move(record));
            HeadlessStage::Play({}, std::move(onEnd));
        }
        void PlayGameNormalClip() override { runner.EndRound(); }

        BattleRunner& runner;
    };
    struct UI : HeadlessUI {
        UI(BattleRunner& runner, TickQueue& tickQueue) : HeadlessUI(tickQueue), runner(runner) {}

        void UpdateRound(int32_t round, int32_t) override {
            const bool isPastLimit = round > runner.sample.maxRounds;
            if (isPastLimit && !runner.game->GetBattle().CheckGameOver()) runner.Finish({});
        }

        BattleRunner& runner;
    };
    struct Services : HeadlessServices {
        explicit Services(BattleRunner& runner) : runner(runner) {}

        bool Send(const BattleRequest& request) override {
            runner.Finish(SerializeRequest(request));
            return true;
        }
        float GetRandomCommandDelay() override { return runner.sample.startOffset; }

        BattleRunner& runner;
    };

    void EndRound() {
        ++completedRounds;
        if (!trace) return;
        battleTrace.WriteRound(game->GetBattle(), game->BattleActionManager().GetActionList());
    }
    void Finish(std::vector<uint8_t> report) {
        const Battle& battle = game->GetBattle();
        outcome = {battle.Result(), completedRounds, battle.random.GeneratedCount(),
                   std::move(report)};
    }

    const BattleSample& sample;
    std::string* trace;
    MainGameMgr* game = nullptr;
    Stage stage;
    UI battleUi;
    Services services{*this};
    BattleTrace battleTrace;
    int32_t completedRounds = 0;
    std::optional<BattleOutcome> outcome;
};

}  // namespace

BattleSample LoadBattleSample(const std::filesystem::path& file) {
    const std::string name = file.string();
    const auto text = host::ReadFile(file);
    if (!text) throw MalformedDataError("Can't read " + name);
    const Json json = ParseJson(*text, name);
    const JsonPath rootPath(name);
    if (!json.is_object()) rootPath.ThrowMismatch("an object", json);
    const auto read = [&](const char* member, auto value) {
        if (json.contains(member)) ReadJson(json[member], value, JsonPath(rootPath, member));
        return value;
    };
    auto& staticData = Service<StaticDataContainer>();
    if (json.contains("static")) staticData.Load(json["static"], name);

    const auto sceneData = read("battle", BattleSceneData());
    const auto runSettings = read("run", RunSettings());
    return {CreateBattleSetup(staticData, sceneData, read("battle", SelfTeam()).selfTeam,
                              read("player", PlayerBonuses())),
            runSettings.startOffset, runSettings.maxRounds};
}

BattleOutcome PlayBattle(const BattleSample& sample, std::string* trace, CallbackTiming timing) {
    TickQueue tickQueue(timing == CallbackTiming::Immediate);
    return BattleRunner(sample, trace, tickQueue).Play(tickQueue);
}

}  // namespace ruvo
