#pragma once

#include <filesystem>

namespace ruvo::host {

/// An inter-process lock on a folder. Released automatically if the process crashes.
class FolderLock {
public:
    /// Tries to lock the folder, creating it if necessary. Does nothing if the path is empty.
    explicit FolderLock(const std::filesystem::path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

    /// Returns true if another process holds the lock.
    bool IsHeldByOtherProcess() const { return isHeldByOtherProcess; }
    /// Returns true if this process holds the lock. Always false if the file system doesn't support
    /// locks.
    bool IsHeld() const { return isHeld; }

private:
    int descriptor = -1;
    bool isHeld = false, isHeldByOtherProcess = false;
};

}  // namespace ruvo::host
