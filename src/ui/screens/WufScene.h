#pragma once

#include <functional>
#include <string>
#include <unordered_map>

#include "ui/screens/UIEventManager.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The root component of a scene. Owns the scene's screens and handles clicks on their buttons.
class WufScene : public host::Component {
public:
    /// The `onSceneLoaded` data key for the initial screen's name.
    static constexpr DataKey<std::string> kPushUI{"kPushUI"};
    /// The `onSceneLoaded` data key for the initial screen's data.
    static constexpr DataKey<Dictionary> kUIData{"kUIData"};

    void OnCreated() override;

    /// Handles clicks on buttons outside popups, even if they are in another open scene. "BtnClose"
    /// navigates back. Other buttons invoke their handler from `buttonActions`, if any.
    virtual void IUIButtonClicked(host::Component& sender, const AnyRef& value);
    /// Receives the data passed to `SceneManager`. Called before any `OnStarted` hook.
    virtual void onSceneLoaded(const Dictionary&) {}
    /// Handles the device's back button. Returns true if the scene consumed the event.
    virtual bool OnBackPressed();
    /// Closes the overlay in front of the screens, such as the chat, if one is open. Returns true
    /// if an overlay was closed, a popup is open or a transition is running.
    virtual bool CloseOverlay();
    /// Returns true for scenes that only lead to another scene, such as the loading scene.
    virtual bool IsIntermediate() const { return false; }

    UIHolder& GetUIHolder() const { return *inUIHolder; }

    /// Assigns an object and its descendants to a layer.
    static void SetLayer(host::Node& root, const std::string& layer);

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
