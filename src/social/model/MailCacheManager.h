#pragma once

#include "core/RecordStores.h"
#include "social/model/Mail.h"

namespace ruvo {

/// The history of read mail, stored in the preferences.
class MailCacheManager : public CacheDatabase<Mail> {
public:
    MailCacheManager() { MailCacheManager::load(); }

    std::vector<Record> getCachedList() override;
    /// Does nothing if the mail is already stored.
    void add(Record mail) override { add(MailList{std::move(mail)}); }
    /// Stores all new mail, but saves the preferences only once.
    void add(const MailList& mails);
    /// Returns null if the ID is unknown.
    Record get(std::string_view id) override;
    /// Removes the mail from memory. It remains in the preferences until the next `save`.
    void remove(Record mail) override { assets.Remove(mail->id); }
    void update(Record) override {}
    /// Saves all mail, but only the first gift of each.
    void save() override;
    void load() override;
    /// Clears the history in memory. The next `load` restores it.
    void clean() override { assets.Clear(); }
};

}  // namespace ruvo
