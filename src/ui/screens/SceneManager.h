#pragma once

#include <set>

#include "core/SingletonBehaviour.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// Navigates between scenes. A scene is a template at "Scenes/<name>" with a `WufScene` component.
class SceneManager : public SingletonBehaviour<SceneManager> {
public:
    void OnInstanceCreated() override;

    /// Replaces the current scene and passes `data` to the new one. Does nothing if the requested
    /// scene is already open or another scene change is in progress. Cancels a cutscene that is
    /// still loading.
    void replaceScene(std::string_view scenepath, Dictionary data = {});
    /// Goes back to the previous scene, if any. Does nothing during a scene change.
    void backScene(Dictionary data = {});
    /// Opens a cutscene on top of the current scene. Fails if `IsInTransition()` is true.
    /// `onLoaded` is always called and receives whether the cutscene was opened.
    ///
    /// The cutscene must close itself with `UnloadScene`.
    void pushCutScene(std::string_view name, Dictionary data = {},
                      std::function<void(bool)> onLoaded = {});
    void UnloadScene(std::string_view name);

    /// Returns the name of the current scene, or of the next one as soon as a scene change starts.
    /// Empty if there was no scene yet. Cutscenes are ignored.
    std::string getCurrentSceneName() const;
    /// Returns the current scene, or null if there is none. Cutscenes are ignored.
    WufScene* getScene() const { return currentScene.Get(); }
    bool IsLoading() const { return !CanChangeScene() || isLoadingCutScene; }
    /// Returns true while a scene or cutscene is loading, or while an intermediate scene, such as
    /// the loading scene, is open.
    bool IsInTransition() const;
    bool IsCutSceneOpen() const;

private:
    /// A callback that receives the loaded scene, or null if loading failed.
    using OnSceneLoadComplete = std::function<void(WufScene*)>;
    enum class LoadMode { Replace, Overlay };

    bool CanChangeScene() const { return !isLoadingScene && !isPassingData; }
    host::Coroutine SwitchToScene(std::string name, Dictionary data);
    /// Retries loading a scene with the built-in assets. If they were already in use, opens the
    /// title screen instead.
    void HandleLoadFailure(const std::string& name, Dictionary data);
    host::Coroutine LoadCutScene(std::string name, Dictionary data,
                                 std::function<void(bool)> onLoaded);
    /// Opens a scene and waits until it has loaded. Other scene changes are ignored while
    /// `onComplete` runs.
    host::Coroutine Load(std::string name, LoadMode mode, OnSceneLoadComplete onComplete = {});
    void Open(const std::string& name, LoadMode mode, host::Scenes::OpenedCallback onOpened);

    std::vector<std::string> scenesList;
    std::set<std::string> registeredSceneNames;
    host::Ref<WufScene> currentScene;
    std::vector<host::Ref<WufScene>> cutScenes;
    bool isLoadingScene = false, isLoadingCutScene = false;
    /// True while data is being passed to a newly loaded scene.
    bool isPassingData = false;
};

/// Opens a screen in the current scene, if there is one and no screen transition is running.
void OpenScreen(std::string_view name, const Dictionary& data = {});

/// An intermediate scene that opens the title scene. Needed because `replaceScene` does nothing
/// if the requested scene is already open.
class BeforeStartScene : public WufScene {
public:
    void OnStarted() override { SceneManager::Instance().replaceScene("MainGameStart"); }
    bool IsIntermediate() const override { return true; }
};

}  // namespace ruvo
