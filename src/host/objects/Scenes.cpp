#include "host/objects/Scenes.h"

#include <algorithm>
#include <stdexcept>

#include "base/Log.h"
#include "base/Services.h"
#include "host/objects/Lifecycle.h"

namespace ruvo::host {

Node* Scene::Find(std::string_view path) const {
    return Node::FindByPath(roots, path);
}

Node& Scene::AddPendingNode(std::string nodeName) {
    auto& root = roots.emplace_back(new Node(std::move(nodeName)));
    root->scene = this;
    return *root;
}

void Scene::DestroyAll() {
    const auto isAlive = [](const auto& root) { return !root->isDestroyed; };
    while (true) {
        const auto last = std::ranges::find_if(roots.rbegin(), roots.rend(), isAlive);
        if (last == roots.rend()) return;
        (*last)->DestroyImmediate();
    }
}

Scenes::Scenes() {
    scenes.push_back(std::make_unique<Scene>("Kept", contentVersion));
    active = scenes.emplace_back(std::make_unique<Scene>("", contentVersion)).get();
}

void Scenes::CloseAll() {
    for (auto scene = scenes.rbegin(); scene != scenes.rend(); ++scene) (*scene)->DestroyAll();
}

void Scenes::Register(std::string name, Builder build) {
    if (!builders.Add(name, std::move(build))) {
        throw std::invalid_argument("Two scenes are named \"" + name + "\"");
    }
}

void Scenes::Load(std::string_view name, OpenedCallback onOpened) {
    QueueLoad(name, std::move(onOpened), true);
}

void Scenes::LoadAdditive(std::string_view name, OpenedCallback onOpened) {
    QueueLoad(name, std::move(onOpened), false);
}

void Scenes::QueueLoad(std::string_view name, OpenedCallback onOpened, bool closesOthers) {
    if (!builders.Contains(name)) {
        throw std::invalid_argument("Unknown scene: \"" + std::string(name) + "\"");
    }
    pendingLoads.push_back({std::string(name), std::move(onOpened), closesOthers});
}

void Scenes::OpenPendingScenes() {
    // Scenes that are requested while another one opens are deferred to the next frame.
    for (std::size_t left = pendingLoads.size(); left > 0; --left) {
        const LoadRequest load = pendingLoads.front();
        Open(load);
    }
}

void Scenes::Open(const LoadRequest& load) {
    if (load.closesOthers) {
        while (scenes.size() > 1) {
            // Objects that hooks create in the meantime are added to this scene and destroyed with
            // it.
            active = scenes.back().get();
            active->DestroyAll();
            Service<Lifecycle>().FreeLater(std::move(scenes.back()));
            scenes.pop_back();
        }
    }
    Scene* const previousScene = load.closesOthers ? nullptr : active;
    Scene& scene = *scenes.emplace_back(std::make_unique<Scene>(load.name, contentVersion));
    active = &scene;
    try {
        (*builders.Find(load.name))(scene);
        if (load.onOpened) load.onOpened(scene);
    } catch (...) {
        Log::CurrentException("Creating the scene \"" + load.name + "\" failed");
    }
    if (previousScene) active = previousScene;
    pendingLoads.erase(pendingLoads.begin());
    Service<Lifecycle>().RunStartHooks();
}

void Scenes::Close(Scene& scene) {
    if (scenes.size() <= 2) return;
    scene.DestroyAll();
    const auto position = std::ranges::find(scenes, &scene, &std::unique_ptr<Scene>::get);
    // Frees the scene later, because the caller may be one of its objects.
    Service<Lifecycle>().FreeLater(std::move(*position));
    scenes.erase(position);
    if (active == &scene) active = scenes.back().get();
}

Scene* Scenes::Find(std::string_view name) const {
    for (const auto& scene : scenes) {
        if (scene->Name() == name) return scene.get();
    }
    return nullptr;
}

std::size_t Scenes::IndexOf(const Scene& scene) const {
    const auto position = std::ranges::find(scenes, &scene, &std::unique_ptr<Scene>::get);
    return position == scenes.begin() ? scenes.size()
                                      : static_cast<std::size_t>(position - scenes.begin());
}

void Scenes::MakePersistent(Node& root) {
    Scene& persistentScene = *scenes.front();
    if (root.scene == &persistentScene) return;
    persistentScene.roots.push_back(root.Detach());
    root.SetSceneRecursively(persistentScene);
}

Node* Scenes::FindNode(std::string_view name) const {
    return FindNode([&](const Node& node) { return node.Name() == name; }, false);
}

Node* Scenes::FindNodeByTag(std::string_view tag) const {
    return FindNode([&](const Node& node) { return node.tag == tag; }, false);
}

Node* Scenes::FindNodeByPath(std::string_view path) const {
    for (const auto& scene : scenes) {
        Node* const found = scene->Find(path);
        if (found && found->IsActiveInHierarchy()) return found;
    }
    return nullptr;
}

namespace {

Node* FindInTree(Node& node, const std::function<bool(Node&)>& predicate, bool includeInactive) {
    if (!includeInactive && !node.IsActiveInHierarchy()) return nullptr;
    if (predicate(node)) return &node;
    for (int i = 0; i < node.ChildCount(); ++i) {
        if (Node* found = FindInTree(node.Child(i), predicate, includeInactive)) return found;
    }
    return nullptr;
}

}  // namespace

Node* Scenes::FindNode(const std::function<bool(Node&)>& predicate, bool includeInactive) const {
    for (const auto& scene : scenes) {
        for (int i = 0; i < scene->RootCount(); ++i) {
            if (Node* found = FindInTree(scene->Root(i), predicate, includeInactive)) return found;
        }
    }
    return nullptr;
}

}  // namespace ruvo::host
