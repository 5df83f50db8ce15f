#pragma once

#include "definitions/AllianceRole.h"
#include "host/objects/Part.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A selector for an alliance's invite mode, which determines who can join. Can be made read-only.
class AllianceModeSelection : public host::Component {
public:
    void OnCreated() override;

    void SelectMode(AllianceInviteMode value);
    AllianceInviteMode Mode() const { return mode; }
    void SetEditable(bool value);

private:
    /// Selects the next invite mode if `step` is 1, or the previous one if it is -1. Stepping back
    /// from the first mode selects the second, not the last.
    void CycleMode(int32_t step);

    host::Part<UIText> txtStatus{this, "Current"};
    host::Part<UIButton> btnLeft{this, "BtnL"};
    host::Part<UIButton> btnRight{this, "BtnR"};
    AllianceInviteMode mode{};
};

}  // namespace ruvo
