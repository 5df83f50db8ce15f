#pragma once

#include <filesystem>

#include "base/Json.h"
#include "base/Log.h"
#include "host/device/Files.h"
#include "practice-server/Journal.h"

/// Records that are kept in a folder, each in a file of its own that always holds a whole state.
namespace ruvo::practice {

/// Hands over what the folder holds. Damaged files are logged and left alone. One that can't be
/// read at all is an error, since what it holds would seem to be gone.
template <class Record>
void ReadRecords(const std::filesystem::path& folder, const auto& take) {
    std::filesystem::create_directories(folder);
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".json") continue;
        const auto text = host::ReadFile(entry.path());
        try {
            take(ParseJsonAs<Record>(text.value(), entry.path().filename().string()));
        } catch (const std::exception& error) {
            Log::Exception("A record cannot be read", error);
        }
    }
}

/// At once, or with all else that the journal notes.
template <class Record>
void WriteRecord(const std::filesystem::path& file, const Record& record, Journal* journal) {
    std::string bytes = WriteJson(record).dump(-1, ' ', false, Json::error_handler_t::replace);
    if (journal) return journal->Note(file, std::move(bytes));
    host::WriteFile(file, bytes, host::FileAccess::OwnerOnly);
}

}  // namespace ruvo::practice
