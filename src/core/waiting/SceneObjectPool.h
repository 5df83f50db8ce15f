#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>

#include "core/waiting/EngineObjectPool.h"

namespace ruvo {

/// An interface for components that are notified when their node is rented from or returned to a
/// pool.
class IObjectPoolHandler {
public:
    virtual ~IObjectPoolHandler() = default;
    virtual void OnRent() = 0;
    virtual void OnReturn() = 0;
};

/// A pool of nodes. Returning a node deactivates it and detaches it from its parent. Renting a node
/// activates it unless the template is inactive.
class SceneObjectPool : public AutoInstantiateEngineObjectPool<host::Node> {
    using Base = AutoInstantiateEngineObjectPool<host::Node>;

public:
    using Instantiater = std::function<void(host::Node&)>;
    /// Identifies a shared pool. Often the pool's template.
    using Tag = std::variant<std::string, int32_t, host::Ref<host::Node>>;

    explicit SceneObjectPool(host::Ref<host::Node> template_, Instantiater instantiater = {})
        : Base(std::move(template_)), OnInstantiate(std::move(instantiater)) {}

    /// Returns the shared pool with this tag, or null if there is none.
    static std::shared_ptr<SceneObjectPool> GetPool(const Tag& tag);
    /// Returns the shared pool with this tag. If there is none, creates it from the other
    /// arguments.
    static std::shared_ptr<SceneObjectPool> GetPool(const Tag& tag, host::Ref<host::Node> template_,
                                                    Instantiater instantiater = {});
    static std::shared_ptr<SceneObjectPool> GetPool(const Tag& tag, Instantiater instantiater) {
        return GetPool(tag, nullptr, std::move(instantiater));
    }
    static std::shared_ptr<SceneObjectPool> GetPool(host::Node& template_,
                                                    Instantiater instantiater = {}) {
        return GetPool(&template_, &template_, std::move(instantiater));
    }
    /// Unregisters a shared pool without destroying its objects.
    static void RemovePool(const Tag& tag);
    /// Destroys the objects in all shared pools.
    static void ClearAllPools();
    /// Unregisters all shared pools and destroys their objects.
    static void RemoveAllPools();

    std::optional<host::Ref<host::Node>> TryRent() override;
    /// Returns a node to the pool. Can be called from any thread, but takes effect on the main
    /// thread.
    bool Return(host::Ref<host::Node> object) override;

    /// Called for each new clone of the template.
    Instantiater OnInstantiate;

protected:
    host::Ref<host::Node> Instaniate() override;
};

}  // namespace ruvo
