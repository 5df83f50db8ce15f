#pragma once

#include "tutorial/model/TutorialMgr.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// Beside a holder of screens: shows the tutorial's step again on every new screen.
class TutorialUiHolderHandler : public host::Component {
public:
    using Requires = std::tuple<UIHolder>;

    void OnCreated() override {
        Listen(GetNode().Get<UIHolder>()->OnViewTransitionCompleteCallback,
               [](UIHolder&, UIBaseView*) { Service<TutorialMgr>().ShowCurrentTutorialUi(); });
    }

    static constexpr auto fields = Fields();
};

}  // namespace ruvo
