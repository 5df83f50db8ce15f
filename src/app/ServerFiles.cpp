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
    File(const std::string& address, const std::string& before)
        : address(address), before(before) {}

    bool HasChanged() const;

    /// Short, so that players don't wait long if there is no connection.
    static constexpr std::chrono::seconds timeout{2};
    const std::string address, before;
    std::string now;
    host::Download download{address, [this](std::string bytes) { now = std::move(bytes); },
                            host::Download::defaultMaxSize, timeout};
};

bool ServerFilesCheck::File::HasChanged() const {
    if (!download.Error().empty() || now == before) return false;
    try {
        // Compares only the values that the game uses, since a server may write the time into the
        // version file.
        if (address == Service<Settings>().versionPath) {
            const AppConfig said(now);
            // A response without an app version may come from a captive portal instead of the
            // server.
            return !said.AppVersion().empty() && said != AppConfig(before);
        }
        const Json said = ParseJson(now, address);
        return said.is_array() && said != ParseJson(before, address);
    } catch (const std::exception& problem) {
        Log::Exception("Ignoring an invalid server response", problem);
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

bool ServerFilesCheck::HaveChanged() const {
    return std::ranges::any_of(files, [](const auto& file) { return file->HasChanged(); });
}

}  // namespace ruvo
