#pragma once

#include "ui/screens/UIButton.h"

namespace ruvo {

/// A button that fires repeated click events while held down, for example to increase a number.
class RepeatingButton : public UIButton {
public:
    void OnFrame() override;
    void OnPointerDown(const host::PointerPtr& pointer) override;
    void OnPointerClick(const host::PointerPtr& pointer) override;
    bool AcceptsDoubleTaps() const override { return true; }

private:
    double nextClickTime = 0;
    bool hasRepeated = false;
};

}  // namespace ruvo
