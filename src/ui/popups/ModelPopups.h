#pragma once

namespace ruvo {

/// Connects `PopupPresenter` to the UI, so that models can show popups.
void ConnectModelsToPopups();

}  // namespace ruvo
