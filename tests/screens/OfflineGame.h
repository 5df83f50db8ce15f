#pragma once

#include "connection/model/ServerLink.h"
#include "definitions/ServerTime.h"
#include "definitions/rows/Social.h"
#include "host/objects/ComponentRegistry.h"
#include "tests/screens/Steps.h"
#include "tests/ui/Game.h"
#include "wire/BodyText.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {

/// A fixture for screens that don't need a server: a signed-in player in an empty scene. Requests
/// are recorded, and stay pending. Starts much faster than `GameWithServer`.
struct OfflineGame : GameWithData {
    OfflineGame() {
        SignIn();
        constexpr int64_t now = 1'800'000'000;
        Service<ServerTime>().UpdateServerTime(now);
        // Finishes all lessons, so that none of them covers a screen.
        for (const TutorialData& step : Service<StaticDataContainer>().PopupTutorialData()) {
            Me().AddFinishPopupTutorial(step.chapter);
        }
        Service<ServerLink>().isConnected = [] { return true; };
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType type,
                                                   const MessageBody& body) {
            sentRequests.emplace_back(FindCatalogueEntry(type)->request);
            lastRequestBody = FormatBodyText(body);
        };
        Service<host::ComponentRegistry>().Register<WufScene>();
        Write("Scenes/Room.json", R"({"WufScene": {}})");
        SceneManager::Instance().replaceScene("Room");
        constexpr double transitionTime = 2;
        app.RunFor(transitionTime);
    }

    template <class Screen = UIBaseView>
    Screen& Open(std::string_view name, const Dictionary& data = {}) {
        OpenScreen(name, data);
        app.RunFor(2);
        return dynamic_cast<Screen&>(*SceneManager::Instance().getScene()->GetUIHolder().Current());
    }
    /// Advances frames until the condition holds. Throws after a minute of game time.
    void RunUntil(const std::function<bool()>& condition,
                  std::source_location location = std::source_location::current()) {
        constexpr int maxFrames = 60 * 60;
        for (int frame = 0; !condition(); ++frame) {
            if (frame == maxFrames) {
                throw std::runtime_error("Timed out at line " + std::to_string(location.line()));
            }
            app.AdvanceFrame();
        }
    }
    static bool ObjectExists(std::string_view path) {
        return Service<host::Scenes>().FindNodeByPath(path);
    }

    host::Finger finger;
    /// The class names of all sent requests.
    std::vector<std::string> sentRequests;
    /// The content of the last request as JSON.
    std::string lastRequestBody;
};

}  // namespace ruvo
