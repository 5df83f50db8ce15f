#pragma once

#include <functional>
#include <string>

#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// Tells the player why a download fails, unless that is still being read. Whoever has read it
/// waits no longer: what has failed is tried again at once.
void TellDownloadProblem(const std::string& text);

/// Downloads a file. The player is told of a problem in this text, whose {0} stands for the reason.
void DownloadForPlayer(std::string url, std::string_view problemText,
                       std::function<void(const DownloadOperation&)> complete,
                       std::function<void(float)> progress = {});

}  // namespace ruvo
