#pragma once

#include <typeinfo>

#include "base/Services.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// Creates popups and manages the stack of pending popups. The newest popup is shown first.
///
/// To open a popup from a screen, use `OpenPopup`, `ShowMessage` or `ShowConfirmation`.
class HUDController : public IHUDEventReceiver {
public:
    static HUDController& Instance() { return Service<HUDController>(); }

    /// Creates a visible popup from a template. To hide and queue the popup, call `push(false)`.
    /// Returns null and logs an error if the template doesn't exist.
    static HUD* createHUD(std::string_view title, std::string_view desc,
                          std::string_view templateName, HUD::HUDType type,
                          const Dictionary& data = {});
    /// Creates a message or question popup. The keys for `data` are declared in `PopupRequest` and
    /// `CommonHUD`.
    static HUD* createHUD(std::string_view title, std::string_view desc, HUD::HUDType type,
                          const Dictionary& data = {});

    /// Shows the shared loading indicator, if it isn't already visible, and returns it.
    static HUD* createLoadingHUD();
    static void DismissLoadingHUD();

    HUD& pushHUD(HUD& hud, bool show);
    HUD* pushHUD(std::string_view templateName, bool show);
    /// Shows the most recently queued popup, if any.
    void showHUD();
    /// Returns the next queued popup without removing it (despite the name), or null if the queue
    /// is empty.
    HUD* popHUD() const { return alertQueue.empty() ? nullptr : alertQueue.back().Get(); }

    /// Returns true if any popup is open, including popups that were never pushed.
    bool AnyAlert() const;
    /// Returns true if a popup or the loading indicator was closed during this frame and no other
    /// popup is open.
    bool WasPopupJustClosed() const;
    /// Returns the first open popup whose class is exactly `T`, or null if there is none.
    template <class T>
    T* findHUD() const {
        for (const auto& popup : alerts) {
            HUD& hud = *popup;
            if (typeid(hud) == typeid(T)) return static_cast<T*>(&hud);
        }
        return nullptr;
    }
    template <class T>
    void DismissHUD() const {
        if (T* const found = findHUD<T>()) found->Dismiss();
    }

    Event<HUD&> OnPushHUD;

    void onHUDShow(HUD& hud) override { OnPushHUD(hud); }
    void onHUDDismiss(HUD& hud) override;
    void onHUDDestroyed(HUD& hud) override;

private:
    HUD* Create(std::string_view title, std::string_view desc, std::string_view templateName,
                HUD::HUDType type, const Dictionary& data);

    /// The open and queued popups, each ordered from oldest to newest.
    std::vector<host::Ref<HUD>> alerts, alertQueue;
    host::Ref<HUD> loadingHud;
    int32_t lastOrder = 10;
    /// The number of the frame in which a visible popup last closed.
    int64_t lastCloseFrame = 0;
};

/// Opens a popup of class `Popup` on top of all others, using the template `Popup::kTemplate`.
/// Returns null and logs an error if the template doesn't exist.
///
///     if (auto* const hud = OpenPopup<SearchHUD>()) hud->onConfirm = [this] { Search(); };
template <std::derived_from<HUD> Popup>
Popup* OpenPopup(const Dictionary& data = {}, std::string_view title = "",
                 std::string_view text = "") {
    auto* const popup = dynamic_cast<Popup*>(
        HUDController::createHUD(title, text, Popup::kTemplate, HUD::HUDType::kCustom, data));
    if (popup) popup->push(true);
    return popup;
}

}  // namespace ruvo
