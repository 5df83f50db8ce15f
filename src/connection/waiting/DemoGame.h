#pragma once

#include "core/AnyRef.h"
#include "host/ui/Image.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// A demo match between two players. See DemoRecords.h for the messages.
class DemoGame : public UIHolder {
public:
    void OnCreated() override {}
    void OnFrame() override {}

    void onSocketConnected(const AnyRef&);
    void onSocketDisconnected(const AnyRef&);
    void didReceiveGameStart(const AnyRef&);
    void didReceiveRoundEnd(const AnyRef&) {}
    void didReceiveReset(const AnyRef&) { reset(); }
    void reset();

    /// Whether an opponent has joined the match.
    bool isPair = false;

private:
    /// The connection status lights for the player and the opponent.
    host::Ref<host::Image> p1Status, p2Status;

public:
    static constexpr auto fields =
        Fields(Field("p1Status", &DemoGame::p1Status), Field("p2Status", &DemoGame::p2Status));
};

}  // namespace ruvo
