#include "ui/env/waiting/EnvObjectUiLayer.h"

#include "ui/env/EnvReplaceMgr.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

void EnvObjectUiLayer::Show() {
    UIBaseView::Show();
    uiHolder = Holder();
    GetEnv();
}

void EnvObjectUiLayer::GetEnv() {
    homeEnv = dynamic_cast<HomeReplaceEnv*>(EnvReplaceMgr::Instance().GetCurrent());
}

Vector2 EnvObjectUiLayer::ConventPos(const host::Node& object3d) const {
    if (!homeEnv) return Vector2(0);
    const Vector3 screenPosition =
        homeEnv->RenderCam().WorldToScreen(object3d.transform.WorldPosition());
    return Trans2D().ScreenToLocal(Vector2(screenPosition));
}

}  // namespace ruvo
