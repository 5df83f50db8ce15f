#include "player/model/StartModels.h"

#include "base/Services.h"
#include "dungeons/model/DailyRewardManager.h"
#include "economy/model/AdsRemoval.h"
#include "economy/model/AuctionManager.h"
#include "social/model/ChatController.h"
#include "social/model/LobbyController.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {

void StartModels() {
    Service<AuctionManager>();
    Service<AdsRemoval>();
    Service<ChatController>();
    Service<LobbyController>();
    Service<DailyRewardManager>();
    Service<TutorialMgr>();
}

}  // namespace ruvo
