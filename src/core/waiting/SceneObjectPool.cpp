#include "core/waiting/SceneObjectPool.h"

#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>

#include "base/Services.h"

namespace ruvo {

namespace {

/// The shared pools. There are so few that a linear search is enough.
struct Registry {
    using Entry = std::pair<SceneObjectPool::Tag, std::shared_ptr<SceneObjectPool>>;

    auto Find(const SceneObjectPool::Tag& tag) {
        return std::ranges::find(pools, tag, &Entry::first);
    }

    std::mutex mutex;
    std::vector<Entry> pools;
};

}  // namespace

std::shared_ptr<SceneObjectPool> SceneObjectPool::GetPool(const Tag& tag) {
    auto& registry = Service<Registry>();
    std::lock_guard guard(registry.mutex);
    const auto found = registry.Find(tag);
    return found == registry.pools.end() ? nullptr : found->second;
}

std::shared_ptr<SceneObjectPool> SceneObjectPool::GetPool(const Tag& tag,
                                                          host::Ref<host::Node> template_,
                                                          Instantiater instantiater) {
    auto& registry = Service<Registry>();
    std::lock_guard guard(registry.mutex);
    const auto found = registry.Find(tag);
    if (found != registry.pools.end()) return found->second;
    auto pool = std::make_shared<SceneObjectPool>(std::move(template_), std::move(instantiater));
    return registry.pools.emplace_back(tag, std::move(pool)).second;
}

void SceneObjectPool::RemovePool(const Tag& tag) {
    auto& registry = Service<Registry>();
    std::lock_guard guard(registry.mutex);
    std::erase_if(registry.pools, [&](const auto& entry) { return entry.first == tag; });
}

void SceneObjectPool::ClearAllPools() {
    auto& registry = Service<Registry>();
    std::unique_lock guard(registry.mutex);
    const auto currentPools = registry.pools;
    guard.unlock();
    for (const auto& [tag, pool] : currentPools) pool->Clear();
}

void SceneObjectPool::RemoveAllPools() {
    auto& registry = Service<Registry>();
    std::unique_lock guard(registry.mutex);
    const auto removedPools = std::exchange(registry.pools, {});
    guard.unlock();
    for (const auto& [tag, pool] : removedPools) pool->Clear();
}

host::Ref<host::Node> SceneObjectPool::Instaniate() {
    host::Ref<host::Node> copy = Base::Instaniate();
    if (OnInstantiate) OnInstantiate(*copy);
    return copy;
}

std::optional<host::Ref<host::Node>> SceneObjectPool::TryRent() {
    const auto object = Base::TryRent();
    if (!object) return object;
    ThreadHelper::RunInMainThread([object = *object, template_ = Template()] {
        if (!object) return;
        object->SetActive(!template_ || template_->IsActive());
        for (auto* handler : object->GetAll<IObjectPoolHandler>()) handler->OnRent();
    });
    return object;
}

bool SceneObjectPool::Return(host::Ref<host::Node> object) {
    if (!object) return false;
    if (!ThreadHelper::IsInMainThread()) {
        // If the node were pooled immediately, it could be rented before it is deactivated.
        ThreadHelper::RunInMainThread([pool = host::Ref(this), object] {
            if (pool) pool->Return(object);
        });
        return true;
    }
    object->SetActive(false);
    object->SetParent(nullptr);
    for (auto* handler : object->GetAll<IObjectPoolHandler>()) handler->OnReturn();
    return Base::Return(std::move(object));
}

}  // namespace ruvo
