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

/// Pools what the host owns: scene objects and components. One that was destroyed meanwhile is left
/// out.
template <std::derived_from<host::Object> TObject>
class EngineObjectPool : public LIFOObjectPool<host::Ref<TObject>> {
    using Base = LIFOObjectPool<host::Ref<TObject>>;

public:
    /// Destroyed objects don't count.
    int Count() const override {
        std::lock_guard guard(this->lock);
        return static_cast<int>(std::ranges::count_if(
            this->store.entries, [](const auto& object) { return static_cast<bool>(object); }));
    }
    /// The entries, those of destroyed objects included.
    int StackCount() const { return Base::Count(); }

    std::optional<host::Ref<TObject>> TryRent() override {
        auto object = Base::TryRent();
        while (object && !*object) object = Base::TryRent();
        return object;
    }
    bool Return(host::Ref<TObject> object) override {
        return object && Base::Return(std::move(object));
    }
    /// Destroys the pooled objects; from another thread in the next frame.
    void Clear() override {
        std::unique_lock guard(this->lock);
        auto dropped = std::exchange(this->store.entries, {});
        guard.unlock();
        ThreadHelper::RunInMainThread(&DestroyAll, std::move(dropped));
    }

    /// At the end of the frame, or at once when the program closes.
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

/// Copies a template when it is empty, if it has one. A rent that may have to do so is for the main
/// thread.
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
        host::Ref<TObject> copy = Instaniate();
        return copy ? std::optional(std::move(copy)) : std::nullopt;
    }

    using Base::PreInitialize;
    /// Fills the pool with copies; from another thread in the next frame.
    void PreInitialize(int count) {
        if (!template_) {
            throw std::logic_error("Template is not defined, unable to pre initialize");
        }
        ThreadHelper::RunInMainThread([pool = host::Ref(this), count] {
            if (pool) pool->PreInitialize(count, [&] { return pool->Instaniate(); });
        });
    }

protected:
    /// A new copy of the template; of a component, that on a copy of its object.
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
