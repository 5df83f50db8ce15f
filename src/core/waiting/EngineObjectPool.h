#pragma once

#include <algorithm>
#include <concepts>
#include <functional>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "core/ThreadHelper.h"
#include "core/waiting/ObjectPools.h"
#include "host/Application.h"
#include "host/objects/Node.h"

namespace ruvo {

/// A LIFO pool of nodes or components. Skips objects that were destroyed while pooled.
template <std::derived_from<host::Object> TObject>
class EngineObjectPool : public LIFOObjectPool<host::Ref<TObject>> {
    using Base = LIFOObjectPool<host::Ref<TObject>>;

public:
    /// Returns the number of pooled objects, excluding destroyed ones.
    int Count() const override {
        std::lock_guard guard(this->mutex);
        return static_cast<int>(std::ranges::count_if(
            this->store.entries, [](const auto& object) { return static_cast<bool>(object); }));
    }
    /// Returns the number of pooled objects, including destroyed ones.
    int StackCount() const { return Base::Count(); }

    std::optional<host::Ref<TObject>> TryRent() override {
        auto object = Base::TryRent();
        while (object && !*object) object = Base::TryRent();
        return object;
    }
    bool Return(host::Ref<TObject> object) override {
        return object && Base::Return(std::move(object));
    }
    /// Empties the pool and destroys its objects. Calls from other threads defer the destruction to
    /// the main thread.
    void Clear() override {
        std::unique_lock guard(this->mutex);
        auto removedObjects = std::exchange(this->store.entries, {});
        guard.unlock();
        ThreadHelper::RunInMainThread(&DestroyAll, std::move(removedObjects));
    }

    /// Destroys the objects at the end of the frame, or immediately if the application is shutting
    /// down.
    static void DestroyAll(const std::vector<host::Ref<TObject>>& objects) {
        for (const auto& object : objects) {
            if (!object) continue;
            if (host::Application::IsRunning()) {
                object->Destroy();
            } else {
                object->DestroyImmediate();
            }
        }
    }
};

/// A pool that clones its template when empty. Only the main thread may rent from an empty pool.
template <std::derived_from<host::Object> TObject>
class AutoInstantiateEngineObjectPool : public EngineObjectPool<TObject>, public host::Object {
    using Base = EngineObjectPool<TObject>;

public:
    explicit AutoInstantiateEngineObjectPool(host::Ref<TObject> template_)
        : template_(std::move(template_)) {}

    const host::Ref<TObject>& Template() const { return template_; }

    std::optional<host::Ref<TObject>> TryRent() override {
        auto object = Base::TryRent();
        if (object || !template_) return object;
        host::Ref<TObject> clone = Instaniate();
        return clone ? std::optional(std::move(clone)) : std::nullopt;
    }

    using Base::PreInitialize;
    /// Adds `count` clones of the template to the pool. Calls from other threads are deferred to
    /// the main thread. Throws std::logic_error if there is no template.
    void PreInitialize(int count) {
        if (!template_) {
            throw std::logic_error("Template is not defined, unable to pre initialize");
        }
        ThreadHelper::RunInMainThread([pool = host::Ref(this), count] {
            if (pool) pool->PreInitialize(count, [&] { return pool->Instaniate(); });
        });
    }

protected:
    /// Returns a new clone of the template. A component is cloned together with its node.
    virtual host::Ref<TObject> Instaniate() {
        if constexpr (std::same_as<TObject, host::Node>) {
            return &host::Clone(*template_);
        } else {
            return host::Clone(template_->GetNode()).template Get<TObject>();
        }
    }

private:
    const host::Ref<TObject> template_;
};

}  // namespace ruvo
