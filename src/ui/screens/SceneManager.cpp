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

bool SceneExists(std::string_view scene) {
    const bool isKnown = Service<host::Templates>().Exists("Scenes/" + std::string(scene));
    if (!isKnown) Log::Error("Unknown scene: \"" + std::string(scene) + "\"");
    return isKnown;
}

/// Shows a loading indicator that blocks input until the cutscene is open. The shared one from
/// `createLoadingHUD` isn't suitable, because any server response may dismiss it.
host::Ref<HUD> ShowCutsceneLoading() {
    auto* const loadingHud = dynamic_cast<LoadingHUD*>(
        HUDController::createHUD("", "", Def::LoadingHUD, HUD::HUDType::kConfirm));
    if (!loadingHud) return {};
    constexpr int32_t sortingOrder = 400;
    loadingHud->GetNode().Get<host::Canvas>()->SetSortingLayer("Top");
    loadingHud->ChangeSortingOrder(sortingOrder);
    host::EventSystem::Current().PushFocusLayer(loadingHud->GetNode());
    // Skips the usual delay, because the object that the cutscene is about may already be gone from
    // the screen.
    loadingHud->ShowImmediately();
    return loadingHud;
}

/// Gives the scene keyboard focus, so that nothing below it receives key presses. Its background
/// already blocks touches.
void FocusScene(const WufScene* scene) {
    const auto* const canvas = scene ? scene->GetNode().GetInChildren<host::Canvas>() : nullptr;
    if (canvas) host::EventSystem::Current().PushFocusLayer(canvas->GetNode());
}

void LogStep(std::string_view step, std::string_view scene) {
    Log::Info(Format("[{0} / {1}] {2}", "SceneManager", step, scene));
}

}  // namespace

void SceneManager::OnInstanceCreated() {
    GetNode().SetName("SceneManager");
    GetNode().PersistAcrossScenes();
}

std::string SceneManager::getCurrentSceneName() const {
    return scenesList.empty() ? "" : scenesList.back();
}

void SceneManager::replaceScene(std::string_view scenepath, Dictionary data) {
    if (scenepath.empty() || !CanChangeScene() || scenepath == getCurrentSceneName()) return;
    if (!SceneExists(scenepath)) return;
    scenesList.emplace_back(scenepath);
    Start(SwitchToScene(scenesList.back(), std::move(data)));
}

void SceneManager::backScene(Dictionary data) {
    if (!CanChangeScene() || scenesList.size() < 2) return;
    scenesList.pop_back();
    Start(SwitchToScene(scenesList.back(), std::move(data)));
}

void SceneManager::pushCutScene(std::string_view name, Dictionary data,
                                std::function<void(bool)> onLoaded) {
    if (IsInTransition() || !SceneExists(name)) {
        if (onLoaded) onLoaded(false);
        return;
    }
    Start(LoadCutScene(std::string(name), std::move(data), std::move(onLoaded)));
}

void SceneManager::UnloadScene(std::string_view name) {
    auto& scenes = Service<host::Scenes>();
    if (host::Scene* const scene = scenes.Find(name)) scenes.Close(*scene);
}

host::Coroutine SceneManager::SwitchToScene(std::string name, Dictionary data) {
    isLoadingScene = true;
    co_await Load("Loading", LoadMode::Overlay, FocusScene);
    LogStep("pushScene", name);
    // Uses real time, because the game may be paused.
    co_await host::RealSeconds(1);
    co_await Load(name, LoadMode::Replace, [&](WufScene* scene) {
        isLoadingScene = false;
        currentScene = scene;
        if (scene) scene->onSceneLoaded(data);
    });
    LogStep("pushSceneEnd", name);
    if (!currentScene) HandleLoadFailure(name, std::move(data));
    host::RemoveUnusedSprites();
}

void SceneManager::HandleLoadFailure(const std::string& name, Dictionary data) {
    if (!CanChangeScene()) return;
    // A downloaded asset may be corrupt, so the built-in ones take precedence from now on.
    Service<host::Assets>().PreferBuiltIn();
    if (Service<host::Templates>().ClearIfChanged()) {
        Log::Warning("Retrying the scene with the built-in assets");
        Start(SwitchToScene(name, std::move(data)));
        return;
    }
    // Falls back to the title, from which everything restarts.
    constexpr std::string_view title = "MainGameStart";
    if (name != title) replaceScene(title);
}

host::Coroutine SceneManager::LoadCutScene(std::string name, Dictionary data,
                                           std::function<void(bool)> onLoaded) {
    isLoadingCutScene = true;
    const host::Ref<HUD> loadingHud = ShowCutsceneLoading();
    co_await host::RealSeconds(1);
    bool isOpen = false;
    const auto finish = [&](WufScene* scene) {
        isLoadingCutScene = false;
        if (loadingHud) loadingHud->Dismiss();
        if (!scene || isLoadingScene) return;
        std::erase(cutScenes, nullptr);
        cutScenes.emplace_back(scene);
        FocusScene(scene);
        scene->onSceneLoaded(data);
        isOpen = true;
    };
    if (isLoadingScene) {
        finish(nullptr);
    } else {
        co_await Load(name, LoadMode::Overlay, finish);
        if (!isOpen) UnloadScene(name);
    }
    if (onLoaded) onLoaded(isOpen);
}

bool SceneManager::IsInTransition() const {
    return IsLoading() || (currentScene && currentScene->IsIntermediate());
}

bool SceneManager::IsCutSceneOpen() const {
    return std::ranges::any_of(cutScenes, [](const auto& scene) { return bool(scene); });
}

host::Coroutine SceneManager::Load(std::string name, LoadMode mode,
                                   OnSceneLoadComplete onComplete) {
    bool isFinished = false;
    const auto finish = [&](WufScene* scene) {
        isFinished = true;
        if (!scene) Log::Error("Can't open the scene \"" + name + "\"");
        if (!onComplete) return;
        isPassingData = true;
        try {
            onComplete(scene);
        } catch (...) {
            Log::CurrentException("The scene \"" + name + "\" can't process its data");
        }
        isPassingData = false;
    };
    try {
        Open(name, mode, [&](const host::Scene& scene) {
            const host::Node* const root = scene.Find(name);
            WufScene* const wufScene = root ? root->Get<WufScene>() : nullptr;
            // The host disables a component whose creation hook threw.
            finish(wufScene && wufScene->IsEnabled() ? wufScene : nullptr);
        });
    } catch (...) {
        Log::CurrentException("Can't load the scene \"" + name + "\"");
    }
    co_await host::Until([&] { return isFinished || !Service<host::Scenes>().HasPendingLoads(); });
    if (!isFinished) finish(nullptr);
}

void SceneManager::Open(const std::string& name, LoadMode mode,
                        host::Scenes::OpenedCallback onOpened) {
    auto& scenes = Service<host::Scenes>();
    if (registeredSceneNames.insert(name).second) {
        scenes.Register(
            name, [path = "Scenes/" + name](host::Scene&) { host::CreateFromTemplate(path); });
    }
    if (mode == LoadMode::Replace) {
        scenes.Load(name, std::move(onOpened));
    } else {
        scenes.LoadAdditive(name, std::move(onOpened));
    }
}

void OpenScreen(std::string_view name, const Dictionary& data) {
    if (WufScene* const scene = SceneManager::Instance().getScene()) {
        scene->GetUIHolder().Push(name, data);
    }
}

}  // namespace ruvo
