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
#include "ui/model/PopupPresenter.h"
#include "wire/messages/BattleRequests.h"
#include "wire/messages/LobbyRequests.h"

namespace ruvo {

namespace {

using Def::ResumeDungeonMode;

constexpr auto invasionId = static_cast<int32_t>(ResumeDungeonMode::Aggression);
constexpr auto rescueId = static_cast<int32_t>(ResumeDungeonMode::Resque);

void ForfeitBattle(int32_t battleId) {
    auto& server = Service<ServerLink>();
    const std::vector<int32_t> hp{1, 1, 1};
    if (battleId == invasionId) {
        server.send(C2SFinishAggressionRequest::Build(NetFinishStatus::Retire, hp));
    } else if (battleId == rescueId) {
        server.send(C2SFinishResqueRequest::Build(NetFinishStatus::Retire, hp));
    } else {
        server.send(C2SFinishDungeonRequest::Build(NetFinishStatus::Retire, hp, 0, 0, 0, 0));
    }
}

void ResumeBattle(int32_t battleId, const DungeonLevelData* dungeon, Player& me) {
    auto& server = Service<ServerLink>();
    const int32_t team = me.ResumeDungeonTeam();
    // The battle uses the last selected team.
    me.Teams().SetLastSelectedTeam(team);
    if (battleId == invasionId) {
        server.send(C2SLobbyEnterAggressionRequest::Build("", team));
    } else if (battleId == rescueId) {
        server.send(C2SEnterResqueRequest::Build("", team));
    } else {
        auto& localData = LocalDataMgr::Instance();
        localData.SetLastSelectedDungeonChapter(dungeon->chapter);
        localData.LastSelectDungeonId = battleId;
        server.send(C2SEnterDungeonRequest::Build(battleId, {}, team), [](const RequestFailure&) {
            // Resumes the tutorial that was interrupted by the popup, because the request has
            // failed.
            auto& tutorial = Service<TutorialMgr>();
            tutorial.ShowCurrentTutorialUi();
            tutorial.RetryStep();
        });
    }
}

}  // namespace

bool ShowResumeBattleConfirmation(host::Component& owner, std::function<void()> onLeave) {
    Player& me = Me();
    const int32_t battleId = me.ResumeDungeonID();
    if (battleId == 0) return false;
    const auto* const dungeon = Service<StaticDataContainer>().GetDungeonLevelDataByID(battleId);
    if (battleId != invasionId && battleId != rescueId && !dungeon) {
        Log::Warning(Format("Can't resume the unknown battle {0}", battleId));
        me.SetResumeDungeonID(0);
        return false;
    }
    const auto resume = [=, &me] {
        me.SetResumeDungeonID(0);
        onLeave();
        ResumeBattle(battleId, dungeon, me);
    };
    const auto forfeit = [battleId, &me] {
        me.SetResumeDungeonID(0);
        ForfeitBattle(battleId);
    };
    ShowConfirmation(owner, "common/dungeon/resume/title",
                     LanguageMgr::getText("common/dungeon/resume/desc"), resume, forfeit);
    auto& tutorial = Service<TutorialMgr>();
    if (!tutorial.IsFinish()) {
        tutorial.PushSpecialUi(TutorialMgr::SpecialDataSet::ResumeDungeon);
    }
    return true;
}

}  // namespace ruvo
