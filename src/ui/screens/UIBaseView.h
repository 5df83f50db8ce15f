#pragma once

#include "core/Dictionary.h"
#include "host/ui/Canvas.h"
#include "ui/screens/UIObject.h"

namespace ruvo {

class UIHolder;

/// Specifies whether back navigation returns to a screen or skips it.
enum class UIHistoryType : int32_t { Default = 0, Ignore = 1 };

/// Base class for screens and popups.
class UIBaseView : public UIObject {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup>;

    void OnCreated() override;
    void OnDestroyed() override;

    /// Receives the data passed to `UIHolder::Push`.
    virtual void SetData(const Dictionary&) {}
    virtual void OnViewDidShow() {}
    /// Called just before the view is hidden, despite the name.
    virtual void OnViewDidHide() {}
    /// Destroys the view. Its holder then shows the previous screen.
    virtual void Dismiss();
    /// Handles the device's back button. Returns true if the view consumed the event.
    virtual bool OnBackPressed() { return false; }
    virtual UIHistoryType HistoryType() const { return historyType; }

    virtual void SetHolder(UIHolder* holder);
    UIHolder* Holder() const;

    host::RectTransform& Trans2D() const { return *host::RectTransform::Of(&GetNode()); }
    host::CanvasGroup& GetAlphaComponent() const { return *canvasGroup; }
    void SetOpacity(float value) { canvasGroup->SetAlpha(value); }
    /// Returns the title bar, or null if there is none. Transitions move it to y = 0.
    host::RectTransform* TranTitle() const { return tranTitle.Get(); }

protected:
    UIHistoryType historyType = UIHistoryType::Default;

private:
    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::RectTransform> tranTitle{this, "AnimatedTitle", host::Presence::Optional};
    host::Ref<UIHolder> manager;
};

}  // namespace ruvo
