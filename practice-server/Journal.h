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

/// What a deed changes, in memory and in the files of a folder. It counts as a whole or not at all,
/// at whatever moment the program is killed.
class Journal {
public:
    /// Ends what was cut off after it had been decided. Fails while another program works in the
    /// folder.
    explicit Journal(std::filesystem::path folder);

    /// Call it before each change of a thing; only the first one copies it.
    template <class Thing>
    void Remember(const std::shared_ptr<Thing>& thing) {
        if (!remembered.insert(thing.get()).second) return;
        undo.push_back([thing, before = *thing]() mutable { *thing = std::move(before); });
    }
    /// What a file will hold is asked for when it is stored. It is removed when that is nothing.
    void Note(const std::filesystem::path& file, std::function<std::string()> content);

    /// What has changed counts from now on. Fails when it can't be stored; undo it then.
    void Commit();
    /// All things are what they were at the last commit.
    void Undo() noexcept;

private:
    std::filesystem::path Next(const std::string& name) const { return folder / (name + ".next"); }
    void Store() const;
    void Finish() const;
    void Forget();

    const std::filesystem::path folder, decided = folder / "decided";
    const host::FolderLock lock;
    /// By the path below the folder.
    std::map<std::string, std::function<std::string()>> changes;
    std::set<const void*> remembered;
    std::vector<std::function<void()>> undo;
};

/// Something that nobody changes unseen, so that a deed can be undone. Copies are the same thing.
template <class Thing>
class Undoable {
public:
    /// Without a journal, nothing is ever undone.
    explicit Undoable(Journal* journal, Thing thing = {})
        : journal(journal), thing(std::make_shared<Thing>(std::move(thing))) {}

    const Thing& operator*() const { return *thing; }
    const Thing* operator->() const { return thing.get(); }
    /// To be used until the deed is committed or undone.
    Thing& Change() const {
        if (journal) journal->Remember(thing);
        return *thing;
    }

private:
    Journal* journal;
    std::shared_ptr<Thing> thing;
};

}  // namespace ruvo::practice
