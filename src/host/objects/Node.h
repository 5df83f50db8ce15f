#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/objects/Component.h"
#include "host/objects/ComponentType.h"
#include "host/objects/Transform.h"

namespace ruvo::host {

class Scene;

/// A named object in the scene hierarchy. Its components define its behaviour.
class Node final : public Object {
public:
    ~Node() override;

    const std::string& Name() const { return name; }
    void SetName(std::string value) { name = std::move(value); }

    /// Returns the object's own active state, regardless of its ancestors.
    bool IsActive() const { return active; }
    void SetActive(bool value);
    bool IsActiveInHierarchy() const { return isActiveInHierarchy; }

    Node* Parent() const { return parent; }
    /// Reparents the object, or moves it to the scene root if `newParent` is null. If
    /// `keepWorldTransform` is true, the world position and rotation are preserved, otherwise the
    /// local ones.
    void SetParent(Node* newParent, bool keepWorldTransform = false);
    int ChildCount() const { return static_cast<int>(children.size()); }
    Node& Child(int index) const { return *children.at(static_cast<std::size_t>(index)); }
    int SiblingIndex() const;
    /// Sets the object's index among its siblings, clamped to the valid range.
    void SetSiblingIndex(int index);
    bool IsInSubtreeOf(const Node& other) const;
    Scene& GetScene() const { return *scene; }

    /// Finds a descendant by its path relative to this object, e.g. "Bg/Title". Includes inactive
    /// objects. Returns null if the path doesn't exist.
    Node* Find(std::string_view path) const;

    /// Adds a component and any missing components that it depends on, then calls their
    /// `OnCreated`.
    template <std::derived_from<Component> T>
    T& Add() {
        return static_cast<T&>(Add(TypeOf<T>()));
    }
    Component& Add(const ComponentType& type);
    /// Returns the first component of type T, or null. T may be an interface. If the component's
    /// `OnCreated` is still pending, calls it first.
    template <class T>
    T* Get() const {
        std::size_t index = 0;
        return Next<T>(index);
    }
    /// Like `Get`, but never calls `OnCreated`.
    template <class T>
    T* Peek() const {
        for (const auto& component : components) {
            if (T* found = dynamic_cast<T*>(component.get())) return found;
        }
        return nullptr;
    }
    template <std::derived_from<Component> T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> found;
        Collect(found);
        return found;
    }
    /// Returns all components of type T on this object and its descendants, in depth-first order.
    /// Includes inactive components.
    template <class T>
    std::vector<T*> GetAllInChildren() const {
        std::vector<T*> found;
        CollectInChildren(found);
        return found;
    }
    template <class T>
    T* GetInChildren() const {
        if (T* found = Get<T>()) return found;
        for (std::size_t i = 0; i < children.size(); ++i) {
            if (T* found = children[i]->GetInChildren<T>()) return found;
        }
        return nullptr;
    }
    /// Returns the nearest component of type T on this object or its ancestors, or null.
    template <class T>
    T* GetInParents() const {
        T* found = Get<T>();
        return found || !parent ? found : parent->GetInParents<T>();
    }

    /// Calls `OnMessage` on all components of this object.
    void Send(std::string_view message, const std::any& argument = {});

    /// Marks the object as dirty, so that the UI is redrawn.
    void MarkChanged() const;

    /// Keeps the object's entire tree, including its ancestors, alive when another scene is loaded.
    void PersistAcrossScenes();

    /// Destroys the object and its descendants at the end of the frame.
    void Destroy();
    /// Destroys the object immediately, but only frees its memory at the end of the frame.
    void DestroyImmediate();

    // Functions for building an object tree from data. After adding all objects and components,
    // call `FinishCreation`, which calls their `OnCreated`.
    Node& AddPendingChild(std::string name);
    Component& AddPendingComponent(const ComponentType& type);
    void FinishCreation();
    /// Returns the first component of the given type or a derived type, or null. Never calls
    /// `OnCreated`.
    Component* PeekComponent(const ComponentType& type) const;

    Transform transform{*this};
    std::string tag;
    std::string layer = "Default";

private:
    friend class Component;
    friend class Scenes;
    friend class Scene;
    friend Node& Clone(const Node& original, Node* parent);

    explicit Node(std::string name) : name(std::move(name)) {}

    /// Casts a component to T, or returns null if it isn't a T. If the component's `OnCreated` is
    /// still pending, calls it first.
    template <class T>
    static T* As(Component& component) {
        T* found = dynamic_cast<T*>(&component);
        if (found) component.RunCreationHook();
        return found;
    }
    /// Returns the next component of type T at or after `index`, and advances `index` past it.
    /// Returns null if there are no more. If the component's `OnCreated` is still pending, calls it
    /// first. The hook may add components and children, or destroy the component itself.
    template <class T>
    T* Next(std::size_t& index) const {
        while (index < components.size()) {
            Component& component = *components[index];
            T* const found = As<T>(component);
            if (index == components.size() || components[index].get() != &component) continue;
            ++index;
            if (found) return found;
        }
        return nullptr;
    }
    template <class T>
    void Collect(std::vector<T*>& found) const {
        std::size_t index = 0;
        while (T* next = Next<T>(index)) found.push_back(next);
    }
    template <class T>
    void CollectInChildren(std::vector<T*>& found) const {
        Collect(found);
        for (std::size_t i = 0; i < children.size(); ++i) children[i]->CollectInChildren(found);
    }

    /// Throws if the object has been destroyed. Anything added to a destroyed object would never be
    /// destroyed.
    void ThrowIfDestroyed() const;
    static Node* FindByPath(const std::vector<std::unique_ptr<Node>>& nodes, std::string_view path);
    std::vector<std::unique_ptr<Node>>& Siblings() const;
    /// Removes the object from the hierarchy and transfers ownership of it to the caller.
    std::unique_ptr<Node> Detach();
    void SetSceneRecursively(Scene& newScene);
    void UpdateActiveInHierarchy();
    void CollectPendingComponents(std::vector<Component*>& pending) const;
    void CopyInto(Node& copy, CopyMap& copies) const;
    void TearDown();

    std::string name;
    Node* parent = nullptr;
    Scene* scene = nullptr;
    std::vector<std::unique_ptr<Node>> children;
    std::vector<std::unique_ptr<Component>> components;
    bool active = true;
    bool isActiveInHierarchy = false;
    bool isDestroyed = false;
};

/// Creates an object as a child of `parent`, or at the root of the active scene if `parent` is
/// null.
Node& CreateNode(std::string name = "New Object", Node* parent = nullptr);

/// Creates an object with the given components and calls their `OnCreated`.
template <std::derived_from<Component>... Types>
    requires(sizeof...(Types) > 0)
Node& CreateNode(std::string name, Node* parent = nullptr) {
    Node& node = CreateNode(std::move(name), parent);
    (node.Add<Types>(), ...);
    return node;
}

/// Clones an object and its descendants. References within the tree are remapped to the clones.
Node& Clone(const Node& original, Node* parent = nullptr);
/// Clones the object that owns `original` and returns the clone's first component of type T.
template <std::derived_from<Component> T>
T& Clone(const T& original, Node* parent = nullptr) {
    return *Clone(original.GetNode(), parent).template Get<T>();
}

}  // namespace ruvo::host
