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

std::vector<uint8_t> PackRequest(const BattleRequest& request) {
    PackWriter out;
    std::visit(
        [&]<class Request>(const Request& value) {
            if constexpr (!std::is_same_v<Request, std::monostate>) {
                GeneratedResolver::GetFormatter<Request>()->serialize(out, value, 0);
            }
        },
        request);
    return {out.Bytes().begin(), out.Bytes().end()};
}

/// Runs a battle to its end and records it.
class BattleRunner {
public:
    BattleRunner(const BattleSample& sample, std::string* trace, TickQueue& ticks)
        : sample(sample), trace(trace), stage(*this, ticks), displayUI(*this, ticks) {}

    BattleOutcome Play(TickQueue& ticks) {
        auto& mgr = host::CreateNode("Battle").Add<MainGameMgr>();
        battle = &mgr;
        mgr.Init(sample.setup, {stage, displayUI, services});
        // The battle waits for a callback or, between two rounds, for time to pass.
        while (!outcome) {
            if (!ticks.Run()) host::Application::Current().AdvanceFrame(1);
        }
        mgr.GetNode().DestroyImmediate();
        if (trace) {
            lines.WriteResult(*outcome);
            *trace += lines.Text();
        }
        return *std::move(outcome);
    }

private:
    struct Stage : HeadlessStage {
        Stage(BattleRunner& runner, TickQueue& ticks) : HeadlessStage(ticks), runner(runner) {}

        void Play(BattleDisplayDetailData record, Callback onEnd) override {
            if (runner.trace) runner.lines.Add(std::move(record));
            HeadlessStage::Play({}, std::move(onEnd));
        }
        void PlayGameNormalClip() override { runner.EndRound(); }

        BattleRunner& runner;
    };
    struct UI : HeadlessUI {
        UI(BattleRunner& runner, TickQueue& ticks) : HeadlessUI(ticks), runner(runner) {}

        void UpdateRound(int32_t round, int32_t) override {
            const bool isLate = round > runner.sample.maxRounds;
            if (isLate && !runner.battle->GetBattle().CheckGameOver()) runner.Finish({});
        }

        BattleRunner& runner;
    };
    struct Services : HeadlessServices {
        explicit Services(BattleRunner& runner) : runner(runner) {}

        bool Send(const BattleRequest& request) override {
            runner.Finish(PackRequest(request));
            return true;
        }
        float RandomStartOffset() override { return runner.sample.startOffset; }

        BattleRunner& runner;
    };

    void EndRound() {
        ++rounds;
        if (!trace) return;
        lines.WriteRound(battle->GetBattle(), battle->BattleActionManager().GetActionList());
    }
    void Finish(std::vector<uint8_t> report) {
        const Battle& rules = battle->GetBattle();
        outcome = {rules.Result(), rounds, rules.random.GeneratedCount(), std::move(report)};
    }

    const BattleSample& sample;
    std::string* trace;
    MainGameMgr* battle = nullptr;
    Stage stage;
    UI displayUI;
    Services services{*this};
    BattleTrace lines;
    int32_t rounds = 0;
    std::optional<BattleOutcome> outcome;
};

}  // namespace

BattleSample LoadBattleSample(const std::filesystem::path& file) {
    const std::string name = file.string();
    const auto text = host::ReadFile(file);
    if (!text) throw MalformedDataError("Can't read " + name);
    const Json json = ParseJson(*text, name);
    const JsonPath top(name);
    if (!json.is_object()) top.FailExpecting("an object", json);
    const auto read = [&](const char* member, auto value) {
        if (json.contains(member)) ReadJson(json[member], value, JsonPath(top, member));
        return value;
    };
    auto& tables = Service<StaticDataContainer>();
    if (json.contains("static")) tables.Load(json["static"], name);

    const auto scene = read("battle", BattleSceneData());
    const auto run = read("run", RunSettings());
    return {PrepareBattle(tables, scene, read("battle", SelfTeam()).selfTeam,
                          read("player", PlayerBonuses())),
            run.startOffset, run.maxRounds};
}

BattleOutcome PlayBattle(const BattleSample& sample, std::string* trace, CallbackTiming timing) {
    TickQueue ticks(timing == CallbackTiming::Immediate);
    return BattleRunner(sample, trace, ticks).Play(ticks);
}

}  // namespace ruvo
