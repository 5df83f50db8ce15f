#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ruvo {

/// The version file and asset lists downloaded by the title scene, keyed by URL. If they change on
/// the server, players must return to the title scene instead of reconnecting.
struct ServerFiles : std::map<std::string, std::string> {};

/// Checks whether the `ServerFiles` have changed on the server.
class ServerFilesCheck {
public:
    ServerFilesCheck();
    ~ServerFilesCheck();

    bool IsFinished() const;
    /// Must only be called after `IsFinished` has returned true. Files that are unavailable or
    /// invalid count as unchanged.
    bool HaveChanged() const;

private:
    struct File;
    std::vector<std::unique_ptr<File>> files;
};

}  // namespace ruvo
