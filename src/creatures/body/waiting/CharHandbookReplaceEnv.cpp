#include "creatures/body/waiting/CharHandbookReplaceEnv.h"

#include "base/Services.h"
#include "definitions/rows/Creatures.h"
#include "host/ui/EventSystem.h"

namespace ruvo {

void CharHandbookReplaceEnv::OnFrame() {
    if (host::EventSystem::Current().IsPointerOverUi(0)) return;
    using enum host::Touch::Phase;
    const auto& input = Service<host::Input>();
    const auto forwardTouch = [&](host::Touch::Phase phase) {
        HandleTouch(phase, input.MousePosition(), mCamera.Get());
    };
    if (input.WasMousePressed()) {
        forwardTouch(Began);
    } else if (input.IsMouseDown()) {
        forwardTouch(Moved);
    } else if (input.WasMouseReleased()) {
        forwardTouch(Ended);
    }
}

void CharHandbookReplaceEnv::SetDisplayRuvo(const Ruvo& ruvo) {
    CreateRuvo(ruvo.RuvoData().modelName);
    CreateENV(ruvo.RuvoData().nature);
}

}  // namespace ruvo
