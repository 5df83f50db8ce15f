#include "host/objects/Scenes.h"

#include <algorithm>
#include <stdexcept>

#include "base/Log.h"
#include "base/Services.h"
#include "host/objects/Lifecycle.h"

namespace ruvo::host {

Node* Scene::Find(std::string_view path) const {
    return Node::FindAmong(roots, path);
}

Node& Scene::AddPending(std::string nodeName) {
    auto& root = roots.emplace_back(new Node(std::move(nodeName)));
    root->scene = this;
    return *root;
}

void Scene::DestroyAll() {
    const auto isStaying = [](const auto& root) { return !root->leaving; };
    while (true) {
        const auto last = std::ranges::find_if(roots.rbegin(), roots.rend(), isStaying);
        if (last == roots.rend()) return;
        (*last)->DestroyImmediate();
    }
}

Scenes::Scenes() {
    scenes.push_back(std::make_unique<Scene>("Kept", changes));
    active = scenes.emplace_back(std::make_unique<Scene>("", changes)).get();
}

void Scenes::CloseAll() {
    for (auto scene = scenes.rbegin(); scene != scenes.rend(); ++scene) (*scene)->DestroyAll();
}

void Scenes::Register(std::string name, Builder build) {
    if (!builders.Add(name, std::move(build))) {
        throw std::invalid_argument("There are two scenes named \"" + name + "\".");
    }
}

void Scenes::Load(std::string_view name, OnOpened onOpened) {
    StartLoading(name, std::move(onOpened), true);
}

void Scenes::LoadOnTop(std::string_view name, OnOpened onOpened) {
    StartLoading(name, std::move(onOpened), false);
}

void Scenes::StartLoading(std::string_view name, OnOpened onOpened, bool alone) {
    if (!builders.Contains(name)) {
        throw std::invalid_argument("There is no scene named \"" + std::string(name) + "\".");
    }
    loading.push_back({std::string(name), std::move(onOpened), alone});
}

void Scenes::OpenLoaded() {
    // A scene that is asked for while another opens waits for the next frame.
    for (std::size_t left = loading.size(); left > 0; --left) {
        const Loading load = loading.front();
        Open(load);
    }
}

void Scenes::Open(const Loading& load) {
    if (load.alone) {
        while (scenes.size() > 1) {
            // What its objects' hooks create meanwhile goes with it.
            active = scenes.back().get();
            active->DestroyAll();
            Service<Lifecycle>().Bury(std::move(scenes.back()));
            scenes.pop_back();
        }
    }
    Scene* const before = load.alone ? nullptr : active;
    Scene& scene = *scenes.emplace_back(std::make_unique<Scene>(load.name, changes));
    active = &scene;
    try {
        (*builders.Find(load.name))(scene);
        if (load.onOpened) load.onOpened(scene);
    } catch (...) {
        Log::CurrentException("The scene \"" + load.name + "\" is incomplete");
    }
    if (before) active = before;
    loading.erase(loading.begin());
    Service<Lifecycle>().RunStartHooks();
}

void Scenes::Close(Scene& scene) {
    if (scenes.size() <= 2) return;
    scene.DestroyAll();
    const auto place = std::ranges::find(scenes, &scene, &std::unique_ptr<Scene>::get);
    // It may be one of its own objects that asks for this.
    Service<Lifecycle>().Bury(std::move(*place));
    scenes.erase(place);
    if (active == &scene) active = scenes.back().get();
}

Scene* Scenes::Find(std::string_view name) const {
    for (const auto& scene : scenes) {
        if (scene->Name() == name) return scene.get();
    }
    return nullptr;
}

std::size_t Scenes::PlaceOf(const Scene& scene) const {
    const auto place = std::ranges::find(scenes, &scene, &std::unique_ptr<Scene>::get);
    return place == scenes.begin() ? scenes.size()
                                   : static_cast<std::size_t>(place - scenes.begin());
}

void Scenes::Keep(Node& root) {
    Scene& kept = *scenes.front();
    if (root.scene == &kept) return;
    kept.roots.push_back(root.TakeOut());
    root.SetSceneBelow(kept);
}

Node* Scenes::FindNode(std::string_view name) const {
    return FindNode([&](const Node& node) { return node.Name() == name; }, false);
}

Node* Scenes::FindTagged(std::string_view tag) const {
    return FindNode([&](const Node& node) { return node.tag == tag; }, false);
}

Node* Scenes::FindPath(std::string_view path) const {
    for (const auto& scene : scenes) {
        Node* const found = scene->Find(path);
        if (found && found->IsActiveInHierarchy()) return found;
    }
    return nullptr;
}

namespace {

Node* FindBelow(Node& node, const std::function<bool(Node&)>& accepts, bool inactiveToo) {
    if (!inactiveToo && !node.IsActiveInHierarchy()) return nullptr;
    if (accepts(node)) return &node;
    for (int i = 0; i < node.ChildCount(); ++i) {
        if (Node* found = FindBelow(node.Child(i), accepts, inactiveToo)) return found;
    }
    return nullptr;
}

}  // namespace

Node* Scenes::FindNode(const std::function<bool(Node&)>& accepts, bool inactiveToo) const {
    for (const auto& scene : scenes) {
        for (int i = 0; i < scene->RootCount(); ++i) {
            if (Node* found = FindBelow(scene->Root(i), accepts, inactiveToo)) return found;
        }
    }
    return nullptr;
}

}  // namespace ruvo::host
