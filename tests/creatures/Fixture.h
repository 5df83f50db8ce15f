#pragma once

#include <gmock/gmock.h>

#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/popups/HUD.h"
#include "wire/BodyText.h"

namespace ruvo {

/// A fixture for the screens that manage the player's creatures, such as the inventory and the
/// teams. The player has a creature of each species.
struct CreatureScreens : GameWithServer {
    explicit CreatureScreens(const PracticeGame::Prepare& prepare = AddWeeksOfProgress) {
        StartGameWithoutTown(prepare);
    }

    void Show(std::string_view name, const Dictionary& data = {}) {
        screen = &game.Open(name, data);
    }
    /// Returns an object on the current screen.
    const host::Node& FindNode(std::string_view path) const { return Find(*screen, path); }
    std::string GetTextAt(std::string_view path) const {
        return FindNode(path).Get<UIText>()->GetText();
    }
    /// Returns an object in the topmost popup.
    static const host::Node& FindInPopup(std::string_view path) {
        const auto popups = Service<host::Scenes>().FindComponents<HUD>();
        return Find(*popups.at(popups.size() - 1), path);
    }
    /// Taps an object, and waits until popups have opened or closed.
    void Tap(const host::Node& node) {
        finger.Tap(node);
        app.RunFor(0.5);
    }
    void Tap(std::string_view path) { Tap(FindNode(path)); }
    void TapInPopup(std::string_view path) { Tap(FindInPopup(path)); }

    /// Starts recording requests instead of sending them, so that they stay pending.
    void CaptureRequests() {
        Service<ServerLink>().showLoadingIndicator = [] {};
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
    }

    /// The button that accepts the question in a popup.
    static constexpr const char* yesPath = "Bg/Buttons/BtnYes";
    host::Ref<UIBaseView> screen;
    /// The captured requests, formatted as JSON.
    std::vector<std::string> sentRequests;

private:
    static const host::Node& Find(const host::Component& parent, std::string_view path) {
        const host::Node* const found = parent.GetNode().Find(path);
        if (!found) throw std::runtime_error("Can't find " + std::string(path));
        return *found;
    }
};

}  // namespace ruvo
