#pragma once

#include <functional>
#include <string>

#include "ui/resources/DownloadHandler.h"

namespace ruvo {

/// Shows an error popup for a failed download, unless one is already open. The popup's button
/// retries all failed downloads.
void ShowDownloadError(const std::string& text);

/// Downloads a file, retrying until it succeeds. After a failure, shows `errorText` in a popup.
/// "{0}" in the text is replaced with the reason.
void DownloadWithErrorPopup(std::string url, std::string_view errorText,
                            std::function<void(const DownloadOperation&)> complete,
                            std::function<void(float)> progress = {});

}  // namespace ruvo
