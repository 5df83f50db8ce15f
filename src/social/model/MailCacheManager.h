#pragma once

#include "core/RecordStores.h"
#include "social/model/Mail.h"

namespace ruvo {

/// The mails that the player has read, kept in the preferences.
class MailCacheManager : public CacheDatabase<Mail> {
public:
    MailCacheManager() { MailCacheManager::load(); }

    std::vector<Record> getCachedList() override;
    /// A mail that is here already stays as it is.
    void add(Record mail) override { add(MailList{std::move(mail)}); }
    /// Stores only what is new, and all of it at once.
    void add(const MailList& mails);
    /// The mail, or none.
    Record get(std::string_view id) override;
    /// The stored mail goes with the next save.
    void remove(Record mail) override { assets.Remove(mail->id); }
    void update(Record) override {}
    /// Of the gifts only the first is stored.
    void save() override;
    void load() override;
    /// The stored mails stay, and come back with the next load.
    void clean() override { assets.Clear(); }
};

}  // namespace ruvo
