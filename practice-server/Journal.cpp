#include "practice-server/Journal.h"

#include <sys/stat.h>

#include <cerrno>
#include <system_error>

#include "base/Json.h"
#include "host/device/Files.h"

namespace ruvo::practice {

namespace fs = std::filesystem;

namespace {

/// Creates the folder if necessary. Restricts access to the owner, so that no other user can lock
/// it.
const fs::path& Prepare(const fs::path& folder) {
    if (folder.has_parent_path()) fs::create_directories(folder.parent_path());
    const int problem = ::mkdir(folder.c_str(), S_IRWXU) == 0 ? 0 : errno;
    if (!fs::is_directory(folder)) {
        throw std::system_error(problem, std::generic_category(),
                                "Can't create the folder " + folder.string());
    }
    if ((fs::status(folder).permissions() & fs::perms::sticky_bit) != fs::perms::none) {
        throw std::runtime_error("Can't store accounts in " + folder.string() +
                                 ", because other users can write to it. Choose another folder.");
    }
    // Earlier versions gave other users access to the folder.
    fs::permissions(folder, fs::perms::owner_all);
    return folder;
}

}  // namespace

Journal::Journal(fs::path place) : folder(std::move(place)), lock(Prepare(folder)) {
    if (lock.IsHeldByOther())
        throw std::runtime_error("Another server is already using the folder " + folder.string());
    // Without a lock, another server could overwrite the files.
    if (!lock.IsHeld()) {
        throw std::runtime_error("Can't lock " + folder.string() + ". Choose another folder.");
    }
    Finish();
}

void Journal::MarkChanged(const fs::path& file, std::function<std::string()> content) {
    changes[file.lexically_relative(folder).string()] = std::move(content);
}

void Journal::Commit() {
    Store();
    Clear();
}

void Journal::Rollback() noexcept {
    for (const auto& step : undo) step();
    Clear();
}

void Journal::Clear() {
    changes.clear();
    savedObjects.clear();
    undo.clear();
}

void Journal::Store() const {
    if (changes.empty()) return;
    const auto write = [](const fs::path& file, std::string_view bytes) {
        host::WriteFile(file, bytes, host::FileAccess::OwnerOnly);
    };
    std::map<std::string, std::string> files;
    for (const auto& [name, content] : changes) files[name] = content();
    const auto& [first, bytes] = *files.begin();
    // A single file needs no transaction, because `write` is atomic.
    if (files.size() == 1 && !bytes.empty()) return write(folder / first, bytes);
    std::vector<std::string> names;
    try {
        for (const auto& [name, content] : files) {
            names.push_back(name);
            write(Next(name), content);
        }
        write(commitFile, WriteJson(names).dump());
    } catch (...) {
        // Deletes the temporary files, because the disk may be full.
        std::error_code ignored;
        for (const std::string& name : names) fs::remove(Next(name), ignored);
        throw;
    }
    // Moving the files needs no disk space. If it fails nevertheless, `noexcept` terminates the
    // program, because it can't continue with half of the changes. The next start completes them.
    [this]() noexcept { Finish(); }();
}

void Journal::Finish() const {
    const auto text = host::ReadFile(commitFile);
    if (!text) return;
    for (const auto& name : ParseJsonAs<std::vector<std::string>>(*text, commitFile.string())) {
        const fs::path next = Next(name);
        // A missing file has already been moved.
        if (!fs::exists(next)) continue;
        if (fs::file_size(next) == 0) {
            fs::remove(folder / name);
            fs::remove(next);
        } else {
            fs::rename(next, folder / name);
        }
    }
    fs::remove(commitFile);
}

}  // namespace ruvo::practice
