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
    /// Called when a popup is destroyed without being dismissed, e.g. together with its scene.
    virtual void onHUDGone(HUD& hud) = 0;
};

/// The base class of popups. A popup has its own canvas and dims the screens behind it. The button
/// "BtnCloseHUD" on its body closes it.
class HUD : public UIBaseView {
public:
    using Requires = std::tuple<host::RectTransform, host::Canvas, host::CanvasGroup, host::Image>;

    /// Determines which buttons the popup shows.
    enum class HUDType : int32_t {
        none = 0,
        kConfirm = 1,
        kTrueFalse = 2,
        kTrueFalseClose = 3,
        k4Button = 4,
        kCustom = 5
    };
    /// The buttons reported by `OnAlertButtonDidClickEvent`.
    enum HUDButtonType : int32_t { kBtnFalse = 0, kBtnTrue = 1, kBtnConfirm = 2, kBtnClose = 3 };

    void OnCreated() override;
    void OnDestroyed() override;

    void Show() override;
    /// Closes the popup. The object remains valid until the end of the frame.
    void Dismiss() override;

    /// Receives the data from `HUDController::createHUD`, before the texts and buttons are set.
    virtual void setData(const Dictionary&) {}
    /// Does nothing. Popups receive their data in `setData` instead.
    void SetData(const Dictionary&) final {}
    virtual void setContent(std::string_view, std::string_view) {}
    /// Shows the buttons for the popup's `HUDType`.
    virtual void updateHUD() {}

    /// Shows the popup if `immediate` is set. Otherwise queues it, even if no other popup is open.
    /// Whenever a popup closes, the most recently queued one is shown.
    HUD& push(bool immediate);
    HUDType Type() const { return type; }
    void SetType(HUDType value);
    void SetReceiver(IHUDEventReceiver* value) { receiver = value; }
    void ChangeSortingOrder(int32_t order);
    /// True after `Dismiss`. A closed popup can't be shown again, and is destroyed at the end of
    /// the frame.
    bool IsClosed() const { return isClosed; }

    /// Raised when a button is clicked, with the popup and the `HUDButtonType`. The popup is
    /// already closed.
    Event<HUD&, int32_t> OnAlertButtonDidClickEvent;

private:
    HUDType type = HUDType::none;
    IHUDEventReceiver* receiver = nullptr;
    bool isClosed = false;
    /// Whether to dim the screens with black instead of the colour of the popup's image.
    bool changeBlockColor = true;

public:
    static constexpr auto fields = Fields(Field("changeBlockColor", &HUD::changeBlockColor));
};

/// A loading indicator that covers the screen during requests to the server.
class LoadingHUD : public HUD {
public:
    void OnCreated() override;
    /// Shows what the player is waiting for. An empty reason keeps the default text.
    void setContent(std::string_view, std::string_view reason) override {
        if (!reason.empty()) txtReason->SetText(reason);
    }
    /// Skips the delay before the indicator appears. For operations that always take a while.
    void ShowImmediately();

private:
    host::Part<UIText> txtReason{this, "Text"};
    Subscription animatorPhase;
};

}  // namespace ruvo
