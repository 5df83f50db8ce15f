#include "ui/screens/SceneManager.h"

#include <algorithm>

#include "definitions/def/Screens.h"
#include "host/device/Assets.h"
#include "host/objects/Templates.h"
#include "host/render/UnusedSprites.h"
#include "host/ui/EventSystem.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

bool IsKnown(std::string_view scene) {
    const bool isKnown = Service<host::Templates>().Exists("Scenes/" + std::string(scene));
    if (!isKnown) Log::Error("There is no scene \"" + std::string(scene) + "\"");
    return isKnown;
}

/// The usual sign would go as soon as the server says anything, and nothing below a film hears the
/// player from the moment when it is on its way.
host::Ref<HUD> ShowFilmSign() {
    auto* const sign = dynamic_cast<LoadingHUD*>(
        HUDController::createHUD("", "", Def::LoadingHUD, HUD::HUDType::kConfirm));
    if (!sign) return {};
    constexpr int32_t belowFilms = 400;
    sign->GetNode().Get<host::Canvas>()->SetSortingLayer("Top");
    sign->ChangeSortingOrder(belowFilms);
    host::EventSystem::Current().PutInFront(sign->GetNode());
    // What the film tells of may have gone from the screen already.
    sign->ShowAtOnce();
    return sign;
}

/// From all that lies below the scene, whose picture takes the touches.
void TakeKeys(const WufScene* scene) {
    const auto* const canvas = scene ? scene->GetNode().GetBelow<host::Canvas>() : nullptr;
    if (canvas) host::EventSystem::Current().PutInFront(canvas->GetNode());
}

void LogStep(std::string_view step, std::string_view scene) {
    Log::Info(Format("[{0} / {1}] {2}", "SceneManager", step, scene));
}

}  // namespace

void SceneManager::OnInstanceCreated() {
    GetNode().SetName("SceneManager");
    GetNode().SurviveSceneChanges();
}

std::string SceneManager::getCurrentSceneName() const {
    return scenesList.empty() ? "" : scenesList.back();
}

void SceneManager::replaceScene(std::string_view scenepath, Dictionary data) {
    if (scenepath.empty() || !MayLeave() || scenepath == getCurrentSceneName()) return;
    if (!IsKnown(scenepath)) return;
    scenesList.emplace_back(scenepath);
    Start(PushScene(scenesList.back(), std::move(data)));
}

void SceneManager::backScene(Dictionary data) {
    if (!MayLeave() || scenesList.size() < 2) return;
    scenesList.pop_back();
    Start(PushScene(scenesList.back(), std::move(data)));
}

void SceneManager::pushCutScene(std::string_view name, Dictionary data,
                                std::function<void(bool)> onLoaded) {
    if (IsOnTheWay() || !IsKnown(name)) {
        if (onLoaded) onLoaded(false);
        return;
    }
    Start(PushOnTop(std::string(name), std::move(data), std::move(onLoaded)));
}

void SceneManager::UnloadScene(std::string_view name) {
    auto& scenes = Service<host::Scenes>();
    if (host::Scene* const scene = scenes.Find(name)) scenes.Close(*scene);
}

host::Routine SceneManager::PushScene(std::string name, Dictionary data) {
    isLoadingScene = true;
    co_await Load("Loading", Place::OnTop, TakeKeys);
    LogStep("pushScene", name);
    // Real time, so that a paused game can be left.
    co_await host::RealSeconds(1);
    co_await Load(name, Place::Alone, [&](WufScene* scene) {
        isLoadingScene = false;
        currentScene = scene;
        if (scene) scene->onSceneLoaded(data);
    });
    LogStep("pushSceneEnd", name);
    if (!currentScene) Recover(name, std::move(data));
    host::ForgetUnusedSprites();
}

void SceneManager::Recover(const std::string& name, Dictionary data) {
    if (!MayLeave()) return;
    // A download may have brought something that can't be used.
    Service<host::Assets>().PreferOwn();
    if (Service<host::Templates>().ForgetChanged()) {
        Log::Warning("The scene is tried again with the program's own files.");
        Start(PushScene(name, std::move(data)));
        return;
    }
    // From the title everything can begin afresh.
    constexpr std::string_view title = "MainGameStart";
    if (name != title) replaceScene(title);
}

host::Routine SceneManager::PushOnTop(std::string name, Dictionary data,
                                      std::function<void(bool)> onLoaded) {
    isLoadingCutScene = true;
    const host::Ref<HUD> sign = ShowFilmSign();
    co_await host::RealSeconds(1);
    bool isOpen = false;
    const auto finish = [&](WufScene* scene) {
        isLoadingCutScene = false;
        if (sign) sign->Dismiss();
        if (!scene || isLoadingScene) return;
        std::erase(cutScenes, nullptr);
        cutScenes.emplace_back(scene);
        TakeKeys(scene);
        scene->onSceneLoaded(data);
        isOpen = true;
    };
    if (isLoadingScene) {
        finish(nullptr);
    } else {
        co_await Load(name, Place::OnTop, finish);
        if (!isOpen) UnloadScene(name);
    }
    if (onLoaded) onLoaded(isOpen);
}

bool SceneManager::IsOnTheWay() const {
    return IsLoading() || (currentScene && currentScene->IsPassage());
}

bool SceneManager::HasCutScene() const {
    return std::ranges::any_of(cutScenes, [](const auto& scene) { return bool(scene); });
}

host::Routine SceneManager::Load(std::string name, Place place, OnSceneLoadComplete onComplete) {
    bool isOver = false;
    const auto finish = [&](WufScene* scene) {
        isOver = true;
        if (!scene) Log::Error("The scene \"" + name + "\" has failed");
        if (!onComplete) return;
        isHandingOver = true;
        try {
            onComplete(scene);
        } catch (...) {
            Log::CurrentException("The scene \"" + name + "\" refuses what it was given");
        }
        isHandingOver = false;
    };
    try {
        Open(name, place, [&](const host::Scene& scene) {
            const host::Node* const top = scene.Find(name);
            WufScene* const made = top ? top->Get<WufScene>() : nullptr;
            // One that is incomplete is off, and leads nowhere.
            finish(made && made->IsEnabled() ? made : nullptr);
        });
    } catch (...) {
        Log::CurrentException("The scene \"" + name + "\" is not loaded");
    }
    co_await host::Until([&] { return isOver || !Service<host::Scenes>().IsLoading(); });
    if (!isOver) finish(nullptr);
}

void SceneManager::Open(const std::string& name, Place place, host::Scenes::OnOpened onOpened) {
    auto& scenes = Service<host::Scenes>();
    if (known.insert(name).second) {
        scenes.Register(
            name, [path = "Scenes/" + name](host::Scene&) { host::CreateFromTemplate(path); });
    }
    if (place == Place::Alone) {
        scenes.Load(name, std::move(onOpened));
    } else {
        scenes.LoadOnTop(name, std::move(onOpened));
    }
}

void OpenScreen(std::string_view name, const Dictionary& data) {
    if (WufScene* const scene = SceneManager::Instance().getScene()) {
        scene->GetUIHolder().Push(name, data);
    }
}

}  // namespace ruvo
