#pragma once

#include "tutorial/model/PopupTutorialMgr.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// Updates the tutorials when a `UIHolder` changes its screen. Shows the current tutorial step
/// again on each new screen, and aborts the current lesson when its screen closes.
class TutorialUiHolderHandler : public host::Component {
public:
    using Requires = std::tuple<UIHolder>;

    void OnCreated() override {
        UIHolder& uiHolder = *GetNode().Get<UIHolder>();
        Listen(uiHolder.OnViewTransitionCompleteCallback,
               [](UIHolder&, UIBaseView*) { Service<TutorialMgr>().ShowCurrentTutorialUi(); });
        Listen(uiHolder.OnViewTransitionOutStartCallback, [](UIHolder&, UIBaseView*) {
            // Aborting a finished lesson would also cancel the lesson that follows it.
            auto& lessons = Service<PopupTutorialMgr>();
            if (!lessons.IsFinish()) lessons.AbortLesson();
        });
    }
    void OnDestroyed() override { Service<PopupTutorialMgr>().AbortLesson(); }

    static constexpr auto fields = Fields();
};

}  // namespace ruvo
