#include "app/GraphicManager.h"

#include <algorithm>

#include "app/model/LocalDataMgr.h"
#include "host/device/Screen.h"

namespace ruvo {

void GraphicManager::Load() const {
    Service<host::Screen>().SetQualityLevel(LocalDataMgr::Instance().QualityLevel);
}

void GraphicManager::SetQualityLevel(QualityLevel lv) const {
    Service<host::Screen>().SetQualityLevel(static_cast<int32_t>(lv));
    Save();
}

void GraphicManager::Save() const {
    LocalDataMgr::Instance().QualityLevel = static_cast<int32_t>(GetCurrentQualityLevel());
}

GraphicManager::QualityLevel GraphicManager::GetCurrentQualityLevel() const {
    return static_cast<QualityLevel>(std::clamp(Service<host::Screen>().QualityLevel(), 0, 2));
}

}  // namespace ruvo
