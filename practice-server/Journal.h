#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace ruvo::practice {

/// Changes files of a folder together or not at all, at whatever moment the program is killed.
class Journal {
public:
    /// Ends what was cut off after it had been decided. Fails while another program works in the
    /// folder.
    explicit Journal(std::filesystem::path folder);
    ~Journal();
    Journal(const Journal&) = delete;
    Journal& operator=(const Journal&) = delete;

    /// What a file will hold; it is removed when that is nothing.
    void Note(const std::filesystem::path& file, std::string bytes);
    /// Makes the noted changes. Fails when they can't be stored, and then nothing has changed.
    void Commit();
    /// Forgets the noted changes.
    void Cancel() { changes.clear(); }

private:
    std::filesystem::path Next(const std::string& name) const { return folder / (name + ".next"); }
    void Finish() const;

    const std::filesystem::path folder, decided = folder / "decided";
    int lock;
    /// By the path below the folder.
    std::map<std::string, std::string> changes;
};

}  // namespace ruvo::practice
