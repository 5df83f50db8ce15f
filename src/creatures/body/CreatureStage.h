#pragma once

#include <string_view>

#include "creatures/body/AnimatControl.h"
#include "creatures/model/Ruvo.h"
#include "definitions/def/Screens.h"
#include "host/device/Input.h"
#include "ui/env/ReplaceableEnvObject.h"

namespace ruvo {

/// A 3D stage that shows a creature in an environment matching its nature. Players can drag the
/// creature to rotate it, or tap it to play an animation. Models and environments are cached.
class CreatureStage : public ReplaceableEnvObject {
public:
    void OnHide() override;

    /// Returns the visible creature, or null if the stage is empty.
    AnimatControl* CurrentRuvo() const { return currentRuvo.Get(); }
    host::Camera& ViewCamera() const { return *mCamera; }
    host::Node& CharLocator() const { return *charLocator; }
    host::Node& EnvLocator() const { return *envLocator; }
    void SetActiveBackground(bool active) { BG->SetActive(active); }

    /// Shows the creature with the given model. If the model is missing, keeps the current
    /// creature.
    void CreateRuvo(std::string_view modelName);
    /// Shows the environment for creatures of this nature. Keeps the current environment if there
    /// is none.
    void CreateENV(Def::Nature nature);
    /// Returns the model with this name, or null if it doesn't exist. Resets the model's position
    /// and rotation.
    AnimatControl* GetRuvo(std::string_view modelName);
    /// Returns the environment for a nature, or null if it doesn't exist.
    host::Node* GetEnv(Def::Nature nature);

    static host::Color GetEnvColor(Def::Nature nature);

protected:
    /// Creates a stage whose objects are all on `layer`. Hit tests ignore other layers.
    explicit CreatureStage(std::string_view layer) : layer(layer) {}

    /// Handles a touch event. `hitTestCamera` is the camera for hit-testing the creature. If it is
    /// null, touches never hit the creature.
    void HandleTouch(host::Touch::Phase phase, Vector2 position, const host::Camera* hitTestCamera);

    host::Ref<host::Node> charLocator, envLocator, BG;
    host::Ref<host::Camera> mCamera;

private:
    bool IsRuvoAt(Vector2 position, const host::Camera* hitTestCamera) const;
    void OnRotating(Vector2 position);

    std::string_view layer;
    OrderedMap<std::string, host::Ref<AnimatControl>> ruvoPool;
    OrderedMap<std::string, host::Ref<host::Node>> envPool;
    host::Ref<AnimatControl> currentRuvo;
    host::Ref<host::Node> currentEnv;

    /// Whether the player is dragging the creature to rotate it.
    bool moving = false;
    Vector2 lastFramePos{0};
    double startTouchTime = 0;

public:
    static constexpr auto fields =
        Fields(Field("charLocator", &CreatureStage::charLocator),
               Field("envLocator", &CreatureStage::envLocator), Field("BG", &CreatureStage::BG),
               Field("mCamera", &CreatureStage::mCamera), ReplaceableEnvObject::fields);
};

/// The creature stage for screens and popups, rendered to `ViewCamera().renderTarget`.
class CharStutasReplaceEnv final : public CreatureStage {
public:
    CharStutasReplaceEnv() : CreatureStage(Def::LayerCutScene) {}
    void OnCreated() override;
    void OnFrame() override;

    /// Preloads the creatures' models and environments without showing them.
    void PreloadRuvo(const RuvoList& ruvos);
    /// Shows a creature. If `showEnv` is true, also shows its environment. If `initRuvoPos` is
    /// true, resets the zoom.
    void SetDisplayRuvo(const Ruvo& ruvo, bool showEnv, bool initRuvoPos);
    /// Sets the zoom level, from 0 (zoomed out) to 1 (zoomed in).
    void OnViewScale(float zoomLevel);
    void setZoomableCamera(bool zoomable);
    /// Handles a touch event on an image that displays the stage. The stage component must be
    /// disabled; otherwise, it also handles touches outside the image.
    void HandleImageTouch(host::Touch::Phase phase, Vector2 point) {
        HandleTouch(phase, point, mCamera.Get());
    }

private:
    host::TexturePtr renderTexture;
    /// The camera used to hit-test touches anywhere on the screen.
    host::Ref<host::Camera> camera3D;

public:
    static constexpr auto fields =
        Fields(Field("camera3D", &CharStutasReplaceEnv::camera3D), CreatureStage::fields);
};

}  // namespace ruvo
