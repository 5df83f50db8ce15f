#pragma once

#include "definitions/AllianceRole.h"
#include "host/objects/Part.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A selector for an alliance's invite mode, which determines who can join. It can be made
/// read-only.
class AllianceModeSelection : public host::Component {
public:
    void OnCreated() override;

    void Select(AllianceInviteMode value);
    AllianceInviteMode Mode() const { return mode; }
    void SetEditable(bool value);

private:
    /// Selects the next or previous mode. Going back from the first mode selects the second one
    /// instead of the last.
    void CycleMode(int32_t step);

    host::Part<UIText> txtStatus{this, "Current"};
    host::Part<UIButton> btnLeft{this, "BtnL"};
    host::Part<UIButton> btnRight{this, "BtnR"};
    AllianceInviteMode mode{};
};

}  // namespace ruvo
