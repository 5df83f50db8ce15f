#include "ui/Components.h"

#include "base/Services.h"
#include "dungeons/DailyLoginBonusHUD.h"
#include "dungeons/chapters/DungeonGridViewItem.h"
#include "dungeons/chapters/DungeonSelectLayer.h"
#include "dungeons/chapters/HUDDungeonRewardInfo.h"
#include "dungeons/chapters/TeamSelectLayer.h"
#include "dungeons/missions/UIGameMissionLayer.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterDungeonComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        DungeonSelectLayer,
        DungeonGridViewItem,
        SubDungeonGridViewItem,
        HUDDungeonRewardInfo,
        TeamSelectLayer,
        TeamSelectUiItemGroup,
        TeamSelectUiItemGroupLocator,
        UIGameMissionLayer,
        UIGameMissionGridViewItem,
        DailyLoginBonusHUD
    >();
    // clang-format on
}

}  // namespace ruvo
