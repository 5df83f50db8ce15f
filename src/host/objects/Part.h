#pragma once

#include <string>
#include <string_view>

#include "host/objects/Node.h"

namespace ruvo::host {

/// Whether a `Part` must exist.
enum class Need { Required, Optional };

/// The common base class of all `Part` types. Tests use it to check for missing parts.
class PartBase {
public:
    PartBase(const PartBase&) = delete;
    PartBase& operator=(const PartBase&) = delete;

    std::string_view Path() const { return path; }
    /// Returns an error message if a required part is missing, otherwise an empty string.
    std::string ValidationError() const;

protected:
    PartBase(Component* owner, std::string_view path, Need need);
    ~PartBase() = default;

    /// Returns the object at `path`, or null.
    Node* FindNode() const;
    virtual std::string TypeName() const = 0;
    virtual bool Exists() const = 0;
    [[noreturn]] void ThrowMissing() const;

private:
    friend class Component;

    Component& owner;
    std::string_view path;
    Need need;
    const PartBase* previousPart;
};

/// A reference to a component (or a `Node`) at a path below its owner's object. The path is looked
/// up on first use:
///
///     Part<Text> title{this, "Bg/Title"};
///
/// Dereferencing a missing part throws an error with its path, so check optional parts first. The
/// path isn't copied, and must outlive the part.
template <class T>
class Part final : public PartBase {
public:
    Part(Component* owner, std::string_view path, Need need = Need::Required)
        : PartBase(owner, path, need) {}

    /// Returns null if the part is missing.
    T* Get() const {
        if (!found) found = LookUp();
        return found.Get();
    }
    T& operator*() const {
        T* const part = Get();
        if (!part) ThrowMissing();
        return *part;
    }
    T* operator->() const { return &**this; }
    explicit operator bool() const { return Get() != nullptr; }

private:
    T* LookUp() const {
        Node* const node = FindNode();
        if constexpr (std::is_same_v<T, Node>) {
            return node;
        } else {
            return node ? node->Get<T>() : nullptr;
        }
    }
    std::string TypeName() const override { return detail::ShortTypeName(typeid(T)); }
    bool Exists() const override { return Get() != nullptr; }

    mutable Ref<T> found;
};

}  // namespace ruvo::host
