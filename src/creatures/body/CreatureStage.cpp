#include "creatures/body/CreatureStage.h"

#include <algorithm>
#include <glm/common.hpp>

#include "creatures/body/CreatureModels.h"
#include "definitions/Icons.h"
#include "definitions/rows/Creatures.h"
#include "host/motion/Physics.h"
#include "host/time/Clock.h"
#include "host/ui/EventSystem.h"
#include "ui/resources/GetAssetsUtils.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

namespace {

/// The creature's positions when zoomed out and zoomed in.
constexpr Vector3 farPosModel(-0.7f, 0.2f, 5.5f), closePosModel(0, 0, 2.9f);

}  // namespace

void CreatureStage::OnHide() {
    if (currentRuvo) currentRuvo->GetNode().SetActive(false);
    if (currentEnv) currentEnv->SetActive(false);
    currentRuvo = nullptr;
    currentEnv = nullptr;
}

void CreatureStage::CreateRuvo(std::string_view modelName) {
    AnimatControl* const next = GetRuvo(modelName);
    if (!next) return;
    if (currentRuvo) currentRuvo->GetNode().SetActive(false);
    currentRuvo = next;
    next->GetNode().SetActive(true);
}

void CreatureStage::CreateENV(Def::Nature nature) {
    host::Node* const next = GetEnv(nature);
    if (!next) return;
    if (currentEnv) currentEnv->SetActive(false);
    currentEnv = next;
    next->SetActive(true);
}

AnimatControl* CreatureStage::GetRuvo(std::string_view modelName) {
    host::Ref<AnimatControl>& ruvo = ruvoPool[std::string(modelName)];
    if (!ruvo) {
        ruvo = Def::GetRuvo3DModelInstance(modelName, charLocator.Get());
        if (!ruvo) return nullptr;
        WufScene::SetLayer(ruvo->GetNode(), std::string(layer));
    }
    ruvo->GetNode().transform.SetRotation({1, 0, 0, 0});
    ruvo->GetNode().transform.SetPosition(Vector3(0));
    return ruvo.Get();
}

host::Node* CreatureStage::GetEnv(Def::Nature nature) {
    const std::string path = Def::GetEnvPath(nature);
    host::Ref<host::Node>& env = envPool[path];
    if (env) return env.Get();
    const host::Node* const asset = GetAssetsUtils::GetTemplate(path);
    if (!asset) return nullptr;
    env = &Clone(*asset, envLocator.Get());
    WufScene::SetLayer(*env, std::string(layer));
    return env.Get();
}

host::Color CreatureStage::GetEnvColor(Def::Nature nature) {
    const auto color = [](int red, int green, int blue) {
        const auto fraction = [](int value) { return static_cast<float>(value) / 255; };
        return host::Color{fraction(red), fraction(green), fraction(blue), 1};
    };
    switch (nature) {
        case Def::Nature::Fire:
            return color(255, 85, 12);
        case Def::Nature::Wood:
            return color(147, 255, 178);
        case Def::Nature::Ground:
            return color(243, 201, 92);
        case Def::Nature::Water:
            return color(114, 230, 231);
        default:
            return color(0, 0, 0);
    }
}

void CreatureStage::HandleTouch(host::Touch::Phase phase, Vector2 position,
                                const host::Camera* hitTestCamera) {
    using enum host::Touch::Phase;
    const double now = Service<host::Clock>().Time();
    if (phase == Began) {
        startTouchTime = now;
        // Also ends the previous drag if its touch was cancelled.
        moving = IsRuvoAt(position, hitTestCamera);
        lastFramePos = position;
    } else if (phase == Moved) {
        if (moving) OnRotating(position);
    } else if (phase == Ended) {
        constexpr double maxTapTime = 0.3;
        moving = false;
        if (now - startTouchTime >= maxTapTime || !IsRuvoAt(position, hitTestCamera)) return;
        currentRuvo->PlayAnimation(Def::AnimatType::Ready, true);
    }
}

bool CreatureStage::IsRuvoAt(Vector2 position, const host::Camera* hitTestCamera) const {
    if (!hitTestCamera || !currentRuvo) return false;
    constexpr float maxDistance = 100000;
    host::RaycastHit hit;
    const auto hits = Service<host::Physics>().Raycast(hitTestCamera->ScreenToRay(position),
                                                       {&hit, 1}, maxDistance, layer);
    return !hits.empty() && &hit.collider->GetNode() == &currentRuvo->GetNode();
}

void CreatureStage::OnRotating(Vector2 position) {
    if (!currentRuvo) return;
    host::Transform& transform = currentRuvo->GetNode().transform;
    transform.SetEulerAngles(transform.EulerAngles() + Vector3(0, lastFramePos.x - position.x, 0));
    lastFramePos = position;
}

void CharStutasReplaceEnv::OnCreated() {
    renderTexture = CreateRenderTarget();
    if (camera3D) camera3D->GetNode().SetActive(false);
}

void CharStutasReplaceEnv::OnFrame() {
    const auto& touches = Service<host::Input>().Touches();
    if (!touches.empty()) HandleTouch(touches[0].phase, touches[0].position, camera3D.Get());
}

void CharStutasReplaceEnv::PreloadRuvo(const RuvoList& ruvos) {
    for (const auto& ruvo : ruvos) {
        if (!ruvo) continue;
        if (auto* const model = GetRuvo(ruvo->RuvoData().modelName))
            model->GetNode().SetActive(false);
        if (auto* const env = GetEnv(ruvo->RuvoData().nature)) env->SetActive(false);
    }
}

void CharStutasReplaceEnv::SetDisplayRuvo(const Ruvo& ruvo, bool showEnv, bool initRuvoPos) {
    if (initRuvoPos) OnViewScale(0);
    CreateRuvo(ruvo.RuvoData().modelName);
    if (showEnv) CreateENV(ruvo.RuvoData().nature);
    mCamera->renderTarget = renderTexture;
}

void CharStutasReplaceEnv::OnViewScale(float zoomLevel) {
    const Vector3 position =
        glm::mix(farPosModel, closePosModel, std::clamp(zoomLevel, 0.0f, 1.0f));
    charLocator->transform.SetPosition(position);
    envLocator->transform.SetPosition(position);
}

void CharStutasReplaceEnv::setZoomableCamera(bool zoomable) {
    if (camera3D) camera3D->GetNode().SetActive(zoomable);
    mCamera->GetNode().SetActive(zoomable);
}

}  // namespace ruvo
