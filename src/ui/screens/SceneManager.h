#pragma once

#include <set>

#include "core/SingletonBehaviour.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// Navigates between scenes. A scene is a template at "Scenes/<name>" with a `WufScene` component.
class SceneManager : public SingletonBehaviour<SceneManager> {
public:
    void OnInstanceCreated() override;

    /// Closes the current scene and opens another with `data`. Does nothing if that scene is
    /// already open or another change is in progress. Cancels a cutscene that is still loading.
    void replaceScene(std::string_view scenepath, Dictionary data = {});
    /// Goes back to the previous scene, if any.
    void backScene(Dictionary data = {});
    /// Opens a cutscene on top of the current scene, unless `IsInTransition` is true. The cutscene
    /// must close itself with `UnloadScene`.
    ///
    /// `onLoaded` is always called, so that the game can continue without the cutscene. It receives
    /// false if the cutscene couldn't be opened.
    void pushCutScene(std::string_view name, Dictionary data = {},
                      std::function<void(bool)> onLoaded = {});
    void UnloadScene(std::string_view name);

    /// Returns an empty string before the first scene.
    std::string getCurrentSceneName() const;
    /// Returns the scene below all cutscenes, or null.
    WufScene* getScene() const { return currentScene.Get(); }
    bool IsLoading() const { return !CanChangeScene() || isLoadingCutScene; }
    /// True while a scene or cutscene is loading, or while the current scene is an intermediate
    /// one.
    bool IsInTransition() const;
    bool HasCutScene() const;

private:
    /// Called with the loaded scene, or null if loading failed.
    using OnSceneLoadComplete = std::function<void(WufScene*)>;
    enum class LoadMode { Replace, OnTop };

    bool CanChangeScene() const { return !isLoadingScene && !isPassingData; }
    host::Routine PushScene(std::string name, Dictionary data);
    /// Retries a failed scene with the built-in assets, or else opens the title.
    void Recover(const std::string& name, Dictionary data);
    host::Routine LoadCutScene(std::string name, Dictionary data,
                               std::function<void(bool)> onLoaded);
    /// Opens a scene and waits for it. Scene changes are ignored while `onComplete` runs.
    host::Routine Load(std::string name, LoadMode mode, OnSceneLoadComplete onComplete = {});
    void Open(const std::string& name, LoadMode mode, host::Scenes::OnOpened onOpened);

    std::vector<std::string> scenesList;
    std::set<std::string> known;
    host::Ref<WufScene> currentScene;
    std::vector<host::Ref<WufScene>> cutScenes;
    bool isLoadingScene = false, isLoadingCutScene = false;
    /// True while a loaded scene receives its data.
    bool isPassingData = false;
};

/// Opens a screen in the current scene. Does nothing if there is no scene.
void OpenScreen(std::string_view name, const Dictionary& data = {});

/// An intermediate scene for reopening the title, because `replaceScene` does nothing if the title
/// is already open.
class BeforeStartScene : public WufScene {
public:
    void OnStarted() override { SceneManager::Instance().replaceScene("MainGameStart"); }
    bool IsIntermediate() const override { return true; }
};

}  // namespace ruvo
