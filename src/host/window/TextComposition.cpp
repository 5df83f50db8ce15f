#include "host/window/TextComposition.h"

#include <utility>

#include "base/Services.h"
#include "host/device/Input.h"

namespace ruvo::host {

void TextComposition::Show(std::string_view text) {
    // Input methods often report empty text repeatedly.
    if (text.empty() && shownText.empty()) return;
    left.clear();
    shownText = text;
    Service<Input>().Type(KeyboardEvent{.text = shownText, .isComposing = true});
}

void TextComposition::EnterText(std::string_view text) {
    shownText.clear();
    if (left.starts_with(text)) {
        left.erase(0, text.size());
    } else {
        Service<Input>().Type(text);
    }
}

bool TextComposition::Finish() {
    if (shownText.empty()) return false;
    left = std::exchange(shownText, {});
    return true;
}

bool TextComposition::Commit() {
    if (!shownText.empty()) Service<Input>().Type(shownText);
    return Finish();
}

}  // namespace ruvo::host
