#include "ui/screens/WufScene.h"

#include "ui/popups/HUDController.h"

namespace ruvo {

void WufScene::OnCreated() {
    if (!inUIHolder) inUIHolder = host::CreateNode<UIHolder>("UIHolder").Get<UIHolder>();
    Listen(UIEventManager::Instance().OnButtonClickedDelegate,
           [this](host::Component& sender, const AnyRef& value) {
               const bool isOnPopup = sender.GetNode().GetInParents<HUD>();
               if (!isOnPopup) IUIButtonClicked(sender, value);
           });
}

void WufScene::IUIButtonClicked(host::Component& sender, const AnyRef&) {
    const std::string& name = sender.GetNode().Name();
    if (name == "BtnClose") return inUIHolder->Back();
    if (const auto action = buttonActions.find(name); action != buttonActions.end())
        action->second();
}

bool WufScene::CloseOverlay() {
    return HUDController::Instance().AnyAlert() || inUIHolder->IsAnimating();
}

bool WufScene::OnBackPressed() {
    return CloseOverlay();
}

void WufScene::SetLayer(host::Node& root, const std::string& layer) {
    root.layer = layer;
    for (int i = 0; i < root.ChildCount(); ++i) SetLayer(root.Child(i), layer);
}

}  // namespace ruvo
