#pragma once

#include <deque>

#include "ui/screens/UIBackgroundController.h"
#include "ui/screens/UITransitionController.h"

namespace ruvo {

/// The navigation stack of a scene's screens. Screens are identified by name and cached.
///
///     holder.Push("ShopLayer", {{ShopLayer::kContentType, tab}});
class UIHolder : public host::Component, public IUITransitionCallback {
public:
    using Requires = std::tuple<host::RectTransform, host::Canvas>;

    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

    /// Shows the screen from the template "UILayer/<path>". If it is already on the stack, pops the
    /// screens above it. Does nothing during a transition. Returns false if nothing was opened.
    bool Push(std::string_view path, const Dictionary& objects = {},
              UIManagerTransition tweening = UIManagerTransition::kAnimSequence);
    /// Queues a screen until no transition is running. For screens that the player didn't request,
    /// such as an invitation.
    void PushWhenIdle(std::string_view path, Dictionary objects = {},
                      UIManagerTransition tweening = UIManagerTransition::kAnimSequence);
    /// Pushes several screens without animation. Only the last one stays visible.
    void PushStack(const std::vector<std::pair<std::string, Dictionary>>& datas);
    /// Pushes an existing view and starts the transition to it.
    void ChangeView(UIBaseView& view, const Dictionary& objects, UIManagerTransition tweening);
    /// Pushes a view onto the stack without showing it.
    virtual void Push(UIBaseView& view);
    virtual void Push(UIBaseView& view, const Dictionary& objects);

    /// Returns the top screen, or null.
    virtual UIBaseView* Current() const;
    /// Goes back to the previous screen. If there is none, delegates to the parent holder.
    virtual void Back();
    /// Pops the top screen, and any below it that are excluded from back navigation. Returns the
    /// former top screen, or null.
    virtual UIBaseView* Pop();
    /// Pops all screens except the first, without showing it.
    void ClearHistory();
    /// Destroys all screens on the stack and clears the queue of `PushWhenIdle`.
    void PopAll();

    int Count() const { return static_cast<int>(viewsStacks.size()); }
    bool isLast() const { return Count() < 2; }
    bool IsAnimating() const { return isAnimating; }
    /// Returns the names of the screens on the stack for the log, from top to bottom.
    std::string PrintViewStacks() const;

    void SetParentHolder(UIHolder* holder);
    /// Returns the nested holder, or null. Some screens have a navigation stack of their own.
    virtual UIHolder* Child() const { return nextHolder.Get(); }
    virtual void SetChild(UIHolder* holder) { nextHolder = holder; }
    UIBackgroundController& BackgroundController() const { return *bgController; }

    void SetDesignResoluation(Vector2 size);
    /// Resizes the holder to fill its parent.
    void UpdateCanvas();

    /// Raised with the holder and the incoming screen (null in `OnViewTransitionWillStart`).
    Event<UIHolder&, UIBaseView*> OnViewTransitionWillStart, OnViewTransitionInStartCallback,
        OnViewTransitionCompleteCallback;
    /// Raised with the holder and the outgoing screen.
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
    void Show(UIManagerTransition tweening, UIBaseView& inView, UIBaseView* outView, bool isBack);
    void ShowImmediately(UIBaseView& inView, UIBaseView* outView);
    /// Recovers from a destroyed current screen or a stuck transition.
    void Recover();

    std::vector<std::string> viewsStacks;
    OrderedMap<std::string, host::Ref<UIBaseView>> pools;
    host::Ref<UIBackgroundController> bgController;
    host::Ref<UIHolder> parentHolder, nextHolder;
    std::deque<PendingPush> pendingPushes;
    UITransitionController transition{*this};
    bool isAnimating = false;
    bool isCurrentDestroyed = false;
    /// Whether the camera with the tag "UICamera" renders the screens.
    bool overrideRenderMode = true;

public:
    static constexpr auto fields =
        Fields(Field("overrideRenderMode", &UIHolder::overrideRenderMode));
};

}  // namespace ruvo
