#pragma once

#include "ui/screens/UIEventManager.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The object at the top of every scene: it has the scene's screens, and hears of their buttons.
class WufScene : public host::Component {
public:
    void OnCreated() override;

    /// A button was touched whose name says where it leads. Popups and buttons that navigate by
    /// themselves are left out.
    virtual void IUIButtonClicked(host::Component&, const AnyRef&) {}
    /// What the scene before hands over. Comes before the start hooks.
    virtual void onSceneLoaded(const Dictionary&) {}
    /// The device's back key; true when the scene has used it.
    virtual bool OnBackPressed();

    UIHolder& GetUIHolder() const { return *inUIHolder; }

    /// Puts an object and all below it on a layer.
    static void SetLayer(host::Node& top, const std::string& layer);

private:
    host::Ref<UIHolder> inUIHolder;

public:
    static constexpr auto fields = Fields(Field("inUIHolder", &WufScene::inUIHolder));
};

}  // namespace ruvo
