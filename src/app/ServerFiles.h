#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ruvo {

/// What the title has read last: the version file and the lists of downloads, by address. Whoever
/// comes back to the server by themselves needs the same.
struct ServerFiles : std::map<std::string, std::string> {};

/// Finds out whether the server has others by now.
class ServerFilesCheck {
public:
    ServerFilesCheck();
    ~ServerFilesCheck();

    bool IsOver() const;
    /// Once it is over. What can't be had, or isn't the server's, has not changed.
    bool HaveChanged() const;

private:
    struct File;
    std::vector<std::unique_ptr<File>> files;
};

}  // namespace ruvo
