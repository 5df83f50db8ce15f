#pragma once

#include <string>
#include <string_view>

#include "host/objects/Node.h"

namespace ruvo::host {

/// Whether an object may lack a part.
enum class Need { Required, Optional };

/// What all parts have in common, so that a test can look for every one of them.
class PartBase {
public:
    PartBase(const PartBase&) = delete;
    PartBase& operator=(const PartBase&) = delete;

    std::string_view Path() const { return path; }
    /// What is missing, in a sentence; empty when all is well.
    std::string Problem() const;

protected:
    PartBase(Component* owner, std::string_view path, Need need);
    ~PartBase() = default;

    /// The object at the path, or none.
    Node* FindNode() const;
    virtual std::string TypeName() const = 0;
    virtual bool IsThere() const = 0;
    [[noreturn]] void Fail() const;

private:
    friend class Component;

    Component& owner;
    std::string_view path;
    Need need;
    const PartBase* before;
};

/// A component (or the `Node`) at a path below its owner's object, found at its first use:
///
///     Part<Text> title{this, "Bg/Title"};
///
/// Using one that is missing is an error that tells its path; an optional one is tested first. The
/// path is not copied, and has to outlast the part.
template <class T>
class Part final : public PartBase {
public:
    Part(Component* owner, std::string_view path, Need need = Need::Required)
        : PartBase(owner, path, need) {}

    /// None when it is missing.
    T* Get() const {
        if (!found) found = Look();
        return found.Get();
    }
    T& operator*() const {
        T* const part = Get();
        if (!part) Fail();
        return *part;
    }
    T* operator->() const { return &**this; }
    explicit operator bool() const { return Get() != nullptr; }

private:
    T* Look() const {
        Node* const node = FindNode();
        if constexpr (std::is_same_v<T, Node>) {
            return node;
        } else {
            return node ? node->Get<T>() : nullptr;
        }
    }
    std::string TypeName() const override { return detail::ShortTypeName(typeid(T)); }
    bool IsThere() const override { return Get() != nullptr; }

    mutable Ref<T> found;
};

}  // namespace ruvo::host
