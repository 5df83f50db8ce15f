#include "home/news/NewsManager.h"

#include <algorithm>

#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void NewsManager::ReloadNewsElement() {
    const int64_t now = Service<ServerTime>().NowTicks();
    mList.clear();
    for (const NewsStaticData& row : Service<StaticDataContainer>().NewsSchedule()) {
        if (row.startDate > now || row.endDate < now) continue;
        mList.push_back({row.id, row.fileName, row.startDate, row.endDate, row.executeEvent});
    }
    std::ranges::stable_sort(mList, std::greater(), &News::startTime);
}

void Executor::excute(const ExecutorEvent& action) {
    Log::Info("func" + action.func);
    if (action.extras.empty()) return;
    const std::string& name = action.extras.front();
    if (action.func == "goTo") {
        Log::Info(action.func + "-> " + name);
        WufScene* const scene = SceneManager::Instance().getScene();
        if (!scene) return;
        scene->GetUIHolder().Push(name, {{kActionParameters, action.extras}},
                                  UIManagerTransition::kAnimSequence);
    } else if (action.func == "show") {
        HUDController::Instance().pushHUD(name, true);
    }
}

}  // namespace ruvo
