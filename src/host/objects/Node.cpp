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
std::vector<T*> GetPointers(const std::vector<std::unique_ptr<T>>& owned) {
    std::vector<T*> present;
    for (const auto& one : owned) present.push_back(one.get());
    return present;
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
    Node& node = Service<Scenes>().Active().AddPending(std::move(name));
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

Component& Node::AddPending(const ComponentType& type) {
    ThrowIfNotMainThread();
    ThrowIfDestroyed();
    for (const ComponentType* needed : type.required) {
        if (!PeekComponent(*needed)) AddPending(*needed);
    }
    std::unique_ptr<Component> made = type.create();
    if (!made) throw std::logic_error("Can't add " + type.name + ", because it is abstract");
    made->node = this;
    made->type = &type;
    Service<Lifecycle>().Register(*made);
    Component& added = *components.emplace_back(std::move(made));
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
        return component->type == &type || type.matches(*component);
    });
    return found == components.end() ? nullptr : found->get();
}

Component& Node::Add(const ComponentType& type) {
    const std::size_t before = components.size();
    Component& added = AddPending(type);
    std::vector<Component*> fresh;
    for (std::size_t i = before; i < components.size(); ++i) fresh.push_back(components[i].get());
    for (Component* component : fresh) component->RunCreationHook();
    for (Component* component : fresh) component->Refresh();
    return added;
}

void Node::CollectPending(std::vector<Component*>& pending) const {
    for (const auto& child : children) child->CollectPending(pending);
    for (const auto& component : components) {
        if (component->creation == Component::Creation::Pending) pending.push_back(component.get());
    }
}

void Node::FinishCreation() {
    std::vector<Component*> pending;
    CollectPending(pending);
    RefreshActivity();
    for (Component* component : pending) component->RunCreationHook();
    for (Component* component : pending) component->Refresh();
}

void Node::SetActive(bool value) {
    if (std::exchange(active, value) != value) RefreshActivity();
}

void Node::RefreshActivity() {
    const bool now = active && (!parent || parent->activeInHierarchy) && !isDestroyed;
    if (std::exchange(activeInHierarchy, now) == now) return;
    MarkChanged();
    for (Component* component : GetPointers(components)) component->Refresh();
    for (Node* child : GetPointers(children)) child->RefreshActivity();
}

void Node::MarkChanged() const {
    scene->MarkChanged();
    if (Placement* const placement = transform.GetPlacement()) placement->OnNodeChanged();
}

std::vector<std::unique_ptr<Node>>& Node::Siblings() const {
    return parent ? parent->children : scene->roots;
}

int Node::SiblingIndex() const {
    const auto& siblings = Siblings();
    const auto place = std::find_if(siblings.begin(), siblings.end(),
                                    [&](const auto& other) { return other.get() == this; });
    return static_cast<int>(place - siblings.begin());
}

std::unique_ptr<Node> Node::Detach() {
    MarkChanged();
    auto& siblings = Siblings();
    const auto place = siblings.begin() + SiblingIndex();
    std::unique_ptr<Node> self = std::move(*place);
    siblings.erase(place);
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

bool Node::IsInside(const Node& other) const {
    return this == &other || (parent && parent->IsInside(other));
}

void Node::SetParent(Node* newParent, bool keepWorldTransform) {
    if (newParent == parent || isDestroyed) return;
    if (newParent && newParent->IsInside(*this)) {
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
    RefreshActivity();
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
    return FindAmong(children, path);
}

Node* Node::FindAmong(const std::vector<std::unique_ptr<Node>>& nodes, std::string_view path) {
    const std::size_t slash = path.find('/');
    const std::string_view wanted = path.substr(0, slash);
    for (const auto& node : nodes) {
        if (node->name != wanted) continue;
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
    RefreshActivity();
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
        Component& twin = copy.AddPending(*component->type);
        twin.enabled = component->enabled;
        copies[component.get()] = &twin;
    }
    for (const auto& child : children) child->CopyInto(copy.AddPendingChild(child->name), copies);
}

Node& Clone(const Node& original, Node* parent) {
    ThrowIfNotMainThread();
    Node& copy = parent ? parent->AddPendingChild(original.Name())
                        : Service<Scenes>().Active().AddPending(original.Name());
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
