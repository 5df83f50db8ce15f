#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ruvo {

/// The version file and the asset lists, as downloaded by the title scene. Keyed by URL. If they
/// have since changed on the server, the game returns to the title scene instead of reconnecting.
struct ServerFiles : std::map<std::string, std::string> {};

/// Asynchronously checks whether the `ServerFiles` have changed on the server.
class ServerFilesCheck {
public:
    ServerFilesCheck();
    ~ServerFilesCheck();

    bool IsFinished() const;
    /// Returns true if any file has changed. Must not be called before `IsFinished` returns true.
    /// Unavailable or invalid files count as unchanged.
    bool HaveFilesChanged() const;

private:
    struct File;
    std::vector<std::unique_ptr<File>> files;
};

}  // namespace ruvo
