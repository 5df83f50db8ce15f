#pragma once

#include <typeinfo>

#include "base/Services.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// Makes popups, and shows those that wait, the last one first.
///
/// Screens open theirs with `OpenPopup`, and messages and questions with `Tell` and `Ask`.
class HUDController : public IHUDEventReceiver {
public:
    static HUDController& Instance() { return Service<HUDController>(); }

    /// A popup of the template `rsc`, which can be seen at once; `push(false)` hides it until its
    /// turn comes. None, with a log entry, when there is no such template.
    static HUD* createHUD(std::string_view title, std::string_view desc, std::string_view rsc,
                          HUD::HUDType type, const Dictionary& data = {});
    /// A message or a question; see `CommonHUD` for its data.
    static HUD* createHUD(std::string_view title, std::string_view desc, HUD::HUDType type,
                          const Dictionary& data = {});

    /// There is at most one.
    static HUD* createLoadingHUD();
    static void DismissLoadingHUD();

    HUD& pushHUD(HUD& hud, bool show);
    HUD* pushHUD(std::string_view rsc, bool show);
    /// Shows the popup that was pushed last among those waiting.
    void showHUD();
    /// The one that is next, or none. It goes on waiting.
    HUD* popHUD() const { return alertQueue.empty() ? nullptr : alertQueue.back().Get(); }

    /// Whether any popup can be seen, however it came there. The screen below rests then.
    bool AnyAlert() const;
    /// Whether the last popup or sign of waiting has gone in this frame.
    bool WasDark() const;
    /// The first one shown of exactly this class, or none.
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

    /// In the order in which they were shown, and in which they began to wait.
    std::vector<host::Ref<HUD>> alerts, alertQueue;
    host::Ref<HUD> loadingHud;
    int32_t lastOrder = 10;
    /// The frame in which one that could be seen was last closed.
    int64_t darkIn = 0;
};

/// Opens the popup of a class over all others. Its `kTemplate` names the template. None, with a log
/// entry, when that is missing.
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
