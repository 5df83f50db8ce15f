#include "host/device/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

namespace ruvo::host {

FolderLock::FolderLock(const std::filesystem::path& folder) {
    if (folder.empty()) return;
    // Whoever wants to keep something there tells what is wrong with it.
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    descriptor = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    isHeld = ::flock(descriptor, LOCK_EX | LOCK_NB) == 0;
    isTaken = !isHeld && errno == EWOULDBLOCK;
}

FolderLock::~FolderLock() {
    if (descriptor < 0) return;
    // A process that was split off may still hold the folder open.
    if (!isTaken) ::flock(descriptor, LOCK_UN);
    ::close(descriptor);
}

}  // namespace ruvo::host
