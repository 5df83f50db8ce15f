#pragma once

#include <functional>
#include <string>
#include <unordered_map>

#include "ui/screens/UIEventManager.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The root component of a scene, which owns its screens and handles clicks on their buttons.
class WufScene : public host::Component {
public:
    /// Keys for `onSceneLoaded`: the name of the initial screen and its data.
    static constexpr DataKey<std::string> kPushUI{"kPushUI"};
    static constexpr DataKey<Dictionary> kUIData{"kUIData"};

    void OnCreated() override;

    /// Handles clicks on buttons that aren't on a popup. "BtnClose" goes back one screen, and other
    /// buttons run their action in `buttonActions`, if any.
    virtual void IUIButtonClicked(host::Component& sender, const AnyRef& value);
    /// Receives the data passed to `SceneManager`, before the start hooks run.
    virtual void onSceneLoaded(const Dictionary&) {}
    /// Handles the device's back key. Returns true if the scene consumed it.
    virtual bool OnBackPressed();
    /// Closes anything in front of the screens, except popups, which have their own buttons.
    /// Returns false if there is nothing to close and no transition is running.
    virtual bool CloseFront();
    /// True if the scene only leads to another one, such as a loading screen.
    virtual bool IsIntermediate() const { return false; }

    UIHolder& GetUIHolder() const { return *inUIHolder; }

    /// Moves an object and its descendants to a layer.
    static void SetLayer(host::Node& top, const std::string& layer);

protected:
    /// The click handlers of the scene's buttons, keyed by button name. Each scene sets its own:
    ///
    ///     buttonActions = {{"BtnShop", [] { OpenScreen("ShopLayer"); }}};
    std::unordered_map<std::string, std::function<void()>> buttonActions;

private:
    host::Ref<UIHolder> inUIHolder;

public:
    static constexpr auto fields = Fields(Field("inUIHolder", &WufScene::inUIHolder));
};

}  // namespace ruvo
