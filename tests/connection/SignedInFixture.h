#pragma once

#include <gmock/gmock.h>

#include "base/Json.h"
#include "connection/model/ServerLink.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/time/Clock.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"
#include "wire/BodyText.h"

namespace ruvo {

/// A fixture that signs in the player "me", and records requests and popups instead of sending or
/// showing them. Set up `profile` before calling `SignIn`.
struct SignedInFixture : testing::Test {
    explicit SignedInFixture(std::string_view staticData) {
        Service<StaticDataContainer>().Load(ParseJson(staticData, "test"));
        Service<ServerLink>().isConnected = [] { return true; };
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sentRequests.push_back(FormatBodyText(body));
        };
        Service<PopupPresenter>().show = [this](const PopupRequest& popup) -> HUD* {
            popups.push_back(popup);
            return nullptr;
        };
        profile.uuid = "me";
        profile.tutorialStep = 1000;
        profile.serverTimeStamp = now;
    }

    /// Signs in with `profile`. Fails all pending requests, as a disconnect would.
    Player& SignIn() {
        Service<ServerLink>().pendingRequests.FailAll();
        Service<ProfileManager>().createMe(profile);
        return Me();
    }
    /// Returns the requests sent since the last call, formatted as JSON.
    std::vector<std::string> TakeSentRequests() { return std::exchange(sentRequests, {}); }

    static void AdvanceTime(double seconds) { Service<host::Clock>().Advance(seconds); }
    static void FailOldestRequest(const std::string& code) {
        Service<ServerLink>().pendingRequests.FailOldest({code});
    }
    static std::shared_ptr<Ruvo> MakeCreature(const std::string& uid, int32_t species = 1,
                                              RuvoStatus status = {}) {
        RuvoValues values;
        values.id = species;
        values.lifePoint = 3;
        values.status = status;
        values.lastInteractTime = now;
        return std::make_shared<Ruvo>(uid, values);
    }

    static constexpr int64_t now = 1'800'000'000;

    host::Application app;
    NetProfile profile;
    std::vector<std::string> sentRequests;
    std::vector<PopupRequest> popups;
};

}  // namespace ruvo
