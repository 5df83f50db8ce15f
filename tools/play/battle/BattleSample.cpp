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

/// The rest of a sample's file, as it is written.
struct SelfTeam {
    std::vector<NetBattleData> selfTeam;
    static constexpr auto fields = Fields(Field("selfTeam", &SelfTeam::selfTeam));
};
struct Run {
    float startOffset = 0;
    int32_t maxRounds = 100;
    static constexpr auto fields =
        Fields(Field("startOffset", &Run::startOffset), Field("maxRounds", &Run::maxRounds));
};

std::vector<uint8_t> Packed(const BattleRequest& request) {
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

/// Follows a battle until its end.
class Watch {
public:
    Watch(const BattleSample& sample, std::string* trace, Ticks& ticks)
        : sample(sample), trace(trace), stage(*this, ticks), displayUI(*this, ticks) {}

    BattleOutcome Play(Ticks& ticks) {
        auto& mgr = host::CreateNode("Battle").Add<MainGameMgr>();
        battle = &mgr;
        mgr.Init(sample.setup, {stage, displayUI, outside});
        // The battle waits for a callback or, between two rounds, for time to pass.
        while (!outcome) {
            if (!ticks.Run()) host::Application::Current().Frame(1);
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
        Stage(Watch& watch, Ticks& ticks) : HeadlessStage(ticks), watch(watch) {}

        void Play(BattleDisplayDetailData record, Callback onEnd) override {
            if (watch.trace) watch.lines.Add(std::move(record));
            HeadlessStage::Play({}, std::move(onEnd));
        }
        void PlayGameNormalClip() override { watch.EndRound(); }

        Watch& watch;
    };
    struct Interface : HeadlessInterface {
        Interface(Watch& watch, Ticks& ticks) : HeadlessInterface(ticks), watch(watch) {}

        void UpdateRound(int32_t round, int32_t) override {
            const bool isLate = round > watch.sample.maxRounds;
            if (isLate && !watch.battle->GetBattle().CheckGameOver()) watch.Finish({});
        }

        Watch& watch;
    };
    struct Outside : HeadlessOutside {
        explicit Outside(Watch& watch) : watch(watch) {}

        bool Send(const BattleRequest& request) override {
            watch.Finish(Packed(request));
            return true;
        }
        float DrawStartOffset() override { return watch.sample.startOffset; }

        Watch& watch;
    };

    void EndRound() {
        ++rounds;
        if (!trace) return;
        lines.WriteRound(battle->GetBattle(), battle->BattleActionManager().GetActionList());
    }
    void Finish(std::vector<uint8_t> report) {
        const Battle& rules = battle->GetBattle();
        outcome = {rules.Result(), rounds, rules.random.DrawCount(), std::move(report)};
    }

    const BattleSample& sample;
    std::string* trace;
    MainGameMgr* battle = nullptr;
    Stage stage;
    Interface displayUI;
    Outside outside{*this};
    BattleTrace lines;
    int32_t rounds = 0;
    std::optional<BattleOutcome> outcome;
};

}  // namespace

BattleSample LoadBattleSample(const std::filesystem::path& file) {
    const std::string name = file.string();
    const auto text = host::ReadFile(file);
    if (!text) throw MalformedData(name + " cannot be read.");
    const Json json = ParseJson(*text, name);
    const JsonPlace top(name);
    if (!json.is_object()) top.Expected("an object", json);
    const auto read = [&](const char* member, auto value) {
        if (json.contains(member)) ReadJson(json[member], value, JsonPlace(top, member));
        return value;
    };
    auto& tables = Service<StaticDataContainer>();
    if (json.contains("static")) tables.Load(json["static"], name);

    const auto scene = read("battle", BattleSceneData());
    const auto run = read("run", Run());
    return {PrepareBattle(tables, scene, read("battle", SelfTeam()).selfTeam,
                          read("player", PlayerBonuses())),
            run.startOffset, run.maxRounds};
}

BattleOutcome PlayBattle(const BattleSample& sample, std::string* trace, Answers answers) {
    Ticks ticks(answers == Answers::InsideTheCall);
    return Watch(sample, trace, ticks).Play(ticks);
}

}  // namespace ruvo
