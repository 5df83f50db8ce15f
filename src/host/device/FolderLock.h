#pragma once

#include <filesystem>

namespace ruvo::host {

/// Keeps a folder for one program at a time. It is free again when that ends, however it ends.
class FolderLock {
public:
    /// Makes the folder when there is none. Without a name nothing is kept.
    explicit FolderLock(const std::filesystem::path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

    /// Whether another program has the folder.
    bool IsTaken() const { return isTaken; }
    /// Whether this program has it. Some file systems know no locks.
    bool IsHeld() const { return isHeld; }

private:
    int descriptor = -1;
    bool isHeld = false, isTaken = false;
};

}  // namespace ruvo::host
