#pragma once

#include "definitions/def/Screens.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIText.h"

namespace ruvo {

class HUD;

/// Hears when popups appear and go.
class IHUDEventReceiver {
public:
    virtual ~IHUDEventReceiver() = default;
    virtual void onHUDDismiss(HUD& hud) = 0;
    virtual void onHUDShow(HUD& hud) = 0;
    /// It is destroyed without having been dismissed, such as with its scene.
    virtual void onHUDGone(HUD& hud) = 0;
};

/// A popup. It has a canvas of its own above all screens, and a veil over them. Its cross, the
/// "BtnCloseHUD" on its body, closes it.
class HUD : public UIBaseView {
public:
    using Requires = std::tuple<host::RectTransform, host::Canvas, host::CanvasGroup, host::Image>;

    /// Which buttons it has.
    enum class HUDType : int32_t {
        none = 0,
        kConfirm = 1,
        kTrueFalse = 2,
        kTrueFalseClose = 3,
        k4Button = 4,
        kCustom = 5
    };
    /// What a click tells.
    enum HUDButtonType : int32_t { kBtnFalse = 0, kBtnTrue = 1, kBtnConfirm = 2, kBtnClose = 3 };

    void OnCreated() override;
    void OnDestroyed() override;

    void Show() override;
    /// Closes it. What was clicked can still be read until the frame ends.
    void Dismiss() override;

    /// Before the texts and the buttons are set.
    virtual void setData(const Dictionary&) {}
    /// That is for screens.
    void SetData(const Dictionary&) final {}
    virtual void setContent(std::string_view, std::string_view) {}
    /// Shows the buttons of its type.
    virtual void updateHUD() {}

    /// Shows it now, or lets it wait, even when no other is open. Whenever a popup closes, the one
    /// that was pushed last among those waiting is shown.
    HUD& push(bool immediate);
    HUDType Type() const { return type; }
    void SetType(HUDType value);
    void SetReceiver(IHUDEventReceiver* value) { receiver = value; }
    void ChangeSortingOrder(int32_t order);
    /// It goes at the end of the frame, and can't be shown again.
    bool IsClosed() const { return isClosed; }

    /// With the popup and the button. The popup is closed already.
    Event<HUD&, int32_t> OnAlertButtonDidClickEvent;

private:
    HUDType type = HUDType::none;
    IHUDEventReceiver* receiver = nullptr;
    bool isClosed = false;
    /// Whether the screens behind it are darkened in black, not in the colour of its picture.
    bool changeBlockColor = true;

public:
    static constexpr auto fields = Fields(Field("changeBlockColor", &HUD::changeBlockColor));
};

/// Covers the screen while the server is being asked.
class LoadingHUD : public HUD {
public:
    void OnCreated() override;
    /// What the player waits for, when there is more to say than that.
    void setContent(std::string_view, std::string_view reason) override {
        if (!reason.empty()) txtReason->SetText(reason);
    }
    /// For what always takes a while.
    void ShowAtOnce();

private:
    host::Part<UIText> txtReason{this, "Text"};
    Subscription firstTurn;
};

}  // namespace ruvo
