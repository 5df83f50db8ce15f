#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Log.h"
#include "core/Dictionary.h"
#include "host/objects/Component.h"

namespace ruvo {

/// A model's request to show a popup. The title and text are already localised.
struct PopupRequest {
    enum class Kind { Message, Question, Custom };
    /// The `data` key that marks "yes" as a destructive action.
    static constexpr DataKey<bool> kIsDestructive{"isDanger"};

    Kind kind = Kind::Message;
    std::string title = {}, text = {};
    /// The name of the popup's template, or empty for the default template.
    std::string templateName = {};
    Dictionary data = {};
    /// Called when the player answers a question with "yes" or confirms a message.
    std::function<void()> onYes = nullptr;
    /// Called when the player gives any answer other than "yes". If the popup closes without an
    /// answer, neither `onYes` nor `onNo` is called.
    std::function<void()> onNo = nullptr;
};

class HUD;

/// Lets models show popups without depending on the UI.
class PopupPresenter {
public:
    std::function<HUD*(const PopupRequest&)> show = [](const PopupRequest& popup) -> HUD* {
        Log::Error("Dropped a popup, because this program has no UI: " + popup.title);
        return nullptr;
    };
};

/// Shows a message popup with a single button. `titleKey` is a localisation key.
void ShowMessage(std::string_view titleKey, std::string text,
                 std::function<void()> onConfirm = nullptr);
/// Shows a yes/no confirmation popup and calls `onYes` if the player answers "yes". The keys for
/// `data` are declared in `PopupRequest` and `CommonHUD`.
///
/// Returns the popup, or null if it couldn't be opened.
HUD* ShowConfirmation(std::string_view titleKey, std::string text, std::function<void()> onYes,
                      Dictionary data = {});
/// Shows a yes/no confirmation popup and calls `onYes` if the player answers "yes". The answer is
/// ignored if `owner` has been destroyed.
HUD* ShowConfirmation(host::Component& owner, std::string_view titleKey, std::string text,
                      std::function<void()> onYes, Dictionary data = {});
/// Shows a yes/no confirmation popup. Calls `onYes` if the player answers "yes", and `onNo` for any
/// other answer. The answer is ignored if `owner` has been destroyed.
HUD* ShowConfirmation(host::Component& owner, std::string_view titleKey, std::string text,
                      std::function<void()> onYes, std::function<void()> onNo);

}  // namespace ruvo
