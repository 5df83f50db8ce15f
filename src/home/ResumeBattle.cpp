#include "home/ResumeBattle.h"

#include "app/model/LocalDataMgr.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/Team.h"
#include "definitions/LanguageMgr.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Battles.h"
#include "definitions/rows/Dungeons.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupLink.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

namespace {

using Def::ResumeDungeonMode;

constexpr auto invasion = static_cast<int32_t>(ResumeDungeonMode::Aggression);
constexpr auto rescue = static_cast<int32_t>(ResumeDungeonMode::Resque);

void GiveUp(int32_t battle) {
    auto& server = Service<ServerLink>();
    const std::vector<int32_t> hp{1, 1, 1};
    if (battle == invasion) {
        server.send(C2SFinishAggressionRequest::Build(NetFinishStatus::Retire, hp));
    } else if (battle == rescue) {
        server.send(C2SFinishResqueRequest::Build(NetFinishStatus::Retire, hp));
    } else {
        server.send(C2SFinishDungeonRequest::Build(NetFinishStatus::Retire, hp, 0, 0, 0, 0));
    }
}

void GoOn(int32_t battle, const DungeonLevelData* dungeon, Player& me) {
    auto& server = Service<ServerLink>();
    const int32_t team = me.ResumeDungeonTeam();
    // The battle takes its fighters from there.
    me.Teams().SetLastSelectedTeam(team);
    if (battle == invasion) {
        server.send(C2SLobbyEnterAggressionRequest::Build("", team));
    } else if (battle == rescue) {
        server.send(C2SEnterResqueRequest::Build("", team));
    } else {
        auto& device = LocalDataMgr::Instance();
        device.SetLastSelectedDungeonChapter(dungeon->chapter);
        device.LastSelectDungeonId = battle;
        server.send(C2SEnterDungeonRequest::Build(battle, {}, team), [](const Refusal&) {
            // The guide has been silent since the question.
            auto& tutorial = Service<TutorialMgr>();
            tutorial.ShowCurrentTutorialUi();
            tutorial.RepeatStep();
        });
    }
}

}  // namespace

bool AskToResumeBattle(host::Component& asker, std::function<void()> onLeave) {
    Player& me = Me();
    const int32_t battle = me.ResumeDungeonID();
    if (battle == 0) return false;
    const auto* const dungeon = Service<StaticDataContainer>().GetDungeonLevelDataByID(battle);
    if (battle != invasion && battle != rescue && !dungeon) {
        Log::Warning(Format("The interrupted battle {0} is unknown.", battle));
        me.SetResumeDungeonID(0);
        return false;
    }
    const auto goOn = [=, &me] {
        me.SetResumeDungeonID(0);
        onLeave();
        GoOn(battle, dungeon, me);
    };
    const auto giveUp = [battle, &me] {
        me.SetResumeDungeonID(0);
        GiveUp(battle);
    };
    Ask(asker, "common/dungeon/resume/title", LanguageMgr::getText("common/dungeon/resume/desc"),
        goOn, giveUp);
    auto& tutorial = Service<TutorialMgr>();
    if (!tutorial.IsFinish()) {
        tutorial.PushSpecialUi(TutorialMgr::SpecialDataSet::ResumeDungeon);
    }
    return true;
}

}  // namespace ruvo
