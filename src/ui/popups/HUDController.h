#pragma once

#include <typeinfo>

#include "base/Services.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// Creates and queues popups. The most recently queued popup is shown first.
///
/// Screens use `OpenPopup` for their own popups, and `ShowMessage` and `ShowConfirmation` for
/// messages and questions.
class HUDController : public IHUDEventReceiver {
public:
    static HUDController& Instance() { return Service<HUDController>(); }

    /// Creates a popup from the template `rsc`. It is visible immediately, unless `push(false)`
    /// queues it. Returns null and logs an error if the template doesn't exist.
    static HUD* createHUD(std::string_view title, std::string_view desc, std::string_view rsc,
                          HUD::HUDType type, const Dictionary& data = {});
    /// Creates a message or question popup. `PopupRequest` and `CommonHUD` declare keys for `data`.
    static HUD* createHUD(std::string_view title, std::string_view desc, HUD::HUDType type,
                          const Dictionary& data = {});

    /// Shows the shared loading indicator, if it isn't already shown, and returns it.
    static HUD* createLoadingHUD();
    static void DismissLoadingHUD();

    HUD& pushHUD(HUD& hud, bool show);
    HUD* pushHUD(std::string_view rsc, bool show);
    /// Shows the most recently queued popup, if any.
    void showHUD();
    /// Returns the next popup in the queue, or null. Despite its name, doesn't remove it.
    HUD* popHUD() const { return alertQueue.empty() ? nullptr : alertQueue.back().Get(); }

    /// True if any popup is active, however it was opened.
    bool AnyAlert() const;
    /// True if the last open popup or loading indicator was closed in this frame.
    bool WasPopupJustClosed() const;
    /// Returns the first open popup of exactly this class, or null.
    template <class T>
    T* findHUD() const {
        for (const auto& shown : alerts) {
            HUD& hud = *shown;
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
    void onHUDGone(HUD& hud) override;

private:
    HUD* Create(std::string_view title, std::string_view desc, std::string_view rsc,
                HUD::HUDType type, const Dictionary& data);

    /// The open and queued popups, oldest first.
    std::vector<host::Ref<HUD>> alerts, alertQueue;
    host::Ref<HUD> loadingHud;
    int32_t lastOrder = 10;
    /// The frame in which a visible popup was last closed.
    int64_t lastCloseFrame = 0;
};

/// Opens a popup of the given class on top of all others, from the template `Popup::kTemplate`.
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
