#include "app/ServerFiles.h"

#include <algorithm>

#include "app/AppConfig.h"
#include "app/model/Settings.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "host/device/Download.h"

namespace ruvo {

struct ServerFilesCheck::File {
    File(const std::string& url, const std::string& originalContent)
        : url(url), originalContent(originalContent) {}

    bool HasChanged() const;

    /// Short, so that players don't wait long if there is no connection.
    static constexpr std::chrono::seconds timeout{2};
    const std::string url, originalContent;
    std::string currentContent;
    host::Download download{url, [this](std::string bytes) { currentContent = std::move(bytes); },
                            host::Download::defaultMaxSize, timeout};
};

bool ServerFilesCheck::File::HasChanged() const {
    if (!download.Error().empty() || currentContent == originalContent) return false;
    try {
        // Compares only the values that the game uses, since the version file may contain a
        // timestamp.
        if (url == Service<Settings>().versionUrl) {
            const AppConfig newConfig(currentContent);
            // A response without an app version may come from a captive portal instead of the
            // server.
            return !newConfig.AppVersion().empty() && newConfig != AppConfig(originalContent);
        }
        const Json newList = ParseJson(currentContent, url);
        return newList.is_array() && newList != ParseJson(originalContent, url);
    } catch (const std::exception& error) {
        Log::Exception("Ignoring an invalid server response", error);
        return false;
    }
}

ServerFilesCheck::ServerFilesCheck() {
    for (const auto& [address, text] : Service<ServerFiles>()) {
        files.push_back(std::make_unique<File>(address, text));
    }
}

ServerFilesCheck::~ServerFilesCheck() = default;

bool ServerFilesCheck::IsFinished() const {
    return std::ranges::all_of(files, [](const auto& file) { return file->download.IsFinished(); });
}

bool ServerFilesCheck::HaveFilesChanged() const {
    return std::ranges::any_of(files, [](const auto& file) { return file->HasChanged(); });
}

}  // namespace ruvo
