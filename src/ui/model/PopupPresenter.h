#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Log.h"
#include "core/Dictionary.h"
#include "host/objects/Component.h"

namespace ruvo {

/// A popup requested by a model. Its title and text are already localised.
struct PopupRequest {
    enum class Kind { Message, Question, Custom };
    /// A key for `data`: whether "yes" is the dangerous answer. Determines the colours of the
    /// buttons.
    static constexpr DataKey<bool> kIsDanger{"isDanger"};

    Kind kind = Kind::Message;
    std::string title = {}, text = {};
    /// The popup's template, or empty for the default template.
    std::string rsc = {};
    Dictionary data = {};
    /// Called when the player answers a question with "yes", or confirms a message.
    std::function<void()> onYes = nullptr;
    /// Called for any other answer. Neither callback is called if the popup closes unanswered.
    std::function<void()> onNo = nullptr;
};

class HUD;

/// Lets models show popups without depending on the UI. `ConnectModelsToPopups` sets the handler. A
/// singleton.
class PopupPresenter {
public:
    std::function<HUD*(const PopupRequest&)> show = [](const PopupRequest& popup) -> HUD* {
        Log::Error("Dropped a popup, because this program has no UI: " + popup.title);
        return nullptr;
    };
};

/// Shows a message with one button. `titleKey` is a localisation key.
void ShowMessage(std::string_view titleKey, std::string text,
                 std::function<void()> onConfirm = nullptr);
/// Shows a yes/no question and calls `onYes` if the answer is "yes". `PopupRequest` and `CommonHUD`
/// declare the keys for `data`.
///
/// Returns the popup, which the caller may close before it is answered, or null if it couldn't be
/// opened.
HUD* ShowConfirmation(std::string_view titleKey, std::string text, std::function<void()> onYes,
                      Dictionary data = {});
/// As above, but ignores the answer if `owner` has been destroyed.
HUD* ShowConfirmation(host::Component& owner, std::string_view titleKey, std::string text,
                      std::function<void()> onYes, Dictionary data = {});
/// As above, but also calls `onNo` for any other answer.
HUD* ShowConfirmation(host::Component& owner, std::string_view titleKey, std::string text,
                      std::function<void()> onYes, std::function<void()> onNo);

}  // namespace ruvo
