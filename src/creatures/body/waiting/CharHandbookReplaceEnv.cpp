#include "creatures/body/waiting/CharHandbookReplaceEnv.h"

#include "base/Services.h"
#include "definitions/rows/Creatures.h"
#include "host/ui/EventSystem.h"

namespace ruvo {

void CharHandbookReplaceEnv::OnFrame() {
    if (host::EventSystem::Current().IsOverUi(0)) return;
    using enum host::Touch::Phase;
    const auto& input = Service<host::Input>();
    const auto follow = [&](host::Touch::Phase phase) {
        HandleTouch(phase, input.MousePosition(), mCamera.Get());
    };
    if (input.WasMousePressed()) {
        follow(Began);
    } else if (input.IsMouseDown()) {
        follow(Moved);
    } else if (input.WasMouseReleased()) {
        follow(Ended);
    }
}

void CharHandbookReplaceEnv::SetDisplayRuvo(const Ruvo& ruvo) {
    CreateRuvo(ruvo.RuvoData().src);
    CreateENV(ruvo.RuvoData().nature);
}

}  // namespace ruvo
