#pragma once

#include <stdexcept>

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/Application.h"
#include "host/objects/Scenes.h"

namespace ruvo {

/// The base of components of which there is one: `class SoundManager : public
/// SingletonBehaviour<SoundManager>`.
///
/// The first one that the host creates is the instance. Any other is refused: it is destroyed at
/// once, and none of its own hooks runs.
template <class T>
class SingletonBehaviour : public host::Component {
public:
    /// The instance. When there is none, one is made on an object of its own in the active scene;
    /// not while the program closes, that is an error.
    static T& Instance();
    /// The instance, or none; for those who only want to say goodbye to it.
    static T* InstanceIfAny() { return Registered().instance.Get(); }
    /// The instance is forgotten now, and destroyed now or at the end of the frame.
    static void DestroyIfAny(bool immediate = false);

    /// The creation and destruction hooks of the instance.
    virtual void OnInstanceCreated() {}
    virtual void OnInstanceDestroyed() {}

    void OnCreated() final;
    void OnDestroyed() final;

private:
    struct Registration {
        host::Ref<T> instance;
        /// The object that `Instance` made.
        host::Ref<host::Node> container;
    };
    static Registration& Registered() { return Service<Registration>(); }
    bool EnsureSingleInstance();

    bool accepted = false;
};

template <class T>
T& SingletonBehaviour<T>::Instance() {
    Registration& registered = Registered();
    // One whose creation hook is still pending registers when it is found.
    if (!registered.instance) Service<host::Scenes>().template FindComponent<T>();
    if (registered.instance) return *registered.instance;

    const std::string& name = host::TypeOf<T>().name;
    if (!host::Application::IsRunning()) {
        throw std::logic_error(Format("The program closes: {0} is not created any more.", name));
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
    accepted = EnsureSingleInstance();
    if (!accepted) return;
    Registered().instance = static_cast<T*>(this);
    OnInstanceCreated();
}

template <class T>
void SingletonBehaviour<T>::OnDestroyed() {
    if (accepted) OnInstanceDestroyed();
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
