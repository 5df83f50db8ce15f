#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Log.h"
#include "core/Dictionary.h"
#include "host/objects/Component.h"

namespace ruvo {

/// What a model tells or asks the player. The texts are in the player's language.
struct PopupRequest {
    enum class Kind { Message, Question, Custom };
    /// In `data`: whether yes is the answer to think twice about.
    static constexpr DataKey<bool> kIsDanger{"isDanger"};

    Kind kind = Kind::Message;
    std::string title = {}, text = {};
    /// Empty for the usual popup.
    std::string rsc = {};
    Dictionary data = {};
    /// When the player answers a question with yes, or confirms a message.
    std::function<void()> onYes = nullptr;
    /// After any other answer. A popup that goes without an answer calls neither.
    std::function<void()> onNo = nullptr;
};

class HUD;

/// How the models reach the player. The popups take their place behind it at the start of the
/// program. Exists once.
class PopupLink {
public:
    std::function<HUD*(const PopupRequest&)> show = [](const PopupRequest& popup) -> HUD* {
        Log::Error("A popup is lost, since the program has none: " + popup.title);
        return nullptr;
    };
};

/// A popup with one button. The title is a key of the language packs.
void Tell(std::string_view titleKey, std::string text, std::function<void()> onConfirm = nullptr);
/// A popup with a question, of which only a yes does something. `CommonHUD` tells of its data.
/// Whoever asks may close it before it is answered.
HUD* Ask(std::string_view titleKey, std::string text, std::function<void()> onYes,
         Dictionary data = {});
/// A yes does nothing once `asker` is gone.
HUD* Ask(host::Component& asker, std::string_view titleKey, std::string text,
         std::function<void()> onYes, Dictionary data = {});
/// For a question whose no matters, too.
HUD* Ask(host::Component& asker, std::string_view titleKey, std::string text,
         std::function<void()> onYes, std::function<void()> onNo);

}  // namespace ruvo
