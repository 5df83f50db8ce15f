#include "host/window/Composing.h"

#include <utility>

#include "base/Services.h"
#include "host/device/Input.h"

namespace ruvo::host {

void Composing::Show(std::string_view text) {
    // Input methods say often that there is nothing.
    if (text.empty() && shown.empty()) return;
    left.clear();
    shown = text;
    Service<Input>().Type(Typing{.text = shown, .isComposed = true});
}

void Composing::Write(std::string_view text) {
    shown.clear();
    if (left.starts_with(text)) {
        left.erase(0, text.size());
    } else {
        Service<Input>().Type(text);
    }
}

bool Composing::Leave() {
    if (shown.empty()) return false;
    left = std::exchange(shown, {});
    return true;
}

bool Composing::LeaveUnheard() {
    if (!shown.empty()) Service<Input>().Type(shown);
    return Leave();
}

}  // namespace ruvo::host
