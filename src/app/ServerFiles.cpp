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

    /// Nobody is kept waiting where the line is dead.
    static constexpr std::chrono::seconds patience{2};
    const std::string address, before;
    std::string now;
    host::Download download{address, [this](std::string bytes) { now = std::move(bytes); },
                            host::Download::largest, patience};
};

bool ServerFilesCheck::File::HasChanged() const {
    if (!download.Error().empty() || now == before) return false;
    try {
        // Of the version file only some values count, and a server may write the time into it.
        if (address == Service<Settings>().versionPath) {
            const AppConfig said(now);
            // A response without an app version may come from a captive portal instead of the
            // server.
            return !said.AppVersion().empty() && said != AppConfig(before);
        }
        const Json said = ParseJson(now, address);
        return said.is_array() && said != ParseJson(before, address);
    } catch (const std::exception& problem) {
        Log::Exception("Somebody else answers for the server", problem);
        return false;
    }
}

ServerFilesCheck::ServerFilesCheck() {
    for (const auto& [address, text] : Service<ServerFiles>()) {
        files.push_back(std::make_unique<File>(address, text));
    }
}

ServerFilesCheck::~ServerFilesCheck() = default;

bool ServerFilesCheck::IsOver() const {
    return std::ranges::all_of(files, [](const auto& file) { return file->download.IsOver(); });
}

bool ServerFilesCheck::HaveChanged() const {
    return std::ranges::any_of(files, [](const auto& file) { return file->HasChanged(); });
}

}  // namespace ruvo
