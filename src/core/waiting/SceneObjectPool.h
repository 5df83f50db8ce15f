#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>

#include "core/waiting/EngineObjectPool.h"

namespace ruvo {

/// A component that wants to know when its object leaves a pool and comes back.
class IObjectPoolHandler {
public:
    virtual ~IObjectPoolHandler() = default;
    virtual void OnRent() = 0;
    virtual void OnReturn() = 0;
};

/// Pools scene objects. A rented one is active if the template is; a returned one is inactive, at
/// the top level of its scene.
class SceneObjectPool : public AutoInstantiateEngineObjectPool<host::Node> {
    using Base = AutoInstantiateEngineObjectPool<host::Node>;

public:
    using Instantiater = std::function<void(host::Node&)>;
    /// What a shared pool is known by: often its template.
    using Tag = std::variant<std::string, int32_t, host::Ref<host::Node>>;

    explicit SceneObjectPool(host::Ref<host::Node> template_, Instantiater instantiater = {})
        : Base(std::move(template_)), OnInstantiate(std::move(instantiater)) {}

    /// The shared pool, or none.
    static std::shared_ptr<SceneObjectPool> GetPool(const Tag& tag);
    /// The shared pool, made of the other arguments if it doesn't exist yet.
    static std::shared_ptr<SceneObjectPool> GetPool(const Tag& tag, host::Ref<host::Node> template_,
                                                    Instantiater instantiater = {});
    static std::shared_ptr<SceneObjectPool> GetPool(const Tag& tag, Instantiater instantiater) {
        return GetPool(tag, nullptr, std::move(instantiater));
    }
    static std::shared_ptr<SceneObjectPool> GetPool(host::Node& template_,
                                                    Instantiater instantiater = {}) {
        return GetPool(&template_, &template_, std::move(instantiater));
    }
    /// From now on the pool is not shared. Its objects stay.
    static void RemovePool(const Tag& tag);
    /// Destroys what all shared pools hold.
    static void ClearAllPools();
    static void RemoveAllPools();

    std::optional<host::Ref<host::Node>> TryRent() override;
    /// From another thread the object is back in the next frame.
    bool Return(host::Ref<host::Node> object) override;

    /// Called with each new copy of the template.
    Instantiater OnInstantiate;

protected:
    host::Ref<host::Node> Instaniate() override;
};

}  // namespace ruvo
