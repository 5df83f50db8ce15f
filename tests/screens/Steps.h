#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "base/Text.h"
#include "host/Application.h"
#include "host/objects/Scenes.h"
#include "host/ui/Finger.h"
#include "host/ui/Text.h"
#include "ui/screens/SceneManager.h"
#include "ui/screens/UIHolder.h"

// The player's steps in screens and popups, for games with and without a server.
namespace ruvo {

/// Returns the text at the path, or a note that it isn't visible.
inline std::string GetTextAt(std::string_view path) {
    const host::Node* const node = Service<host::Scenes>().FindNodeByPath(path);
    return node ? node->Get<host::Text>()->GetText() : Format("{0} isn't visible", path);
}
/// Returns the text of the open message or question.
inline std::string GetPopupText() {
    return GetTextAt("TroviHUD/Bg/ContentContainer/Container/Text");
}

/// Finds an object by its path within the current screen. Throws if it doesn't exist.
inline const host::Node& FindInScreen(const std::string& path) {
    const host::Node& screen =
        SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode();
    const host::Node* const node = screen.Find(path);
    if (!node) throw std::runtime_error("Can't find " + path + " in " + screen.Name());
    return *node;
}

/// Taps an object, and waits until a popup could have opened or closed.
inline void TapAndWait(std::string_view path) {
    host::Finger().Tap(path);
    host::Application::Current().RunFor(0.5);
}
inline void TapPopupButton(const std::string& button) {
    TapAndWait("TroviHUD/Bg/Buttons/" + button);
}
/// Does the same for an object in the current screen.
inline void TapInScreen(const std::string& path) {
    host::Finger().Tap(FindInScreen(path));
    host::Application::Current().RunFor(0.5);
}

}  // namespace ruvo
