#pragma once

#include <filesystem>
#include <map>
#include <ranges>

#include "base/Json.h"
#include "base/Log.h"
#include "host/device/Files.h"
#include "practice-server/Journal.h"

namespace ruvo::practice {

/// Records by their ids, each in a file of its own that always holds a whole state.
template <class Record>
class Records {
public:
    /// Reads what the folder holds. Damaged files are logged and left alone. One that can't be
    /// read at all is an error, since what it holds would seem to be gone. `complete` adds what
    /// older records lack.
    explicit Records(std::filesystem::path folder, Journal* journal = nullptr,
                     void (*complete)(Record&) = nullptr);

    /// None when there is no such record.
    const Record* Find(const std::string& id) const;
    /// Gives a record, which must be there, to whoever changes it. The journal stores it with all
    /// else that a deed changes, or undoes that. Without a journal, `Save` it.
    Record& Change(const std::string& id);
    Record& Add(Record record);
    void Remove(const std::string& id);
    /// At once.
    void Save(const Record& record) const;

    /// By id.
    auto All() const { return *records | std::views::values | std::views::transform(Shown); }

private:
    static const Record& Shown(const Undoable<Record>& record) { return *record; }
    static std::string Content(const Record& record);
    std::filesystem::path FileOf(const std::string& id) const { return folder / (id + ".json"); }

    std::filesystem::path folder;
    Journal* journal;
    Undoable<std::map<std::string, Undoable<Record>>> records;
};

template <class Record>
Records<Record>::Records(std::filesystem::path place, Journal* journal, void (*complete)(Record&))
    : folder(std::move(place)), journal(journal), records(journal) {
    std::filesystem::create_directories(folder);
    std::map<std::string, Undoable<Record>> found;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".json") continue;
        const auto text = host::ReadFile(entry.path());
        try {
            auto record = ParseJsonAs<Record>(text.value(), entry.path().filename().string());
            if (complete) complete(record);
            const std::string id = record.Id();
            // A cloud or a file manager may have left an older copy beside it.
            if (entry.path() == FileOf(id)) found.erase(id);
            found.emplace(id, Undoable<Record>(journal, std::move(record)));
        } catch (const std::exception&) {
            // What is wrong with it could show a secret.
            Log::Error("A record cannot be read: " + entry.path().filename().string());
        }
    }
    records = Undoable(journal, std::move(found));
}

template <class Record>
const Record* Records<Record>::Find(const std::string& id) const {
    const auto found = records->find(id);
    return found == records->end() ? nullptr : &*found->second;
}

template <class Record>
Record& Records<Record>::Change(const std::string& id) {
    const Undoable<Record>& record = records->at(id);
    if (journal) journal->Note(FileOf(id), [record] { return Content(*record); });
    return record.Change();
}

template <class Record>
Record& Records<Record>::Add(Record record) {
    const std::string id = record.Id();
    if (!journal) Save(record);
    records.Change().insert_or_assign(id, Undoable<Record>(journal, std::move(record)));
    return Change(id);
}

template <class Record>
void Records<Record>::Remove(const std::string& id) {
    records.Change().erase(id);
    if (!journal) return void(std::filesystem::remove(FileOf(id)));
    journal->Note(FileOf(id), [] { return std::string(); });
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
