#include "tools/gallery/BattleShow.h"

#include <random>

#include "creatures/model/BattleCharacters.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Battles.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Skills.h"
#include "host/objects/Templates.h"
#include "host/ui/Text.h"
#include "tests/ui/GameData.h"

namespace ruvo {

BattleSetup RandomBattle(int32_t seed, int32_t level, int32_t backgroundId) {
    const auto& data = Service<StaticDataContainer>();
    std::mt19937 random(static_cast<uint32_t>(seed));
    const std::vector<int32_t> all = Def::GetSpeciesIds();
    const auto team = [&] {
        std::vector<NetBattleData> entries(3);
        for (int32_t i = 0; i < 3; ++i) {
            const int32_t species = all[random() % all.size()];
            const int32_t exp = data.GetRuvoData()[species].GetRequiredExp(level);
            NetBattleData& entry = entries[static_cast<std::size_t>(i)];
            entry.order = i;
            entry.position = static_cast<Def::MainGameTeamLocator>(i);
            entry.cost = 1;
            entry.enermy = Def::RuvoToCharacter(
                *NewRuvo("r" + std::to_string(i), species, RuvoStatus::kLocateUnknown, exp));
            // Replaces the species' last skill with a random one.
            entry.enermy.skillList.back() =
                1 + static_cast<int32_t>(random() % uint32_t(data.SkillData().Count() - 1));
        }
        return entries;
    };
    BattleSceneData scene;
    scene.battleData = team();
    scene.battleDataSeed = seed;
    scene.battleBackgroundID = backgroundId;
    scene.battleGameMode = Def::GameBattleMode::PVPAggression;
    scene.aiSetting = data.GetStaticPlayerAI();
    return PrepareBattle(data, scene, team(), {});
}

struct BattleShow::UI : HeadlessUI {
    UI(BattleShow& show, host::Node& page)
        : HeadlessUI(show.ticks),
          show(show),
          layer(host::CreateFromTemplate("UILayer/BattleHUD", &page)),
          bars(*layer.Get<CharacterGUI>()) {
        for (const char* part : {"Dock", "BallPanel", "BallPoolUI", "RightBottom", "ActionQ",
                                 "ReadyCounter", "QTEGroup"}) {
            if (host::Node* const node = layer.Find(part)) node->SetActive(false);
        }
    }

    void Init(MainGameMgr& battle) override { bars.Init(battle); }
    void UpdateRound(int32_t round, int32_t maxRound) override {
        const auto write = [this](const char* path, int32_t value) {
            layer.Find(path)->Get<host::Text>()->SetText(std::to_string(value));
        };
        write("SettingGroup/Round/currentRound", round);
        write("SettingGroup/Round/MaxRound", maxRound);
        // Most battles have no round limit.
        layer.Find("SettingGroup/Round/MaxRound")->SetActive(maxRound < 100);
    }
    void ShowAllCharState() override {
        bars.ShowAllCharState(true);
        bars.SetActiveAllCharState();
    }
    void InitStateDisplay(ZeqCharacter& c, float hp) override { bars.InitStateDisplay(c, hp); }
    void ChangeHpBarValue(ZeqCharacter& c) override { bars.ChangeHpBarValue(c); }
    void RemoveCharState(ZeqCharacter& c) override { bars.RemoveCharState(c); }
    void OnGameEnd() override { bars.OnGameEnd(); }
    void ShowResult(const BattleResultData&) override { show.isOver = true; }

    BattleShow& show;
    host::Node& layer;
    CharacterGUI& bars;
};

/// A server that accepts all reports, but gives no rewards.
struct BattleShow::Services : HeadlessServices {
    explicit Services(BattleShow& show) : show(show) {}

    bool Send(const BattleRequest&) override {
        show.ticks.Add([this] { show.game->OnGameEnd({}); });
        return true;
    }

    BattleShow& show;
};

void BattleShow::OnCreated() {
    host::Node& node = GetNode();
    field = host::CreateFromTemplate("Prefab/Battle/Battlefield", &node).Get<Battlefield>();
    game = &node.Add<MainGameMgr>();
}

void BattleShow::Begin(const BattleSetup& setup, host::Node& page) {
    auto bars = std::make_unique<UI>(*this, page);
    field->DisplayPlaybackMgr().SetCharGUI(&bars->bars);
    field->SetBanner(
        host::CreateFromTemplate("Prefab/HUD/GameStartAnimation", &page).Get<GameStartAnimation>());
    displayUI = std::move(bars);
    services = std::make_unique<Services>(*this);
    game->Init(setup, {*field, *displayUI, *services});
}

}  // namespace ruvo
