#include "host/objects/Node.h"

#include <algorithm>
#include <stdexcept>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/objects/Lifecycle.h"
#include "host/objects/Scenes.h"

namespace ruvo::host {

namespace {

void ThrowIfNotMainThread() {
    if (!Application::IsMainThread()) {
        throw std::logic_error("Objects can only be created on the main thread.");
    }
}

/// Returns a snapshot of the list, for loops in which hooks may add or destroy objects. Its
/// pointers stay valid, because destroyed objects are only freed at the end of the frame.
template <class T>
std::vector<T*> GetPointers(const std::vector<std::unique_ptr<T>>& objects) {
    std::vector<T*> pointers;
    for (const auto& object : objects) pointers.push_back(object.get());
    return pointers;
}

}  // namespace

Node::~Node() = default;

Node& CreateNode(std::string name, Node* parent) {
    ThrowIfNotMainThread();
    if (parent) {
        Node& node = parent->AddPendingChild(std::move(name));
        node.FinishCreation();
        return node;
    }
    Node& node = Service<Scenes>().Active().AddPendingNode(std::move(name));
    node.FinishCreation();
    return node;
}

void Node::ThrowIfDestroyed() const {
    if (isDestroyed)
        throw std::logic_error("Can't add anything to \"" + name + "\", because it is destroyed");
}

Node& Node::AddPendingChild(std::string childName) {
    ThrowIfNotMainThread();
    ThrowIfDestroyed();
    auto& child = children.emplace_back(new Node(std::move(childName)));
    child->parent = this;
    child->scene = scene;
    return *child;
}

Component& Node::AddPendingComponent(const ComponentType& type) {
    ThrowIfNotMainThread();
    ThrowIfDestroyed();
    for (const ComponentType* requiredType : type.requiredTypes) {
        if (!PeekComponent(*requiredType)) AddPendingComponent(*requiredType);
    }
    std::unique_ptr<Component> component = type.create();
    if (!component) throw std::logic_error("Can't add " + type.name + ", because it is abstract");
    component->node = this;
    component->type = &type;
    Service<Lifecycle>().Register(*component);
    Component& added = *components.emplace_back(std::move(component));
    try {
        added.OnAdded();
    } catch (...) {
        Service<Lifecycle>().Dismiss(added);
        components.pop_back();
        throw;
    }
    return added;
}

Component* Node::PeekComponent(const ComponentType& type) const {
    const auto found = std::ranges::find_if(components, [&](const auto& component) {
        return component->type == &type || type.isInstance(*component);
    });
    return found == components.end() ? nullptr : found->get();
}

Component& Node::Add(const ComponentType& type) {
    const std::size_t firstNewIndex = components.size();
    Component& added = AddPendingComponent(type);
    std::vector<Component*> newComponents;
    for (std::size_t i = firstNewIndex; i < components.size(); ++i)
        newComponents.push_back(components[i].get());
    for (Component* component : newComponents) component->RunCreationHook();
    for (Component* component : newComponents) component->Refresh();
    return added;
}

void Node::CollectPendingComponents(std::vector<Component*>& pending) const {
    for (const auto& child : children) child->CollectPendingComponents(pending);
    for (const auto& component : components) {
        if (component->creationState == Component::CreationState::Pending)
            pending.push_back(component.get());
    }
}

void Node::FinishCreation() {
    std::vector<Component*> pending;
    CollectPendingComponents(pending);
    UpdateActiveInHierarchy();
    for (Component* component : pending) component->RunCreationHook();
    for (Component* component : pending) component->Refresh();
}

void Node::SetActive(bool value) {
    if (std::exchange(active, value) != value) UpdateActiveInHierarchy();
}

void Node::UpdateActiveInHierarchy() {
    const bool isNowActive = active && (!parent || parent->isActiveInHierarchy) && !isDestroyed;
    if (std::exchange(isActiveInHierarchy, isNowActive) == isNowActive) return;
    MarkChanged();
    for (Component* component : GetPointers(components)) component->Refresh();
    for (Node* child : GetPointers(children)) child->UpdateActiveInHierarchy();
}

void Node::MarkChanged() const {
    scene->MarkChanged();
    if (TransformOverride* const placement = transform.GetOverride()) placement->OnNodeChanged();
}

std::vector<std::unique_ptr<Node>>& Node::Siblings() const {
    return parent ? parent->children : scene->roots;
}

int Node::SiblingIndex() const {
    const auto& siblings = Siblings();
    const auto position = std::find_if(siblings.begin(), siblings.end(),
                                       [&](const auto& other) { return other.get() == this; });
    return static_cast<int>(position - siblings.begin());
}

std::unique_ptr<Node> Node::Detach() {
    MarkChanged();
    auto& siblings = Siblings();
    const auto position = siblings.begin() + SiblingIndex();
    std::unique_ptr<Node> self = std::move(*position);
    siblings.erase(position);
    return self;
}

void Node::SetSiblingIndex(int index) {
    auto& siblings = Siblings();
    const int from = SiblingIndex();
    const int to = std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
    const auto first = siblings.begin();
    if (from < to) {
        std::rotate(first + from, first + from + 1, first + to + 1);
    } else {
        std::rotate(first + to, first + from, first + from + 1);
    }
    MarkChanged();
}

bool Node::IsInSubtreeOf(const Node& other) const {
    return this == &other || (parent && parent->IsInSubtreeOf(other));
}

void Node::SetParent(Node* newParent, bool keepWorldTransform) {
    if (newParent == parent || isDestroyed) return;
    if (newParent && newParent->IsInSubtreeOf(*this)) {
        throw std::invalid_argument("Can't move an object into itself or its descendants");
    }
    if (newParent) newParent->ThrowIfDestroyed();
    const Vector3 position = transform.WorldPosition();
    const Quaternion rotation = transform.WorldRotation();

    std::unique_ptr<Node> self = Detach();
    parent = newParent;
    if (newParent && newParent->scene != scene) SetSceneRecursively(*newParent->scene);
    Siblings().push_back(std::move(self));

    if (keepWorldTransform) {
        transform.SetWorldPosition(position);
        transform.SetWorldRotation(rotation);
    }
    MarkChanged();
    UpdateActiveInHierarchy();
}

void Node::SetSceneRecursively(Scene& newScene) {
    scene = &newScene;
    for (const auto& child : children) child->SetSceneRecursively(newScene);
}

void Node::PersistAcrossScenes() {
    Node* root = this;
    while (root->parent) root = root->parent;
    Service<Scenes>().MakePersistent(*root);
}

Node* Node::Find(std::string_view path) const {
    return FindByPath(children, path);
}

Node* Node::FindByPath(const std::vector<std::unique_ptr<Node>>& nodes, std::string_view path) {
    const std::size_t slash = path.find('/');
    const std::string_view childName = path.substr(0, slash);
    for (const auto& node : nodes) {
        if (node->name != childName) continue;
        return slash == path.npos ? node.get() : node->Find(path.substr(slash + 1));
    }
    return nullptr;
}

void Node::Send(std::string_view message, const std::any& argument) {
    for (Component* component : GetAll<Component>()) {
        try {
            component->OnMessage(message, argument);
        } catch (...) {
            Log::CurrentException(component->Type().name + " failed to handle the message " +
                                  std::string(message));
        }
    }
}

void Node::Destroy() {
    Service<Lifecycle>().DestroyLater(*this);
}

void Node::DestroyImmediate() {
    if (isDestroyed) return;
    TearDown();
    Service<Lifecycle>().FreeLater(Detach());
}

void Node::TearDown() {
    isDestroyed = true;
    UpdateActiveInHierarchy();
    for (Node* child : GetPointers(children)) {
        // A hook may have moved the child to another parent.
        if (child->parent == this) child->TearDown();
    }
    for (Component* component : GetPointers(components)) component->TearDown();
    InvalidateReferences();
}

void Node::CopyInto(Node& copy, CopyMap& copies) const {
    copies[this] = &copy;
    copy.tag = tag;
    copy.layer = layer;
    copy.transform.CopyFrom(transform);
    copy.active = active;
    for (const auto& component : components) {
        Component& componentCopy = copy.AddPendingComponent(*component->type);
        componentCopy.enabled = component->enabled;
        copies[component.get()] = &componentCopy;
    }
    for (const auto& child : children) child->CopyInto(copy.AddPendingChild(child->name), copies);
}

Node& Clone(const Node& original, Node* parent) {
    ThrowIfNotMainThread();
    Node& copy = parent ? parent->AddPendingChild(original.Name())
                        : Service<Scenes>().Active().AddPendingNode(original.Name());
    CopyMap copies;
    original.CopyInto(copy, copies);
    for (const auto& [from, to] : copies) {
        if (const auto* component = dynamic_cast<const Component*>(from)) {
            component->Type().copyFields(*component, static_cast<Component&>(*to), copies);
        }
    }
    copy.FinishCreation();
    return copy;
}

}  // namespace ruvo::host
