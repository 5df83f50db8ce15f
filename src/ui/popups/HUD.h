#pragma once

#include "definitions/def/Screens.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIText.h"

namespace ruvo {

class HUD;

/// A listener for popup events.
class IHUDEventReceiver {
public:
    virtual ~IHUDEventReceiver() = default;
    virtual void onHUDDismiss(HUD& hud) = 0;
    virtual void onHUDShow(HUD& hud) = 0;
    /// Called when a popup is destroyed without being dismissed first, for example when its scene
    /// closes.
    virtual void onHUDDestroyed(HUD& hud) = 0;
};

/// Base class for popups. A button at the path "<any child>/BtnCloseHUD" closes the popup.
class HUD : public UIBaseView {
public:
    using Requires = std::tuple<host::RectTransform, host::Canvas, host::CanvasGroup, host::Image>;

    /// Specifies which buttons a popup shows.
    enum class HUDType : int32_t {
        none = 0,
        kConfirm = 1,
        kTrueFalse = 2,
        kTrueFalseClose = 3,
        k4Button = 4,
        kCustom = 5
    };
    /// The standard button IDs reported by `OnAlertButtonDidClickEvent`.
    enum HUDButtonType : int32_t { kBtnFalse = 0, kBtnTrue = 1, kBtnConfirm = 2, kBtnClose = 3 };

    void OnCreated() override;
    void OnDestroyed() override;

    void Show() override;
    /// Closes the popup. The object remains valid until the end of the frame.
    void Dismiss() override;

    /// Receives the data passed to `HUDController::createHUD`. Called before `setContent` and
    /// `updateHUD`.
    virtual void setData(const Dictionary&) {}
    /// Unused, because popups receive their data through `setData`.
    void SetData(const Dictionary&) final {}
    virtual void setContent(std::string_view, std::string_view) {}
    /// Shows the buttons that match the popup's `HUDType`.
    virtual void updateHUD() {}

    /// Shows the popup if `immediate` is true; otherwise queues it. A queued popup isn't shown
    /// until another popup closes.
    HUD& push(bool immediate);
    HUDType Type() const { return type; }
    void SetType(HUDType value);
    void SetReceiver(IHUDEventReceiver* value) { receiver = value; }
    void ChangeSortingOrder(int32_t order);
    /// Returns true if the popup has been dismissed. Dismissed popups can't be shown again and are
    /// destroyed at the end of the frame.
    bool IsClosed() const { return isClosed; }

    /// Raised when a button is clicked. The first listener closes the popup. Receives the popup and
    /// the button's ID: a `HUDButtonType`, unless the popup defines its own IDs.
    Event<HUD&, int32_t> OnAlertButtonDidClickEvent;

private:
    HUDType type = HUDType::none;
    IHUDEventReceiver* receiver = nullptr;
    bool isClosed = false;
    /// Whether to replace the template's background colour with semi-transparent black.
    bool changeBlockColor = true;

public:
    static constexpr auto fields = Fields(Field("changeBlockColor", &HUD::changeBlockColor));
};

/// A loading indicator that covers the screen while a server request is pending.
class LoadingHUD : public HUD {
public:
    void OnCreated() override;
    /// Sets the message that explains the delay. If `reason` is empty, keeps the default message.
    void setContent(std::string_view, std::string_view reason) override {
        if (!reason.empty()) reasonText->SetText(reason);
    }
    /// Shows the indicator without the usual delay.
    void ShowImmediately();

private:
    host::Part<UIText> reasonText{this, "Text"};
    Subscription animatorSubscription;
};

}  // namespace ruvo
