#pragma once

#include "tutorial/model/PopupTutorialMgr.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// Beside a holder of screens: shows the tutorial's step again on every new screen. A lesson ends
/// with the screen that teaches it.
class TutorialUiHolderHandler : public host::Component {
public:
    using Requires = std::tuple<UIHolder>;

    void OnCreated() override {
        UIHolder& screens = *GetNode().Get<UIHolder>();
        Listen(screens.OnViewTransitionCompleteCallback,
               [](UIHolder&, UIBaseView*) { Service<TutorialMgr>().ShowCurrentTutorialUi(); });
        Listen(screens.OnViewTransitionOutStartCallback, [](UIHolder&, UIBaseView*) {
            // One that is done may lead on to the next.
            auto& lessons = Service<PopupTutorialMgr>();
            if (!lessons.IsFinish()) lessons.BreakOff();
        });
    }
    void OnDestroyed() override { Service<PopupTutorialMgr>().BreakOff(); }

    static constexpr auto fields = Fields();
};

}  // namespace ruvo
