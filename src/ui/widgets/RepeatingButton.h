#pragma once

#include "ui/screens/UIButton.h"

namespace ruvo {

/// A button that goes on clicking while it is held, such as for a number that grows.
class RepeatingButton : public UIButton {
public:
    void OnFrame() override;
    void OnPointerDown(const host::PointerPtr& pointer) override;
    void OnPointerClick(const host::PointerPtr& pointer) override;
    bool HearsEachTap() const override { return true; }

private:
    double nextClick = 0;
    bool hasRepeated = false;
};

}  // namespace ruvo
