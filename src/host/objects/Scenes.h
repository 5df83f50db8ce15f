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
    Scene(std::string name, uint64_t& changes) : name(std::move(name)), changeCount(changes) {}

    const std::string& Name() const { return name; }
    int RootCount() const { return static_cast<int>(roots.size()); }
    Node& Root(int index) const { return *roots.at(static_cast<std::size_t>(index)); }
    /// Finds an object by its path, which starts with a top-level object. Includes inactive
    /// objects. Returns null if there is none.
    Node* Find(std::string_view path) const;

    /// Adds a top-level object. Call its `FinishCreation` once its tree is complete.
    Node& AddPending(std::string nodeName);

    void MarkChanged() { ++changeCount; }

private:
    friend class Node;
    friend class Scenes;

    void DestroyAll();

    std::string name;
    uint64_t& changeCount;
    std::vector<std::unique_ptr<Node>> roots;
};

/// Manages the open scenes.
class Scenes {
public:
    using Builder = std::function<void(Scene&)>;
    /// Called after `OnCreated` of the scene's components, and before their `OnStarted`.
    using OnOpened = std::function<void(Scene&)>;

    Scenes();

    /// Registers a scene. `build` creates its objects whenever the scene is opened.
    void Register(std::string name, Builder build);

    /// Schedules a scene to replace all open ones at the next `OpenPendingScenes`, which runs once
    /// per frame. Objects that survive scene changes are kept.
    void Load(std::string_view name, OnOpened onOpened = {});
    /// Like `Load`, but keeps the other scenes open.
    void LoadAdditive(std::string_view name, OnOpened onOpened = {});
    /// Closes a scene immediately. Does nothing if it is the only one.
    void Close(Scene& scene);
    bool IsLoading() const { return !pendingLoads.empty(); }

    /// The scene in which new objects are created.
    Scene& Active() const { return *active; }
    Scene* Find(std::string_view name) const;
    /// Returns the scene's index in the drawing order. Objects that survive scene changes are drawn
    /// last, on top of all others.
    std::size_t IndexOf(const Scene& scene) const;

    /// Returns the first active object with this name or tag in any scene, or null.
    Node* FindNode(std::string_view name) const;
    Node* FindNodeByTag(std::string_view tag) const;
    /// Finds an active object by its path, which starts with a top-level object of any scene.
    /// Returns null if there is none.
    Node* FindNodeByPath(std::string_view path) const;
    /// Returns the first component of type T, or null. T may be an interface. Only searches active
    /// objects by default.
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
                const std::vector<T*> here = node.GetAll<T>();
                found.insert(found.end(), here.begin(), here.end());
                return false;
            },
            includeInactive);
        return found;
    }

    /// A counter that increases whenever the UI may need to be redrawn: when an object is shown,
    /// hidden or changes its appearance, or when an object with a `Placement` moves.
    uint64_t ChangeCount() const { return changeCount; }

    /// Opens the scenes that were requested before this call.
    void OpenPendingScenes();
    void MakePersistent(Node& root);
    void CloseAll();

private:
    struct LoadRequest {
        std::string name;
        OnOpened onOpened;
        bool closesOthers;
    };

    void QueueLoad(std::string_view name, OnOpened onOpened, bool alone);
    void Open(const LoadRequest& load);
    Node* FindNode(const std::function<bool(Node&)>& accepts, bool includeInactive) const;

    uint64_t changeCount = 0;
    OrderedMap<std::string, Builder> builders;
    std::vector<LoadRequest> pendingLoads;
    /// The first scene contains the objects that survive scene changes.
    std::vector<std::unique_ptr<Scene>> scenes;
    Scene* active;
};

}  // namespace ruvo::host
