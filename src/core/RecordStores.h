#pragma once

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/OrderedMap.h"

/// Base classes for small record stores. Derived classes implement persistence.
namespace ruvo {

/// An insertion-ordered map of records, keyed by string.
template <class T>
class ItemInventory {
public:
    using Record = std::shared_ptr<T>;

    virtual ~ItemInventory() = default;

    /// Returns false if the key already exists, without replacing the record.
    virtual bool Add(const std::string& key, Record v) { return datas.Add(key, std::move(v)); }
    virtual bool Remove(std::string_view key) { return datas.Remove(key); }

    /// Returns null if there is no record with this key.
    Record Get(std::string_view key) const {
        const Record* found = datas.Find(key);
        return found ? *found : nullptr;
    }
    int Count() const { return static_cast<int>(datas.Count()); }
    std::vector<Record> GetAll() const {
        std::vector<Record> all;
        for (const auto& [key, record] : datas) all.push_back(record);
        return all;
    }
    void Clean() { datas.Clear(); }

protected:
    OrderedMap<std::string, Record> datas;
};

/// A persistent cache of records, keyed by ID.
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

/// A set of previously seen values. This base class doesn't save them.
template <class T>
class HistoryCache {
public:
    virtual ~HistoryCache() = default;

    bool hasHistory(const T& v) const { return cachesList.contains(v); }
    /// Returns true if the value is new.
    bool addHistory(const T& t) { return cachesList.insert(t).second; }
    void clear() { cachesList.clear(); }

    virtual void save() {}
    virtual void load() {}

protected:
    std::set<T> cachesList;
};

}  // namespace ruvo
