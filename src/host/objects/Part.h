#pragma once

#include <string>
#include <string_view>

#include "host/objects/Node.h"

namespace ruvo::host {

/// Specifies whether the target of a `Part` must exist.
enum class Presence { Required, Optional };

/// Non-template base class for `Part`.
class PartBase {
public:
    PartBase(const PartBase&) = delete;
    PartBase& operator=(const PartBase&) = delete;

    std::string_view Path() const { return path; }
    /// Returns an error message if the part is required but missing, otherwise an empty string.
    std::string ValidationError() const;

protected:
    PartBase(Component* owner, std::string_view path, Presence presence);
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
    Presence presence;
    const PartBase* previousPart;
};

/// A reference to a component (or a `Node`) at a path below the owner's object. An empty path means
/// that object itself. The path is resolved on first use:
///
///     Part<Text> title{this, "Bg/Title"};
///
/// Dereferencing a missing part throws an error that contains the path, so check optional parts
/// first. The path isn't copied, and must outlive the part.
template <class T>
class Part final : public PartBase {
public:
    Part(Component* owner, std::string_view path, Presence presence = Presence::Required)
        : PartBase(owner, path, presence) {}

    /// Returns the component or `Node`, or null if it doesn't exist.
    T* Get() const {
        if (!cachedTarget) cachedTarget = LookUp();
        return cachedTarget.Get();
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

    mutable Ref<T> cachedTarget;
};

}  // namespace ruvo::host
