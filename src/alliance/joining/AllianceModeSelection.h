#pragma once

#include "definitions/AllianceRole.h"
#include "host/objects/Part.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Shows who can join an alliance, and lets its leader choose.
class AllianceModeSelection : public host::Component {
public:
    void OnCreated() override;

    void Select(AllianceInviteMode value);
    AllianceInviteMode Mode() const { return mode; }
    void SetEditable(bool value);

private:
    /// To the neighbour. Left of the first is the second.
    void Step(int32_t step);

    host::Part<UIText> txtStatus{this, "Current"};
    host::Part<UIButton> btnLeft{this, "BtnL"};
    host::Part<UIButton> btnRight{this, "BtnR"};
    AllianceInviteMode mode{};
};

}  // namespace ruvo
