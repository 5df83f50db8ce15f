#include "host/window/TextComposition.h"

#include <utility>

#include "base/Services.h"
#include "host/device/Input.h"

namespace ruvo::host {

void TextComposition::Show(std::string_view text) {
    // Input methods often report empty text repeatedly.
    if (text.empty() && preeditText.empty()) return;
    left.clear();
    preeditText = text;
    Service<Input>().Type(KeyboardEvent{.text = preeditText, .isComposing = true});
}

void TextComposition::InsertText(std::string_view text) {
    preeditText.clear();
    if (left.starts_with(text)) {
        left.erase(0, text.size());
    } else {
        Service<Input>().Type(text);
    }
}

bool TextComposition::Finish() {
    if (preeditText.empty()) return false;
    left = std::exchange(preeditText, {});
    return true;
}

bool TextComposition::Commit() {
    if (!preeditText.empty()) Service<Input>().Type(preeditText);
    return Finish();
}

}  // namespace ruvo::host
