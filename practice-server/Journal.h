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

/// A transaction log for objects in memory and files in a folder. Changes are committed atomically,
/// even if the program is killed.
class Journal {
public:
    /// Completes a commit that was interrupted. Throws if another program uses the folder.
    explicit Journal(std::filesystem::path folder);

    /// Saves an object's state for `Rollback`. Must be called before each change, but only the
    /// first call since the last commit makes a copy.
    template <class T>
    void SaveState(const std::shared_ptr<T>& object) {
        if (!savedObjects.insert(object.get()).second) return;
        undo.push_back([object, before = *object]() mutable { *object = std::move(before); });
    }
    /// Adds a file to the next commit. `content` is called during the commit and returns the new
    /// text. An empty text deletes the file.
    void MarkChanged(const std::filesystem::path& file, std::function<std::string()> content);

    /// Stores all changes. Throws on failure, in which case `Rollback` must be called.
    void Commit();
    /// Restores all objects to their state at the last commit.
    void Rollback() noexcept;

private:
    std::filesystem::path Next(const std::string& name) const { return folder / (name + ".next"); }
    void Store() const;
    void Finish() const;
    void Clear();

    const std::filesystem::path folder, commitFile = folder / "decided";
    const host::FolderLock lock;
    /// The `content` functions of the changed files, keyed by their path relative to `folder`.
    std::map<std::string, std::function<std::string()>> changes;
    std::set<const void*> savedObjects;
    std::vector<std::function<void()>> undo;
};

/// A handle to an object whose changes can be rolled back by the journal. Copies refer to the same
/// object.
template <class T>
class Revertible {
public:
    /// Without a journal, changes can't be rolled back.
    explicit Revertible(Journal* journal, T object = {})
        : journal(journal), object(std::make_shared<T>(std::move(object))) {}

    const T& operator*() const { return *object; }
    const T* operator->() const { return object.get(); }
    /// Returns the object for modification. The reference is valid until the next commit or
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
