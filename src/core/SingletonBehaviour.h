#pragma once

#include <stdexcept>

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/Application.h"
#include "host/objects/Scenes.h"

namespace ruvo {

/// A CRTP base class for singleton components.
///
/// The first component of the class becomes the instance. Any duplicates are destroyed immediately,
/// before any of the derived class's hooks except `OnAdded` run.
template <class T>
class SingletonBehaviour : public host::Component {
public:
    /// Returns the instance, creating it in the active scene if necessary. Throws std::logic_error
    /// if there is no instance and the application is shutting down.
    static T& Instance();
    /// Returns the instance, or null if there is none.
    static T* TryGetInstance() { return Registered().instance.Get(); }
    /// Unregisters and destroys the instance, if any. Destruction is deferred to the end of the
    /// frame unless `immediate` is true.
    static void DestroyIfAny(bool immediate = false);

    /// Called when the component becomes the instance. Override this instead of `OnCreated`.
    virtual void OnInstanceCreated() {}
    /// Called when the instance is destroyed. Override this instead of `OnDestroyed`.
    virtual void OnInstanceDestroyed() {}

    void OnCreated() final;
    void OnDestroyed() final;

private:
    struct Registration {
        host::Ref<T> instance;
        /// The node created by `Instance` to hold the component.
        host::Ref<host::Node> container;
    };
    static Registration& Registered() { return Service<Registration>(); }
    bool EnsureSingleInstance();

    bool isInstance = false;
};

template <class T>
T& SingletonBehaviour<T>::Instance() {
    Registration& registered = Registered();
    // `FindComponent` runs a pending `OnCreated`, which registers the instance.
    if (!registered.instance) Service<host::Scenes>().template FindComponent<T>();
    if (registered.instance) return *registered.instance;

    const std::string& name = host::TypeOf<T>().name;
    if (!host::Application::IsRunning()) {
        throw std::logic_error(Format("Can't create {0} while the program is closing", name));
    }
    if (!registered.container) {
        registered.container = &host::CreateNode(Format("[Singleton] {0}", name));
    }
    registered.container->template Add<T>();
    if (!registered.instance) throw std::logic_error("Failed to create a new container.");
    return *registered.instance;
}

template <class T>
void SingletonBehaviour<T>::DestroyIfAny(bool immediate) {
    const host::Ref<T> instance = std::exchange(Registered().instance, nullptr);
    if (!instance) return;
    if (immediate) {
        instance->DestroyImmediate();
    } else {
        instance->Destroy();
    }
}

template <class T>
void SingletonBehaviour<T>::OnCreated() {
    isInstance = EnsureSingleInstance();
    if (!isInstance) return;
    Registered().instance = static_cast<T*>(this);
    OnInstanceCreated();
}

template <class T>
void SingletonBehaviour<T>::OnDestroyed() {
    if (isInstance) OnInstanceDestroyed();
}

template <class T>
bool SingletonBehaviour<T>::EnsureSingleInstance() {
    if (!Registered().instance) return true;
    Log::Error(
        Format("Already initialized an instance of <{0}>.\n"
               "Removing duplicate created instance... (on \"{1}\")",
               host::TypeOf<T>().name, GetNode().Name()));
    DestroyImmediate();
    return false;
}

}  // namespace ruvo
