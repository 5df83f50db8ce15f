#pragma once

#include "core/RecordStores.h"
#include "social/model/Mail.h"

namespace ruvo {

/// Stores the history of read mail in the preferences.
class MailCacheManager : public CacheDatabase<Mail> {
public:
    MailCacheManager() { MailCacheManager::load(); }

    std::vector<Record> getCachedList() override;
    /// Adds a message to the history unless it is already stored.
    void add(Record mail) override { add(MailList{std::move(mail)}); }
    /// Adds messages to the history, skipping any that are already stored. Saves the preferences
    /// once if any were added.
    void add(const MailList& mails);
    /// Returns the message with the given ID, or null if there is none.
    Record get(std::string_view id) override;
    /// Removes a message from memory. Call `save` to persist the change.
    void remove(Record mail) override { assets.Remove(mail->id); }
    void update(Record) override {}
    /// Saves the history. Only the first gift of each message is persisted.
    void save() override;
    void load() override;
    /// Clears the in-memory history. Call `load` before adding messages, or they replace the stored
    /// history.
    void clean() override { assets.Clear(); }
};

}  // namespace ruvo
