#include "tutorial/TutorialSteps.h"

#include <algorithm>
#include <utility>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "definitions/LanguageMgr.h"
#include "host/objects/Scenes.h"
#include "host/render/Cameras.h"
#include "host/ui/Tweens.h"
#include "tutorial/TutorialUi.h"

namespace ruvo {

namespace {

constexpr Vector2 handPositionInBubble{0.88f, 0.32f};

}  // namespace

void TutorialSubUiBase::Show(const TutorialData& step, TutorialHand& itsHand) {
    currentData = step;
    hand = &itsHand;
    GetNode().SetActive(true);
    itsHand.GetNode().SetParent(&rectHandLocate->GetNode());
    host::RectTransform::Of(&itsHand.GetNode())->SetAnchoredPosition({0, 0});
    PointAt(Vector2(0));
    itsHand.GetNode().SetActive(true);
}

void TutorialSubUiBase::Hide() {
    GetNode().SetActive(false);
    hand = nullptr;
}

const host::Node* TutorialSubUiBase::Target() const {
    return uiCanvas->GetCurrentTargetObject();
}

Vector2 TutorialSubUiBase::GetLocalPosition(const host::Node* target, Vector2 fraction) const {
    const auto* const rect = host::RectTransform::Of(target);
    if (!rect) return Vector2(0);
    return host::RectTransform::Of(&GetNode())
        ->FromScreen(rect->ToScreen(rect->GetRect().At(fraction)));
}

void TutorialSubUiBase::PointAt(Vector2 position) {
    hand->RotateToFit(host::RectTransform::Of(&GetNode())->GetRect(), position);
    rectHandLocate->SetAnchoredPosition(position);
}

// Steps with text

void TutorialTextBubble::OnCreated() {
    Listen(bubble->BtnBubble().Clicked, [this] {
        // Two fingers may be lifted in the same frame, so only the first tap counts.
        if (!std::exchange(clickCooldown, true)) uiCanvas->GetCurrentMgr().NextStep();
    });
}

void TutorialTextBubble::Show(const TutorialData& step, TutorialHand& itsHand) {
    TutorialSubUiBase::Show(step, itsHand);
    StopRoutines();
    Start(RunTapCooldown());
    const std::string_view language = uiCanvas->GetCurrentMgr().GetLanguageKey();
    bubble->SetContent(LanguageMgr::getText(Format("{0}{1}", language, step.id)));
    const std::string pictures = step.extraData.GetValue("ruvo");
    imgRuvo->PlayAnimation(pictures.empty() ? 1 : std::stoi(pictures));
    if (step.type == Def::TutorialType::TextBubble) {
        host::RectTransform::Of(&imgRuvo->GetNode())->SetAnchoredPosition(step.position);
    }
    darkOverlay->SetActive(!Target());
    extendedTouchArea->SetActive(!Target());
    UpdateHandPosition();
    using enum TutorialHand::PlayMode;
    itsHand.PlayAnimation(Target() ? Click : Nod);
}

void TutorialTextBubble::UpdateHandPosition() {
    const host::Node* const target = Target();
    PointAt(target ? GetLocalPosition(target, {0.5f, 0.3f})
                   : GetLocalPosition(&bubble->GetNode(), handPositionInBubble));
}

host::Routine TutorialTextBubble::RunTapCooldown() {
    const auto wait = [this](bool isWaiting) {
        clickCooldown = isWaiting;
        bubble->BtnBubble().SetInteractable(!isWaiting);
        hand->SetVisible(!isWaiting || Target());
    };
    wait(true);
    co_await host::Seconds(COOLDOWN_TIME);
    wait(false);
}

void TutorialImage::Show(const TutorialData& step, TutorialHand& itsHand) {
    TutorialTextBubble::Show(step, itsHand);
    imgContent->SetSprite(
        Service<CCSpriteController>().getSpriteByName(step.extraData.GetValue("image")));
}

// Steps that point at a target

void TutorialButton::Show(const TutorialData& step, TutorialHand& itsHand) {
    TutorialSubUiBase::Show(step, itsHand);
    UpdateHandPosition();
    itsHand.PlayAnimation(HandPlayMode());
}

void TutorialButton::UpdateHandPosition() {
    const host::Node* const target = Target();
    rectHandLocate->GetNode().SetActive(target != nullptr);
    const Vector2 middle = GetLocalPosition(target);
    Vector2 beside = currentData.position;
    const float lowest = host::RectTransform::Of(&GetNode())->GetRect().min.y;
    if (middle.y + beside.y - TutorialHand::length < lowest) beside.y = -beside.y;
    PointAt(middle + beside);
    // The light stays on the target even if the hand is beside it.
    light->SetAnchoredPosition(-beside);
}

void TutorialDrag::Show(const TutorialData& step, TutorialHand& itsHand) {
    TutorialSubUiBase::Show(step, itsHand);
    handTween.Stop();
    const std::string path = step.extraData.GetValue("onDrop");
    const host::Node* const endTarget =
        path.empty() ? nullptr : Service<host::Scenes>().FindNodeByPath(path);
    const Vector2 start = GetLocalPosition(Target()) + step.position;
    const Vector2 end = endTarget ? GetLocalPosition(endTarget) : start;
    itsHand.PlayAnimation(TutorialHand::PlayMode::none);
    rectHandLocate->SetAnchoredPosition(start);
    handTween = host::PlayForever(
        {host::Change(
             *rectHandLocate, [start] { return start; },
             [rect = &*rectHandLocate](Vector2 place) { rect->SetAnchoredPosition(place); }, end, 1)
             .Ease(host::Ease::InOutSine)});
}

void TutorialDrag::Hide() {
    handTween.Stop();
    TutorialSubUiBase::Hide();
}

void TutorialButton3D::Show(const TutorialData& step, TutorialHand& itsHand) {
    TutorialSubUiBase::Show(step, itsHand);
    UpdateHandPosition();
    itsHand.PlayAnimation(TutorialHand::PlayMode::Click);
}

void TutorialButton3D::UpdateHandPosition() {
    const host::Node* const target = Target();
    const host::Camera* const camera = Service<host::Cameras>().Main();
    const bool isKnown = target && camera;
    const Vector3 seen =
        isKnown ? camera->ToViewport(target->transform.WorldPosition()) : Vector3(0);
    const bool isInSight = isKnown && seen.x >= 0 && seen.x <= 1;
    rectHandLocate->GetNode().SetActive(isInSight);
    imgArrow->GetNode().SetActive(isKnown && !isInSight);
    if (!isKnown) return;

    const Vector2 size = host::RectTransform::Of(&GetNode())->Size();
    const auto placeAt = [&](float x, float y) { return (Vector2(x, y) - 0.5f) * size; };
    if (isInSight) {
        return PointAt(placeAt(seen.x, seen.y) + currentData.position);
    }
    // Keeps the whole arrow visible at the edge of the screen.
    const Vector2 range = size - imgArrow->Size();
    imgArrow->SetAnchoredPosition(
        (Vector2(std::clamp(seen.x, 0.0f, 1.0f), std::clamp(seen.y, 0.0f, 1.0f)) - 0.5f) * range);
    imgArrow->GetNode().transform.SetScale({seen.x < 0 ? -1 : 1, 1, 1});
}

}  // namespace ruvo
