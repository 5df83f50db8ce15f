#pragma once

#include <deque>

#include "ui/screens/UIBackgroundController.h"
#include "ui/screens/UITransitionController.h"

namespace ruvo {

/// A navigation stack of screens. Screens are identified by name and cached.
///
///     holder.Push("ShopLayer", {{ShopLayer::kContentType, tab}});
class UIHolder : public host::Component, public IUITransitionCallback {
public:
    using Requires = std::tuple<host::RectTransform, host::Canvas>;

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

    /// Opens the screen defined by the template "UILayer/<path>". If the screen is already on the
    /// stack, pops the screens above it. Returns false if a transition is running or the template
    /// is missing.
    bool Push(std::string_view path, const Dictionary& objects = {},
              UIManagerTransition tweening = UIManagerTransition::kAnimSequence);
    /// Opens a screen as soon as no transition is running.
    void PushWhenIdle(std::string_view path, Dictionary objects = {},
                      UIManagerTransition tweening = UIManagerTransition::kAnimSequence);
    /// Pushes several screens without animation, leaving only the last one visible. Does nothing
    /// during a transition.
    void PushStack(const std::vector<std::pair<std::string, Dictionary>>& datas);
    /// Pushes an existing screen and transitions to it.
    void ChangeView(UIBaseView& view, const Dictionary& objects, UIManagerTransition tweening);
    /// Pushes a view onto the stack without showing it.
    virtual void Push(UIBaseView& view);
    virtual void Push(UIBaseView& view, const Dictionary& objects);

    /// Returns the top screen, or null if the stack is empty.
    virtual UIBaseView* Current() const;
    /// Goes back to the previous screen. If there is none, calls `Back` on the parent holder. Does
    /// nothing during a transition.
    virtual void Back();
    /// Pops the top screen, and any screens directly below it that are excluded from back
    /// navigation. Returns the former top screen, or null if the stack was empty.
    virtual UIBaseView* Pop();
    /// Pops all screens except the bottom one, without changing which screen is visible.
    void ClearHistory();
    /// Destroys all screens on the stack and clears the `PushWhenIdle` queue.
    void PopAll();

    int Count() const { return static_cast<int>(viewsStacks.size()); }
    bool isLast() const { return Count() < 2; }
    bool IsAnimating() const { return isAnimating; }
    /// Returns the names of the screens on the stack, from top to bottom, for logging.
    std::string PrintViewStacks() const;

    void SetParentHolder(UIHolder* holder);
    /// Returns the nested holder, or null if there is none.
    virtual UIHolder* Child() const { return nextHolder.Get(); }
    virtual void SetChild(UIHolder* holder) { nextHolder = holder; }
    UIBackgroundController& BackgroundController() const { return *bgController; }

    void SetDesignResoluation(Vector2 size);
    /// Resizes the holder to fill its parent.
    void UpdateCanvas();

    /// Raised at successive stages of a transition. The arguments are the holder and the incoming
    /// screen. `OnViewTransitionWillStart` isn't raised by `Back`, and its screen is null.
    Event<UIHolder&, UIBaseView*> OnViewTransitionWillStart, OnViewTransitionInStartCallback,
        OnViewTransitionCompleteCallback;
    /// Raised when a transition starts. The arguments are the holder and the outgoing screen.
    Event<UIHolder&, UIBaseView*> OnViewTransitionOutStartCallback;

    void OnViewTransitionInStart(UIBaseView& inView) override;
    void OnViewTransitionOutStart(UIBaseView& outView) override;
    void OnViewTransitionComplete(UIBaseView* inView, UIBaseView* outView) override;

    /// Removes a destroyed screen from the stack and the cache.
    void OnViewDestroyed(const UIBaseView& view);

private:
    struct PendingPush {
        std::string path;
        Dictionary objects;
        UIManagerTransition tweening;
    };

    UIBaseView* ViewFromPool(std::string_view path);
    void Show(UIManagerTransition tweening, UIBaseView& inView, UIBaseView* outView,
              bool isGoingBack);
    void ShowImmediately(UIBaseView& inView, UIBaseView* outView);
    /// If the current screen was destroyed, shows the previous one. If a transition is stuck,
    /// completes it.
    void RestoreValidState();

    std::vector<std::string> viewsStacks;
    OrderedMap<std::string, host::Ref<UIBaseView>> pools;
    host::Ref<UIBackgroundController> bgController;
    host::Ref<UIHolder> parentHolder, nextHolder;
    std::deque<PendingPush> pendingPushes;
    UITransitionController transitionController{*this};
    bool isAnimating = false;
    bool wasCurrentViewDestroyed = false;
    /// Whether to render the screens with the camera tagged "UICamera".
    bool overrideRenderMode = true;

public:
    static constexpr auto fields =
        Fields(Field("overrideRenderMode", &UIHolder::overrideRenderMode));
};

}  // namespace ruvo
