#pragma once

#include <functional>
#include <string>

#include "base/Log.h"
#include "core/Dictionary.h"

namespace ruvo {

/// What a model tells or asks the player. The texts are in the player's language.
struct PopupRequest {
    enum class Kind { Message, Question, Custom };

    Kind kind = Kind::Message;
    std::string title = {}, text = {};
    /// Empty for the usual popup.
    std::string rsc = {};
    Dictionary data = {};
    /// When the player answers a question with yes.
    std::function<void()> onYes = nullptr;
};

/// How the models reach the player. The popups take their place behind it at the start of the
/// program. Exists once.
class PopupLink {
public:
    std::function<void(const PopupRequest&)> show = [](const PopupRequest& popup) {
        Log::Error("A popup is lost, since the program has none: " + popup.title);
    };
};

}  // namespace ruvo
