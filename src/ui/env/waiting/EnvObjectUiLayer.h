#pragma once

#include "ui/env/HomeReplaceEnv.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// A screen over the home that can point at things in it.
class EnvObjectUiLayer : public UIBaseView {
public:
    void Show() override;

    /// Where a thing of the home is seen, on this screen.
    Vector2 ConventPos(const host::Node& object3d) const;

protected:
    void GetEnv();

    host::Ref<HomeReplaceEnv> homeEnv;
    host::Ref<UIHolder> uiHolder;
};

}  // namespace ruvo
