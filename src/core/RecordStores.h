#pragma once

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/OrderedMap.h"

/// Small record stores. Derived classes can make them persistent.
namespace ruvo {

/// An insertion-ordered map of records, keyed by string.
template <class T>
class ItemInventory {
public:
    using Record = std::shared_ptr<T>;

    virtual ~ItemInventory() = default;

    /// Adds a record. If the key already exists, keeps the existing record and returns false.
    virtual bool Add(const std::string& key, Record record) {
        return datas.Add(key, std::move(record));
    }
    virtual bool Remove(std::string_view key) { return datas.Remove(key); }

    /// Returns the record with this key, or null if there is none.
    Record Get(std::string_view key) const {
        const Record* found = datas.Find(key);
        return found ? *found : nullptr;
    }
    int Count() const { return static_cast<int>(datas.Count()); }
    std::vector<Record> GetAll() const {
        std::vector<Record> records;
        for (const auto& [key, record] : datas) records.push_back(record);
        return records;
    }
    void Clean() { datas.Clear(); }

protected:
    OrderedMap<std::string, Record> datas;
};

/// Base class for a persistent cache of records, keyed by ID.
template <class T>
class CacheDatabase {
public:
    using Record = std::shared_ptr<T>;

    virtual ~CacheDatabase() = default;

    virtual std::vector<Record> getCachedList() = 0;
    virtual void add(Record asset) = 0;
    virtual Record get(std::string_view id) = 0;
    virtual void remove(Record asset) = 0;
    virtual void update(Record asset) = 0;
    virtual void save() = 0;
    virtual void load() = 0;
    virtual void clean() = 0;

protected:
    OrderedMap<std::string, Record> assets;
};

/// A set of previously seen values. Derived classes can persist it by overriding `save` and `load`.
template <class T>
class HistoryCache {
public:
    virtual ~HistoryCache() = default;

    bool hasHistory(const T& value) const { return cachesList.contains(value); }
    /// Adds a value to the history. Returns false if the history already contains it.
    bool addHistory(const T& value) { return cachesList.insert(value).second; }
    void clear() { cachesList.clear(); }

    virtual void save() {}
    virtual void load() {}

protected:
    std::set<T> cachesList;
};

}  // namespace ruvo
