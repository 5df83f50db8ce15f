#pragma once

#include <functional>
#include <string>

#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// Downloads a file. The player is told of a problem once, with this text before it.
void DownloadForPlayer(std::string url, std::string_view problemText,
                       std::function<void(const DownloadOperation&)> complete,
                       std::function<void(float)> progress = {});

}  // namespace ruvo
