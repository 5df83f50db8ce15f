#pragma once

#include <functional>
#include <string>

#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// Shows a popup for a failed download, unless one is already open. Its button retries failed
/// downloads immediately.
void ShowDownloadError(const std::string& text);

/// Downloads a file. If that fails, shows `problemText` in a popup, with {0} replaced by the
/// reason.
void DownloadWithErrorPopup(std::string url, std::string_view problemText,
                            std::function<void(const DownloadOperation&)> complete,
                            std::function<void(float)> progress = {});

}  // namespace ruvo
