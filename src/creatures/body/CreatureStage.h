#pragma once

#include <string_view>

#include "creatures/body/AnimatControl.h"
#include "creatures/model/Ruvo.h"
#include "definitions/def/Screens.h"
#include "host/device/Input.h"
#include "ui/env/ReplaceableEnvObject.h"

namespace ruvo {

/// A set that shows one creature in the scenery of its nature. Players turn it by dragging, and it
/// gets ready when they tap it. What has been shown once is kept.
class CreatureStage : public ReplaceableEnvObject {
public:
    void OnHide() override;

    /// The creature on display, or none.
    AnimatControl* CurrentRuvo() const { return currentRuvo.Get(); }
    host::Camera& ViewCamera() const { return *mCamera; }
    host::Node& CharLocator() const { return *charLocator; }
    host::Node& EnvLocator() const { return *envLocator; }
    void SetActiveBackground(bool b) { BG->SetActive(b); }

    /// Shows a model, or a scenery. When there is none, the one before stays.
    void CreateRuvo(std::string_view src);
    void CreateENV(Def::Nature nature);
    /// Made at its first use. A model looks ahead again, whether shown or not.
    AnimatControl* GetRuvo(std::string_view src);
    host::Node* GetEnv(Def::Nature nature);

    static host::Color GetEnvColor(Def::Nature nature);

protected:
    /// Its things lie on a layer of their own, where fingers find them.
    explicit CreatureStage(std::string_view layer) : layer(layer) {}

    /// What a finger does, seen through the camera with which the creature is picked; without one
    /// it can't be.
    void Follow(host::Touch::Phase phase, Vector2 position, const host::Camera* picking);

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

    /// A drag that began on the creature.
    bool moving = false;
    Vector2 lastFramePos{0};
    double startTouchTime = 0;

public:
    static constexpr auto fields =
        Fields(Field("charLocator", &CreatureStage::charLocator),
               Field("envLocator", &CreatureStage::envLocator), Field("BG", &CreatureStage::BG),
               Field("mCamera", &CreatureStage::mCamera), ReplaceableEnvObject::fields);
};

/// The stage of the creature's screen. It shows itself in a picture, `ViewCamera().picture`, which
/// is as large as the screen.
class CharStutasReplaceEnv final : public CreatureStage {
public:
    CharStutasReplaceEnv() : CreatureStage(Def::LayerCutScene) {}
    void OnCreated() override;
    void OnFrame() override;

    /// Makes models and sceneries ready, unseen.
    void PreloadRuvo(const RuvoList& ruvos);
    /// Without `showEnv` the scenery stays as it is; `initRuvoPos` goes back to the far view.
    void SetDisplayRuvo(const Ruvo& ruvo, bool showEnv, bool initRuvoPos);
    /// From 0, far away, to 1.
    void OnViewScale(float zoomLevel);
    void setZoomableCamera(bool zoomable);
    /// A finger on its picture, where somebody shows that. Such a stage is disabled, since it would
    /// follow the fingers on the whole screen.
    void Touch(host::Touch::Phase phase, Vector2 point) { Follow(phase, point, mCamera.Get()); }

private:
    host::TexturePtr renderTexture;
    /// Sees the whole screen, to find what is touched.
    host::Ref<host::Camera> camera3D;

public:
    static constexpr auto fields =
        Fields(Field("camera3D", &CharStutasReplaceEnv::camera3D), CreatureStage::fields);
};

}  // namespace ruvo
