#pragma once

#include <set>

#include "core/SingletonBehaviour.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// Leads from scene to scene. A scene is the template "Scenes/" and its name, with a `WufScene`.
class SceneManager : public SingletonBehaviour<SceneManager> {
public:
    void OnInstanceCreated() override;

    /// Closes the scene and opens another one, which gets the data. Nothing happens when that is
    /// the open one, or while another change of scene is under way. A cut scene that is still
    /// loading gives way.
    void replaceScene(std::string_view scenepath, Dictionary data = {});
    /// To the scene before this one.
    void backScene(Dictionary data = {});
    /// Opens a scene over the others, unless the player is on the way. It closes itself with
    /// `UnloadScene`.
    ///
    /// `onLoaded` always comes, so that the game goes on without the film, too: it gets whether the
    /// scene is open.
    void pushCutScene(std::string_view name, Dictionary data = {},
                      std::function<void(bool)> onLoaded = {});
    void UnloadScene(std::string_view name);

    /// Empty before the first scene.
    std::string getCurrentSceneName() const;
    /// The scene below all cut scenes, or none.
    WufScene* getScene() const { return currentScene.Get(); }
    bool IsLoading() const { return !MayLeave() || isLoadingCutScene; }
    /// Whether something is loading, or the scene only leads to the next one.
    bool IsOnTheWay() const;
    /// Whether a scene lies over the player's one.
    bool HasCutScene() const;

private:
    /// Gets the scene's object, or none when the scene has failed.
    using OnSceneLoadComplete = std::function<void(WufScene*)>;
    enum class Place { Alone, OnTop };

    bool MayLeave() const { return !isLoadingScene && !isHandingOver; }
    host::Routine PushScene(std::string name, Dictionary data);
    /// After a scene has failed.
    void Recover(const std::string& name, Dictionary data);
    host::Routine PushOnTop(std::string name, Dictionary data, std::function<void(bool)> onLoaded);
    /// Waits until a scene is open. It can't be left before `onComplete` has returned.
    host::Routine Load(std::string name, Place place, OnSceneLoadComplete onComplete = {});
    void Open(const std::string& name, Place place, host::Scenes::OnOpened onOpened);

    std::vector<std::string> scenesList;
    std::set<std::string> known;
    host::Ref<WufScene> currentScene;
    std::vector<host::Ref<WufScene>> cutScenes;
    bool isLoadingScene = false, isLoadingCutScene = false;
    /// A scene is getting its data.
    bool isHandingOver = false;
};

/// Shows a screen of the scene that the player is in. Without a scene nothing happens.
void OpenScreen(std::string_view name, const Dictionary& data = {});

/// Lies between a scene and the title, so that the title always begins afresh.
class BeforeStartScene : public WufScene {
public:
    void OnStarted() override { SceneManager::Instance().replaceScene("MainGameStart"); }
    bool IsPassage() const override { return true; }
};

}  // namespace ruvo
