#pragma once

#include "tutorial/model/PopupTutorialMgr.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// Shows the current tutorial step again whenever a `UIHolder` changes screens. Aborts the current
/// lesson when the lesson's screen closes.
class TutorialUiHolderHandler : public host::Component {
public:
    using Requires = std::tuple<UIHolder>;

    void OnCreated() override {
        UIHolder& uiHolder = *GetNode().Get<UIHolder>();
        Listen(uiHolder.OnViewTransitionCompleteCallback,
               [](UIHolder&, UIBaseView*) { Service<TutorialMgr>().ShowCurrentTutorialUi(); });
        Listen(uiHolder.OnViewTransitionOutStartCallback, [](UIHolder&, UIBaseView*) {
            // Aborting a finished lesson would also cancel the lesson that follows it.
            auto& lessonManager = Service<PopupTutorialMgr>();
            if (!lessonManager.IsFinish()) lessonManager.AbortLesson();
        });
    }
    void OnDestroyed() override { Service<PopupTutorialMgr>().AbortLesson(); }

    static constexpr auto fields = Fields();
};

}  // namespace ruvo
