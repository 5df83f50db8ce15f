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
    /// Reads all records in the folder. Damaged files are logged and left unchanged. Throws if a
    /// file can't be opened, because its record would otherwise seem to be deleted. `complete`
    /// updates records of earlier versions.
    explicit Records(std::filesystem::path folder, Journal* journal = nullptr,
                     void (*complete)(Record&) = nullptr);

    /// Returns the record, or null if there is none.
    const Record* Find(const std::string& id) const;
    /// Returns an existing record for modification. The journal commits the changes or rolls them
    /// back. Without a journal, call `Save` afterwards.
    Record& Change(const std::string& id);
    Record& Add(Record record);
    void Remove(const std::string& id);
    /// Stores the record immediately.
    void Save(const Record& record) const;

    /// Returns all records, sorted by ID.
    auto All() const { return *records | std::views::values | std::views::transform(Dereference); }

private:
    static const Record& Dereference(const Revertible<Record>& record) { return *record; }
    static std::string Content(const Record& record);
    std::filesystem::path FileOf(const std::string& id) const { return folder / (id + ".json"); }

    std::filesystem::path folder;
    Journal* journal;
    Revertible<std::map<std::string, Revertible<Record>>> records;
};

template <class Record>
Records<Record>::Records(std::filesystem::path place, Journal* journal, void (*complete)(Record&))
    : folder(std::move(place)), journal(journal), records(journal) {
    std::filesystem::create_directories(folder);
    std::map<std::string, Revertible<Record>> found;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".json") continue;
        const auto text = host::ReadFile(entry.path());
        try {
            auto record = ParseJsonAs<Record>(text.value(), entry.path().filename().string());
            if (complete) complete(record);
            const std::string id = record.Id();
            // A cloud service or a file manager may have left an older copy under another file
            // name.
            if (entry.path() == FileOf(id)) found.erase(id);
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
    if (journal) journal->MarkChanged(FileOf(id), [record] { return Content(*record); });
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
    if (!journal) return void(std::filesystem::remove(FileOf(id)));
    journal->MarkChanged(FileOf(id), [] { return std::string(); });
}

template <class Record>
void Records<Record>::Save(const Record& record) const {
    host::WriteFile(FileOf(record.Id()), Content(record), host::FileAccess::OwnerOnly);
}

template <class Record>
std::string Records<Record>::Content(const Record& record) {
    return WriteJson(record).dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace ruvo::practice
