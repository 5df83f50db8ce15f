#pragma once

#include <filesystem>
#include <map>
#include <ranges>

#include "base/Json.h"
#include "base/Log.h"
#include "host/device/Files.h"
#include "practice-server/Journal.h"

namespace ruvo::practice {

/// A persistent collection of records, keyed by ID. Each record has its own file, which is written
/// atomically.
template <class Record>
class Records {
public:
    /// Loads all records in the folder. Throws if a file can't be opened, because its record would
    /// otherwise appear to have been deleted. Corrupt files are logged and skipped, but left
    /// unchanged. `complete` migrates records from earlier versions.
    explicit Records(std::filesystem::path folder, Journal* journal = nullptr,
                     void (*complete)(Record&) = nullptr);

    /// Returns the record with the given ID, or null if there is none.
    const Record* Find(const std::string& id) const;
    /// Returns an existing record for modification. The journal commits or rolls back the changes.
    /// If there is no journal, call `Save` afterwards.
    Record& Change(const std::string& id);
    Record& Add(Record record);
    void Remove(const std::string& id);
    /// Writes the record to its file immediately, bypassing the journal.
    void Save(const Record& record) const;

    /// Returns all records, sorted by ID.
    auto All() const { return *records | std::views::values | std::views::transform(Dereference); }

private:
    static const Record& Dereference(const Revertible<Record>& record) { return *record; }
    static std::string Content(const Record& record);
    std::filesystem::path GetFilePath(const std::string& id) const {
        return folder / (id + ".json");
    }

    std::filesystem::path folder;
    Journal* journal;
    Revertible<std::map<std::string, Revertible<Record>>> records;
};

template <class Record>
Records<Record>::Records(std::filesystem::path folderPath, Journal* journal,
                         void (*complete)(Record&))
    : folder(std::move(folderPath)), journal(journal), records(journal) {
    std::filesystem::create_directories(folder);
    std::map<std::string, Revertible<Record>> found;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".json") continue;
        const auto text = host::ReadFile(entry.path());
        try {
            auto record = ParseJsonAs<Record>(text.value(), entry.path().filename().string());
            if (complete) complete(record);
            const std::string id = record.Id();
            // The folder may contain copies of a record under other file names. The file named
            // after the ID takes precedence.
            if (entry.path() == GetFilePath(id)) found.erase(id);
            found.emplace(id, Revertible<Record>(journal, std::move(record)));
        } catch (const std::exception&) {
            // The exception isn't logged, because its message could contain a secret.
            Log::Error("Can't read the record " + entry.path().filename().string());
        }
    }
    records = Revertible(journal, std::move(found));
}

template <class Record>
const Record* Records<Record>::Find(const std::string& id) const {
    const auto found = records->find(id);
    return found == records->end() ? nullptr : &*found->second;
}

template <class Record>
Record& Records<Record>::Change(const std::string& id) {
    const Revertible<Record>& record = records->at(id);
    if (journal) journal->StageFile(GetFilePath(id), [record] { return Content(*record); });
    return record.Change();
}

template <class Record>
Record& Records<Record>::Add(Record record) {
    const std::string id = record.Id();
    if (!journal) Save(record);
    records.Change().insert_or_assign(id, Revertible<Record>(journal, std::move(record)));
    return Change(id);
}

template <class Record>
void Records<Record>::Remove(const std::string& id) {
    records.Change().erase(id);
    if (!journal) return void(std::filesystem::remove(GetFilePath(id)));
    journal->StageFile(GetFilePath(id), [] { return std::string(); });
}

template <class Record>
void Records<Record>::Save(const Record& record) const {
    host::WriteFile(GetFilePath(record.Id()), Content(record), host::FilePermissions::OwnerOnly);
}

template <class Record>
std::string Records<Record>::Content(const Record& record) {
    return WriteJson(record).dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace ruvo::practice
