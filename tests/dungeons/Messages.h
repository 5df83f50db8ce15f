#pragma once

#include <string>

#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// Returns the text of the open message popup, or an empty string if there is none.
inline std::string GetMessage() {
    const auto* const popup = HUDController::Instance().findHUD<CommonHUD>();
    if (!popup) return "";
    return popup->GetNode().Find("Bg/ContentContainer/Container/Text")->Get<UIText>()->GetText();
}

}  // namespace ruvo
