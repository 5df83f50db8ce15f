#pragma once

#include "core/AnyRef.h"
#include "host/ui/Image.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// A small demonstration of a match between two players: a light for each, green as long as they
/// are there. `DemoRecords.h` has what such a match says.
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

    /// Whether there is an opponent.
    bool isPair = false;

private:
    /// The lights of the player and of the opponent.
    host::Ref<host::Image> p1Status, p2Status;

public:
    static constexpr auto fields =
        Fields(Field("p1Status", &DemoGame::p1Status), Field("p2Status", &DemoGame::p2Status));
};

}  // namespace ruvo
