#pragma once

#include <functional>
#include <string>
#include <unordered_map>

#include "ui/screens/UIEventManager.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The object at the top of every scene: it has the scene's screens, and hears of their buttons.
class WufScene : public host::Component {
public:
    /// For scenes that open a screen at once: its name, and what it is told.
    static constexpr DataKey<std::string> kPushUI{"kPushUI"};
    static constexpr DataKey<Dictionary> kUIData{"kUIData"};

    void OnCreated() override;

    /// A button was clicked that is on no popup. "BtnClose" leads one screen back, and the names
    /// among the scene's ways lead there; all others do nothing here.
    virtual void IUIButtonClicked(host::Component& sender, const AnyRef& value);
    /// What the scene before hands over. Comes before the start hooks.
    virtual void onSceneLoaded(const Dictionary&) {}
    /// The device's back key; true when the scene has used it.
    virtual bool OnBackPressed();
    /// Closes what lies over the screens, or leaves it to its own buttons. False when there is
    /// nothing.
    virtual bool CloseFront();
    /// Whether players only pass through it on their way to another scene.
    virtual bool IsPassage() const { return false; }

    UIHolder& GetUIHolder() const { return *inUIHolder; }

    /// Puts an object and all below it on a layer.
    static void SetLayer(host::Node& top, const std::string& layer);

protected:
    /// Where buttons lead, by their names. Each scene fills it:
    ///
    ///     ways = {{"BtnShop", [] { OpenScreen("ShopLayer"); }}};
    std::unordered_map<std::string, std::function<void()>> ways;

private:
    host::Ref<UIHolder> inUIHolder;

public:
    static constexpr auto fields = Fields(Field("inUIHolder", &WufScene::inUIHolder));
};

}  // namespace ruvo
