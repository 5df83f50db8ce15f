#pragma once

#include <string_view>

#include "creatures/body/AnimatControl.h"
#include "creatures/model/Ruvo.h"
#include "definitions/def/Screens.h"
#include "host/device/Input.h"
#include "ui/env/ReplaceableEnvObject.h"

namespace ruvo {

/// A 3D stage that shows a creature in an environment that matches its nature. Players can drag to
/// rotate the creature, or tap it to play an animation. Models and environments are cached.
class CreatureStage : public ReplaceableEnvObject {
public:
    void OnHide() override;

    /// Returns the visible creature, or null.
    AnimatControl* CurrentRuvo() const { return currentRuvo.Get(); }
    host::Camera& ViewCamera() const { return *mCamera; }
    host::Node& CharLocator() const { return *charLocator; }
    host::Node& EnvLocator() const { return *envLocator; }
    void SetActiveBackground(bool b) { BG->SetActive(b); }

    /// Show a model or an environment. If its asset is missing, the current one stays visible.
    void CreateRuvo(std::string_view src);
    void CreateENV(Def::Nature nature);
    /// Return a cached or new model or environment, or null if its asset is missing. `GetRuvo` also
    /// resets the model's position and rotation.
    AnimatControl* GetRuvo(std::string_view src);
    host::Node* GetEnv(Def::Nature nature);

    static host::Color GetEnvColor(Def::Nature nature);

protected:
    /// `layer` is the layer of all objects on the stage. Only these objects react to touches.
    explicit CreatureStage(std::string_view layer) : layer(layer) {}

    /// Handles a touch. `picking` is the camera for hit tests on the creature. If null, touches are
    /// ignored.
    void HandleTouch(host::Touch::Phase phase, Vector2 position, const host::Camera* picking);

    host::Ref<host::Node> charLocator, envLocator, BG;
    host::Ref<host::Camera> mCamera;

private:
    bool IsOnRuvo(Vector2 position, const host::Camera* picking) const;
    void OnRotating(Vector2 position);

    std::string_view layer;
    OrderedMap<std::string, host::Ref<AnimatControl>> ruvoPool;
    OrderedMap<std::string, host::Ref<host::Node>> envPool;
    host::Ref<AnimatControl> currentRuvo;
    host::Ref<host::Node> currentEnv;

    /// True during a drag that started on the creature.
    bool moving = false;
    Vector2 lastFramePos{0};
    double startTouchTime = 0;

public:
    static constexpr auto fields =
        Fields(Field("charLocator", &CreatureStage::charLocator),
               Field("envLocator", &CreatureStage::envLocator), Field("BG", &CreatureStage::BG),
               Field("mCamera", &CreatureStage::mCamera), ReplaceableEnvObject::fields);
};

/// The stage for a creature's detail screen. It is rendered at screen size to
/// `ViewCamera().renderTarget`.
class CharStutasReplaceEnv final : public CreatureStage {
public:
    CharStutasReplaceEnv() : CreatureStage(Def::LayerCutScene) {}
    void OnCreated() override;
    void OnFrame() override;

    /// Preloads models and environments without showing them.
    void PreloadRuvo(const RuvoList& ruvos);
    /// Shows the creature. `showEnv` also switches to its environment, and `initRuvoPos` resets the
    /// zoom.
    void SetDisplayRuvo(const Ruvo& ruvo, bool showEnv, bool initRuvoPos);
    /// Sets the zoom, from 0 (far) to 1 (near).
    void OnViewScale(float zoomLevel);
    void setZoomableCamera(bool zoomable);
    /// Handles a touch on an image that shows the stage. The stage component should be disabled in
    /// this case, because it also reacts to touches on the whole screen.
    void Touch(host::Touch::Phase phase, Vector2 point) {
        HandleTouch(phase, point, mCamera.Get());
    }

private:
    host::TexturePtr renderTexture;
    /// The camera for detecting touches on the whole screen.
    host::Ref<host::Camera> camera3D;

public:
    static constexpr auto fields =
        Fields(Field("camera3D", &CharStutasReplaceEnv::camera3D), CreatureStage::fields);
};

}  // namespace ruvo
