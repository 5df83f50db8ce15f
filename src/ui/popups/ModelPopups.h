#pragma once

namespace ruvo {

/// From now on the popups that the models ask for are shown.
void ConnectModelsToPopups();

}  // namespace ruvo
