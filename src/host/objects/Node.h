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

/// A scene object: a name, a place in the hierarchy, and the components that give it behaviour.
class Node final : public Object {
public:
    ~Node() override;

    const std::string& Name() const { return name; }
    void SetName(std::string value) { name = std::move(value); }

    /// The object's own flag. It is active in the hierarchy when all its parents are too.
    bool IsActive() const { return active; }
    void SetActive(bool value);
    bool IsActiveInHierarchy() const { return activeInHierarchy; }

    Node* Parent() const { return parent; }
    /// None moves the object to the top level of its scene. Its local place stays as it is, unless
    /// `keepWorldPlace`.
    void SetParent(Node* newParent, bool keepWorldPlace = false);
    int ChildCount() const { return static_cast<int>(children.size()); }
    Node& Child(int index) const { return *children.at(static_cast<std::size_t>(index)); }
    int SiblingIndex() const;
    /// Limited to the places that there are.
    void SetSiblingIndex(int index);
    bool IsInside(const Node& other) const;
    Scene& GetScene() const { return *scene; }

    /// The object at a path such as "Bg/Title": each name picks a direct child, inactive ones too.
    Node* Find(std::string_view path) const;

    /// Adds a T with what it requires, and runs the creation hooks.
    template <std::derived_from<Component> T>
    T& Add() {
        return static_cast<T&>(Add(TypeOf<T>()));
    }
    Component& Add(const ComponentType& type);
    /// The first component of a class or an interface, or none.
    template <class T>
    T* Get() const {
        std::size_t place = 0;
        return Next<T>(place);
    }
    /// The same, but leaves a pending creation hook alone.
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
    /// Of this object and all below it, in the order of the hierarchy, inactive ones too.
    template <class T>
    std::vector<T*> GetAllBelow() const {
        std::vector<T*> found;
        CollectBelow(found);
        return found;
    }
    template <class T>
    T* GetBelow() const {
        if (T* found = Get<T>()) return found;
        for (std::size_t i = 0; i < children.size(); ++i) {
            if (T* found = children[i]->GetBelow<T>()) return found;
        }
        return nullptr;
    }
    /// Of this object or the nearest above it.
    template <class T>
    T* GetAbove() const {
        T* found = Get<T>();
        return found || !parent ? found : parent->GetAbove<T>();
    }

    /// Calls the message hook of every component.
    void Send(std::string_view message, const std::any& argument = {});

    /// Tells that something of the object looks different now; see `Scenes::Changes`.
    void MarkChanged() const;

    /// Keeps the whole tree that this object belongs to when another scene is loaded.
    void SurviveSceneChanges();

    /// At the end of the frame, with all children.
    void Destroy();
    /// Now. The memory stays until the frame ends.
    void DestroyImmediate();

    // For those who build a tree from data: parts are added first, then all creation hooks run.
    Node& AddChildPending(std::string name);
    Component& AddPending(const ComponentType& type);
    void FinishCreation();
    /// The component of this class or of one derived from it, or none.
    Component* FindPending(const ComponentType& type) const;

    Transform transform{*this};
    std::string tag;
    std::string layer = "Default";

private:
    friend class Component;
    friend class Scenes;
    friend class Scene;
    friend Node& Clone(const Node& original, Node* parent);

    explicit Node(std::string name) : name(std::move(name)) {}

    /// The component as a T. One whose creation hook is pending is created first.
    template <class T>
    static T* As(Component& component) {
        T* found = dynamic_cast<T*>(&component);
        if (found) component.RunCreationHook();
        return found;
    }
    /// The next T from `place` on, which moves behind it. The creation hooks that run here may add
    /// components and children, and end their own component.
    template <class T>
    T* Next(std::size_t& place) const {
        while (place < components.size()) {
            Component& component = *components[place];
            T* const found = As<T>(component);
            if (place == components.size() || components[place].get() != &component) continue;
            ++place;
            if (found) return found;
        }
        return nullptr;
    }
    template <class T>
    void Collect(std::vector<T*>& found) const {
        std::size_t place = 0;
        while (T* next = Next<T>(place)) found.push_back(next);
    }
    template <class T>
    void CollectBelow(std::vector<T*>& found) const {
        Collect(found);
        for (std::size_t i = 0; i < children.size(); ++i) children[i]->CollectBelow(found);
    }

    /// What goes takes nothing in, since nobody would end that.
    void RefuseWhileLeaving() const;
    static Node* FindAmong(const std::vector<std::unique_ptr<Node>>& nodes, std::string_view path);
    std::vector<std::unique_ptr<Node>>& Siblings() const;
    /// Its place in the hierarchy is free then, and the caller owns it.
    std::unique_ptr<Node> TakeOut();
    void SetSceneBelow(Scene& newScene);
    void RefreshActivity();
    void CollectPending(std::vector<Component*>& pending) const;
    void CopyInto(Node& copy, CopyMap& copies) const;
    void End();

    std::string name;
    Node* parent = nullptr;
    Scene* scene = nullptr;
    std::vector<std::unique_ptr<Node>> children;
    std::vector<std::unique_ptr<Component>> components;
    bool active = true;
    bool activeInHierarchy = false;
    bool leaving = false;
};

/// Makes an object at the top level of the active scene, or below `parent`.
Node& CreateNode(std::string name = "New Object", Node* parent = nullptr);

/// The same with components, whose creation hooks have run when it returns.
template <std::derived_from<Component>... Types>
    requires(sizeof...(Types) > 0)
Node& CreateNode(std::string name, Node* parent = nullptr) {
    Node& node = CreateNode(std::move(name), parent);
    (node.Add<Types>(), ...);
    return node;
}

/// Copies an object with all below it. References inside the tree lead to the copies.
Node& Clone(const Node& original, Node* parent = nullptr);
/// Copies the object of a component, and gives the copy's own.
template <std::derived_from<Component> T>
T& Clone(const T& original, Node* parent = nullptr) {
    return *Clone(original.GetNode(), parent).template Get<T>();
}

}  // namespace ruvo::host
