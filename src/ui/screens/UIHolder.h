#pragma once

#include <deque>

#include "ui/screens/UIBackgroundController.h"
#include "ui/screens/UITransitionController.h"

namespace ruvo {

/// The screens of a scene. They are known by name, kept once made, and remember the way back.
///
///     holder.Push("ShopLayer", {{ShopLayer::kContentType, tab}});
class UIHolder : public host::Component, public IUITransitionCallback {
public:
    using Requires = std::tuple<host::RectTransform, host::Canvas>;

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

    /// Shows the screen of a name. One that lies on the way back is returned to. While screens
    /// are changing, nothing happens. False when nothing opens.
    bool Push(std::string_view path, const Dictionary& objects = {},
              UIManagerTransition tweening = UIManagerTransition::kAnimSequence);
    /// For what the player has not asked for, such as an invitation: waits for its turn.
    void PushWhenIdle(std::string_view path, Dictionary objects = {},
                      UIManagerTransition tweening = UIManagerTransition::kAnimSequence);
    /// Builds up a way back at once. The last screen is shown.
    void PushStack(const std::vector<std::pair<std::string, Dictionary>>& datas);
    /// Shows a screen that exists already.
    void ChangeView(UIBaseView& view, const Dictionary& objects, UIManagerTransition tweening);
    /// Puts a screen on the way back, without showing it.
    virtual void Push(UIBaseView& view);
    virtual void Push(UIBaseView& view, const Dictionary& objects);

    /// The screen on display, or none.
    virtual UIBaseView* Current() const;
    /// To the screen before this one; after the first one the outer holder goes back.
    virtual void Back();
    /// Takes the last screen off the way back, with those before it that are not returned to.
    virtual UIBaseView* Pop();
    /// Leaves only the first screen on the way back, without showing it.
    void ClearHistory();
    /// Destroys all screens on the way back, and forgets those that wait for their turn.
    void PopAll();

    int Count() const { return static_cast<int>(viewsStacks.size()); }
    bool isLast() const { return Count() < 2; }
    bool IsAnimating() const { return isAnimating; }
    /// The way back for the log.
    std::string PrintViewStacks() const;

    /// The holder around this one.
    void SetParentHolder(UIHolder* holder);
    /// The holder inside this one, for screens that have their own.
    virtual UIHolder* Child() const { return nextHolder.Get(); }
    virtual void SetChild(UIHolder* holder) { nextHolder = holder; }
    UIBackgroundController& BackgroundController() const { return *bgController; }

    void SetDesignResoluation(Vector2 size);
    /// Covers its parent.
    void UpdateCanvas();

    /// With the holder and the screen that comes in; none is known yet when it will start.
    Event<UIHolder&, UIBaseView*> OnViewTransitionWillStart, OnViewTransitionInStartCallback,
        OnViewTransitionCompleteCallback;
    /// With the screen that goes.
    Event<UIHolder&, UIBaseView*> OnViewTransitionOutStartCallback;

    void OnViewTransitionInStart(UIBaseView& inView) override;
    void OnViewTransitionOutStart(UIBaseView& outView) override;
    void OnViewTransitionComplete(UIBaseView* inView, UIBaseView* outView) override;

    /// A screen is gone, by whatever way.
    void Forget(const UIBaseView& view);

private:
    struct Waiting {
        std::string path;
        Dictionary objects;
        UIManagerTransition tweening;
    };

    UIBaseView* ViewFromPool(std::string_view path);
    void Show(UIManagerTransition tweening, UIBaseView& inView, UIBaseView* outView, bool isBack);
    void ShowAtOnce(UIBaseView& inView, UIBaseView* outView);
    /// Screens that are gone must not stop the others.
    void Mend();

    std::vector<std::string> viewsStacks;
    OrderedMap<std::string, host::Ref<UIBaseView>> pools;
    host::Ref<UIBackgroundController> bgController;
    host::Ref<UIHolder> parentHolder, nextHolder;
    std::deque<Waiting> waiting;
    UITransitionController transition{*this};
    bool isAnimating = false;
    bool hasLostCurrent = false;
    /// Whether the camera with the tag "UICamera" draws the screens.
    bool overrideRenderMode = true;

public:
    static constexpr auto fields =
        Fields(Field("overrideRenderMode", &UIHolder::overrideRenderMode));
};

}  // namespace ruvo
