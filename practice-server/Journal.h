#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "host/device/FolderLock.h"

namespace ruvo::practice {

/// A transaction log for in-memory objects and the files in a folder. Commits are atomic, even if
/// the process is killed.
class Journal {
public:
    /// Opens the journal, completing any interrupted commit. Makes the folder accessible only to
    /// its owner. Throws if it can't be locked, for example because another process is using it.
    explicit Journal(std::filesystem::path folder);

    /// Saves an object's state so that `Rollback` can restore it. Must be called before each
    /// change. Only the first call in a transaction copies the object.
    template <class T>
    void SaveState(const std::shared_ptr<T>& object) {
        if (!savedObjects.insert(object.get()).second) return;
        undoActions.push_back(
            [object, before = *object]() mutable { *object = std::move(before); });
    }
    /// Adds a file to the next commit. `content` is called during the commit and returns the file's
    /// new content, or an empty string to delete the file.
    void StageFile(const std::filesystem::path& file, std::function<std::string()> content);

    /// Persists all changes. If this throws, the caller must call `Rollback`.
    void Commit();
    /// Restores all objects to their state at the last commit.
    void Rollback() noexcept;

private:
    std::filesystem::path Next(const std::string& name) const { return folder / (name + ".next"); }
    void WriteChanges() const;
    void Finish() const;
    void Clear();

    const std::filesystem::path folder, commitFile = folder / "decided";
    const host::FolderLock folderLock;
    /// Functions that return the new content of changed files, keyed by file path relative to
    /// `folder`.
    std::map<std::string, std::function<std::string()>> changedFiles;
    std::set<const void*> savedObjects;
    std::vector<std::function<void()>> undoActions;
};

/// A handle to an object whose changes can be rolled back by the journal. Copies refer to the same
/// object.
template <class T>
class Revertible {
public:
    /// Creates a handle to a new object. `journal` can be null if rollback isn't needed.
    explicit Revertible(Journal* journal, T object = {})
        : journal(journal), object(std::make_shared<T>(std::move(object))) {}

    const T& operator*() const { return *object; }
    const T* operator->() const { return object.get(); }
    /// Returns the object for modification. The reference is valid only until the next commit or
    /// rollback.
    T& Change() const {
        if (journal) journal->SaveState(object);
        return *object;
    }

private:
    Journal* journal;
    std::shared_ptr<T> object;
};

}  // namespace ruvo::practice
