#pragma once

#include "core/Dictionary.h"
#include "host/ui/Canvas.h"
#include "ui/screens/UIObject.h"

namespace ruvo {

class UIHolder;

/// Whether the way back leads to a screen.
enum class UIHistoryType : int32_t { Default = 0, Ignore = 1 };

/// A full screen, or a popup.
class UIBaseView : public UIObject {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup>;

    void OnCreated() override;
    void OnDestroyed() override;

    /// The data of the push that brings the screen in.
    virtual void SetData(const Dictionary&) {}
    virtual void OnViewDidShow() {}
    /// Just before it is hidden.
    virtual void OnViewDidHide() {}
    /// Destroys the view. The holder then shows the screen before it.
    virtual void Dismiss();
    /// The device's back key; true when the view has used it.
    virtual bool OnBackPressed() { return false; }
    virtual UIHistoryType HistoryType() const { return historyType; }

    virtual void SetHolder(UIHolder* holder);
    UIHolder* Holder() const;

    host::RectTransform& Trans2D() const { return *host::RectTransform::Of(&GetNode()); }
    host::CanvasGroup& GetAlphaComponent() const { return *canvasGroup; }
    void SetOpacity(float value) { canvasGroup->SetAlpha(value); }
    /// The bar that comes in from above, or none. It rests at y = 0.
    host::RectTransform* TranTitle() const { return tranTitle.Get(); }

protected:
    UIHistoryType historyType = UIHistoryType::Default;

private:
    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::RectTransform> tranTitle{this, "AnimatedTitle", host::Need::Optional};
    host::Ref<UIHolder> manager;
};

}  // namespace ruvo
