#include "tutorial/model/AbstractTutorialMgr.h"

#include "base/Services.h"
#include "host/objects/Scenes.h"

namespace ruvo {

host::Node* AbstractTutorialMgr::FindTargetObj() const {
    const std::string& path = GetCurrentTutorialData().objectPath;
    return path.empty() ? nullptr : Service<host::Scenes>().FindNodeByPath(path);
}

TutorialBaseHandler* AbstractTutorialMgr::CurrentHandler() const {
    const auto found = handlers.find(GetCurrentTutorialData().chapter);
    return found == handlers.end() ? nullptr : found->second.get();
}

}  // namespace ruvo
