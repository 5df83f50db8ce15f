#include "host/device/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

namespace ruvo::host {

FolderLock::FolderLock(const std::filesystem::path& folder) {
    if (folder.empty()) return;
    // Ignores errors, since writing to the folder will report them.
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    descriptor = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    isHeld = ::flock(descriptor, LOCK_EX | LOCK_NB) == 0;
    isHeldByOtherProcess = !isHeld && errno == EWOULDBLOCK;
}

FolderLock::~FolderLock() {
    if (descriptor < 0) return;
    // Unlocks explicitly. Closing the folder isn't enough if a forked process still has it open.
    if (!isHeldByOtherProcess) ::flock(descriptor, LOCK_UN);
    ::close(descriptor);
}

}  // namespace ruvo::host
