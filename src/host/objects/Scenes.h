#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/OrderedMap.h"
#include "host/objects/Node.h"

namespace ruvo::host {

/// A set of objects that are loaded and destroyed together.
class Scene : public Object {
public:
    Scene(std::string name, uint64_t& contentVersion)
        : name(std::move(name)), contentVersion(contentVersion) {}

    const std::string& Name() const { return name; }
    int RootCount() const { return static_cast<int>(roots.size()); }
    Node& Root(int index) const { return *roots.at(static_cast<std::size_t>(index)); }
    /// Finds an object by its path from the scene root. Includes inactive objects. Returns null if
    /// the path doesn't exist.
    Node* Find(std::string_view path) const;

    /// Adds a root object. Call `FinishCreation` on the object once its children and components
    /// have been added.
    Node& AddPendingNode(std::string nodeName);

    void MarkChanged() { ++contentVersion; }

private:
    friend class Node;
    friend class Scenes;

    void DestroyAll();

    std::string name;
    uint64_t& contentVersion;
    std::vector<std::unique_ptr<Node>> roots;
};

/// Loads and unloads scenes, and finds objects in the loaded scenes.
class Scenes {
public:
    using Builder = std::function<void(Scene&)>;
    /// A callback that runs after the components' `OnCreated` and before their `OnStarted`.
    using OpenedCallback = std::function<void(Scene&)>;

    Scenes();

    /// Registers a scene. `build` creates the scene's objects each time the scene is loaded.
    void Register(std::string name, Builder build);

    /// Queues a scene to replace all loaded scenes in the next `OpenPendingScenes`. Persistent
    /// objects are kept.
    void Load(std::string_view name, OpenedCallback onOpened = {});
    /// Queues a scene to be loaded alongside the current scenes.
    void LoadAdditive(std::string_view name, OpenedCallback onOpened = {});
    /// Unloads a scene immediately. Does nothing if it is the only loaded scene.
    void Close(Scene& scene);
    bool HasPendingLoads() const { return !pendingLoads.empty(); }

    /// Returns the active scene, to which new root objects are added.
    Scene& Active() const { return *active; }
    Scene* Find(std::string_view name) const;
    /// Returns the scene's index in the draw order. Persistent objects have their own scene, which
    /// is drawn on top of all others.
    std::size_t IndexOf(const Scene& scene) const;

    /// Returns the first active object with this name in any scene, or null.
    Node* FindNode(std::string_view name) const;
    /// Returns the first active object with this tag in any scene, or null.
    Node* FindNodeByTag(std::string_view tag) const;
    /// Returns the object at this path from a scene's root, or null if it is missing or inactive.
    Node* FindNodeByPath(std::string_view path) const;
    /// Returns the first component of type T in any scene, or null. T may be an interface.
    template <class T>
    T* FindComponent(bool includeInactive = false) const {
        T* found = nullptr;
        FindNode([&](Node& node) { return (found = node.Get<T>()) != nullptr; }, includeInactive);
        return found;
    }
    template <class T>
    std::vector<T*> FindComponents(bool includeInactive = false) const {
        std::vector<T*> found;
        FindNode(
            [&](Node& node) {
                const std::vector<T*> nodeComponents = node.GetAll<T>();
                found.insert(found.end(), nodeComponents.begin(), nodeComponents.end());
                return false;
            },
            includeInactive);
        return found;
    }

    /// Returns a counter that is incremented whenever the UI may need to be redrawn, e.g. when an
    /// object is shown or a `RectTransform` moves.
    uint64_t ContentVersion() const { return contentVersion; }

    /// Loads all scenes that were queued before this call.
    void OpenPendingScenes();
    void MakePersistent(Node& root);
    void CloseAll();

private:
    struct LoadRequest {
        std::string name;
        OpenedCallback onOpened;
        bool closesOthers;
    };

    void QueueLoad(std::string_view name, OpenedCallback onOpened, bool closesOthers);
    void Open(const LoadRequest& load);
    Node* FindNode(const std::function<bool(Node&)>& predicate, bool includeInactive) const;

    uint64_t contentVersion = 0;
    OrderedMap<std::string, Builder> builders;
    std::vector<LoadRequest> pendingLoads;
    /// The loaded scenes. The first one contains the persistent objects.
    std::vector<std::unique_ptr<Scene>> scenes;
    Scene* active;
};

}  // namespace ruvo::host
