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

/// A set of objects that come and go together.
class Scene : public Object {
public:
    Scene(std::string name, uint64_t& changes) : name(std::move(name)), changes(changes) {}

    const std::string& Name() const { return name; }
    int RootCount() const { return static_cast<int>(roots.size()); }
    Node& Root(int index) const { return *roots.at(static_cast<std::size_t>(index)); }
    /// The object at a path that begins with a top-level object, inactive ones too.
    Node* Find(std::string_view path) const;

    /// Adds a top-level object whose creation is finished later (see `Node::FinishCreation`).
    Node& AddPending(std::string nodeName);

    void MarkChanged() { ++changes; }

private:
    friend class Node;
    friend class Scenes;

    void DestroyAll();

    std::string name;
    uint64_t& changes;
    std::vector<std::unique_ptr<Node>> roots;
};

/// The open scenes, and how scenes replace each other.
class Scenes {
public:
    using Builder = std::function<void(Scene&)>;
    /// Called after the creation hooks of the scene's objects and before their start hooks.
    using OnOpened = std::function<void(Scene&)>;

    Scenes();

    /// Makes a scene known by its name; `build` creates its objects.
    void Register(std::string name, Builder build);

    /// Opens a scene at its turn in the frame. All others close first, with all objects but those
    /// that survive scene changes.
    void Load(std::string_view name, OnOpened onOpened = {});
    /// Opens a scene on top of the others.
    void LoadOnTop(std::string_view name, OnOpened onOpened = {});
    /// Closes a scene at once. The last one stays.
    void Close(Scene& scene);
    bool IsLoading() const { return !loading.empty(); }

    /// Where new objects are created.
    Scene& Active() const { return *active; }
    Scene* Find(std::string_view name) const;
    /// Its place among the open scenes; what survives scene changes comes last.
    std::size_t PlaceOf(const Scene& scene) const;

    /// The first active object of a name or tag in all scenes, or none.
    Node* FindNode(std::string_view name) const;
    Node* FindTagged(std::string_view tag) const;
    /// The active object at a path that begins with a top-level object of any scene, or none.
    Node* FindPath(std::string_view path) const;
    /// The first component of a class or an interface on an active object.
    template <class T>
    T* FindComponent(bool inactiveToo = false) const {
        T* found = nullptr;
        FindNode([&](Node& node) { return (found = node.Get<T>()) != nullptr; }, inactiveToo);
        return found;
    }
    template <class T>
    std::vector<T*> FindComponents(bool inactiveToo = false) const {
        std::vector<T*> found;
        FindNode(
            [&](Node& node) {
                const std::vector<T*> here = node.GetAll<T>();
                found.insert(found.end(), here.begin(), here.end());
                return false;
            },
            inactiveToo);
        return found;
    }

    /// Grows whenever an object is shown, hidden or looks different, or one moves that has its
    /// place by a rule.
    uint64_t Changes() const { return changes; }

    /// Opens the scenes that were asked for before this call.
    void OpenLoaded();
    void Keep(Node& root);
    void CloseAll();

private:
    struct Loading {
        std::string name;
        OnOpened onOpened;
        bool alone;
    };

    void StartLoading(std::string_view name, OnOpened onOpened, bool alone);
    void Open(const Loading& load);
    Node* FindNode(const std::function<bool(Node&)>& accepts, bool inactiveToo) const;

    uint64_t changes = 0;
    OrderedMap<std::string, Builder> builders;
    std::vector<Loading> loading;
    /// The first one holds what survives scene changes.
    std::vector<std::unique_ptr<Scene>> scenes;
    Scene* active;
};

}  // namespace ruvo::host
