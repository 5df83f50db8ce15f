#include "alliance/joining/AllianceModeSelection.h"

#include <cstdlib>

#include "definitions/Names.h"

namespace ruvo {

void AllianceModeSelection::OnCreated() {
    Listen(btnLeft->Clicked, [this] { CycleMode(-1); });
    Listen(btnRight->Clicked, [this] { CycleMode(1); });
}

void AllianceModeSelection::CycleMode(int32_t step) {
    constexpr int32_t modes = 3;
    SelectMode(AllianceInviteMode{std::abs(static_cast<int32_t>(mode) + step) % modes});
}

void AllianceModeSelection::SelectMode(AllianceInviteMode value) {
    mode = value;
    txtStatus->SetText(Def::GetAllianceStatus(mode));
}

void AllianceModeSelection::SetEditable(bool value) {
    btnLeft->GetNode().SetActive(value);
    btnRight->GetNode().SetActive(value);
}

}  // namespace ruvo
