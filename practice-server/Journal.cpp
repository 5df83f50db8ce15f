#include "practice-server/Journal.h"

#include <sys/stat.h>

#include <cerrno>
#include <system_error>

#include "base/Json.h"
#include "host/device/Files.h"

namespace ruvo::practice {

namespace fs = std::filesystem;

namespace {

/// Makes a folder that nobody else can open, and so take its lock.
const fs::path& Prepare(const fs::path& folder) {
    if (folder.has_parent_path()) fs::create_directories(folder.parent_path());
    const int problem = ::mkdir(folder.c_str(), S_IRWXU) == 0 ? 0 : errno;
    if (!fs::is_directory(folder)) {
        throw std::system_error(problem, std::generic_category(),
                                folder.string() + " can't be used as a folder");
    }
    if ((fs::status(folder).permissions() & fs::perms::sticky_bit) != fs::perms::none) {
        throw std::runtime_error(folder.string() + " belongs to everybody. Name another folder.");
    }
    // Older ones stood open.
    fs::permissions(folder, fs::perms::owner_all);
    return folder;
}

}  // namespace

Journal::Journal(fs::path place) : folder(std::move(place)), lock(Prepare(folder)) {
    if (lock.IsTaken()) throw std::runtime_error("Another server works in " + folder.string());
    // Another one would wipe out what is stored here.
    if (!lock.IsHeld()) {
        throw std::runtime_error(folder.string() + " can't be locked. Name another folder.");
    }
    Finish();
}

void Journal::Note(const fs::path& file, std::function<std::string()> content) {
    changes[file.lexically_relative(folder).string()] = std::move(content);
}

void Journal::Commit() {
    Store();
    Forget();
}

void Journal::Undo() noexcept {
    for (const auto& step : undo) step();
    Forget();
}

void Journal::Forget() {
    changes.clear();
    remembered.clear();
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
    // One file alone is always whole.
    if (files.size() == 1 && !bytes.empty()) return write(folder / first, bytes);
    std::vector<std::string> names;
    try {
        for (const auto& [name, content] : files) {
            names.push_back(name);
            write(Next(name), content);
        }
        write(decided, WriteJson(names).dump());
    } catch (...) {
        // Where there was no room, none is left behind.
        std::error_code ignored;
        for (const std::string& name : names) fs::remove(Next(name), ignored);
        throw;
    }
    // It needs no room. If it fails all the same, nobody may go on with half of the changes: the
    // program ends here, and the next one finishes them.
    [this]() noexcept { Finish(); }();
}

void Journal::Finish() const {
    const auto text = host::ReadFile(decided);
    if (!text) return;
    for (const auto& name : ParseJsonAs<std::vector<std::string>>(*text, decided.string())) {
        const fs::path next = Next(name);
        // What isn't there any more has been done.
        if (!fs::exists(next)) continue;
        if (fs::file_size(next) == 0) {
            fs::remove(folder / name);
            fs::remove(next);
        } else {
            fs::rename(next, folder / name);
        }
    }
    fs::remove(decided);
}

}  // namespace ruvo::practice
