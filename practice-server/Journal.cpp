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
    const int errorCode = ::mkdir(folder.c_str(), S_IRWXU) == 0 ? 0 : errno;
    if (!fs::is_directory(folder)) {
        throw std::system_error(errorCode, std::generic_category(),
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

Journal::Journal(fs::path folderPath) : folder(std::move(folderPath)), folderLock(Prepare(folder)) {
    if (folderLock.IsHeldByOtherProcess())
        throw std::runtime_error("Another server is already using the folder " + folder.string());
    // Without a lock, another server could overwrite the files.
    if (!folderLock.IsHeld()) {
        throw std::runtime_error("Can't lock " + folder.string() + ". Choose another folder.");
    }
    Finish();
}

void Journal::StageFile(const fs::path& file, std::function<std::string()> content) {
    changedFiles[file.lexically_relative(folder).string()] = std::move(content);
}

void Journal::Commit() {
    WriteChanges();
    Clear();
}

void Journal::Rollback() noexcept {
    for (const auto& step : undoActions) step();
    Clear();
}

void Journal::Clear() {
    changedFiles.clear();
    savedObjects.clear();
    undoActions.clear();
}

void Journal::WriteChanges() const {
    if (changedFiles.empty()) return;
    const auto writeFile = [](const fs::path& file, std::string_view bytes) {
        host::WriteFile(file, bytes, host::FilePermissions::OwnerOnly);
    };
    std::map<std::string, std::string> files;
    for (const auto& [name, content] : changedFiles) files[name] = content();
    const auto& [first, bytes] = *files.begin();
    // A single file needs no transaction, because writing it is atomic.
    if (files.size() == 1 && !bytes.empty()) return writeFile(folder / first, bytes);
    std::vector<std::string> names;
    try {
        for (const auto& [name, content] : files) {
            names.push_back(name);
            writeFile(Next(name), content);
        }
        writeFile(commitFile, WriteJson(names).dump());
    } catch (...) {
        // Deletes the temporary files, because the disk may be full.
        std::error_code ignored;
        for (const std::string& name : names) fs::remove(Next(name), ignored);
        throw;
    }
    // Moving the files needs no disk space. If it fails anyway, `noexcept` terminates the program,
    // which mustn't continue with only some of the changes applied. The next start applies the
    // rest.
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
