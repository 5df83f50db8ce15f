#pragma once

#include "ui/env/HomeReplaceEnv.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// Base class for overlays that point at objects in the home environment.
class EnvObjectUiLayer : public UIBaseView {
public:
    void Show() override;

    /// Converts a 3D object's position to overlay coordinates. Returns (0, 0) if the home
    /// environment was hidden when the overlay was shown.
    Vector2 ConventPos(const host::Node& object3d) const;

protected:
    void GetEnv();

    host::Ref<HomeReplaceEnv> homeEnv;
    host::Ref<UIHolder> uiHolder;
};

}  // namespace ruvo
