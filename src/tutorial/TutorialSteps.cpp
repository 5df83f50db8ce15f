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

void TutorialSubUiBase::Show(const TutorialData& step, TutorialHand& tutorialHand) {
    currentData = step;
    hand = &tutorialHand;
    GetNode().SetActive(true);
    tutorialHand.GetNode().SetParent(&handAnchor->GetNode());
    host::RectTransform::Of(&tutorialHand.GetNode())->SetAnchoredPosition({0, 0});
    PointAt(Vector2(0));
    tutorialHand.GetNode().SetActive(true);
}

void TutorialSubUiBase::Hide() {
    GetNode().SetActive(false);
    hand = nullptr;
}

const host::Node* TutorialSubUiBase::Target() const {
    return uiCanvas->GetCurrentTargetObject();
}

Vector2 TutorialSubUiBase::GetLocalPosition(const host::Node* target,
                                            Vector2 normalizedPoint) const {
    const auto* const rect = host::RectTransform::Of(target);
    if (!rect) return Vector2(0);
    return host::RectTransform::Of(&GetNode())
        ->ScreenToLocal(rect->LocalToScreen(rect->GetRect().PointAt(normalizedPoint)));
}

void TutorialSubUiBase::PointAt(Vector2 position) {
    hand->RotateToFit(host::RectTransform::Of(&GetNode())->GetRect(), position);
    handAnchor->SetAnchoredPosition(position);
}

// Steps with text

void TutorialTextBubble::OnCreated() {
    Listen(bubble->BtnBubble().Clicked, [this] {
        // Two fingers may be lifted in the same frame, so only the first tap counts.
        if (!std::exchange(clickCooldown, true)) uiCanvas->GetCurrentMgr().NextStep();
    });
}

void TutorialTextBubble::Show(const TutorialData& step, TutorialHand& tutorialHand) {
    TutorialSubUiBase::Show(step, tutorialHand);
    StopCoroutines();
    Start(RunTapCooldown());
    const std::string_view language = uiCanvas->GetCurrentMgr().GetLanguageKey();
    bubble->SetContent(LanguageMgr::getText(Format("{0}{1}", language, step.id)));
    const std::string animationSet = step.extraData.GetValue("ruvo");
    imgRuvo->PlayAnimation(animationSet.empty() ? 1 : std::stoi(animationSet));
    if (step.type == Def::TutorialType::TextBubble) {
        host::RectTransform::Of(&imgRuvo->GetNode())->SetAnchoredPosition(step.position);
    }
    darkOverlay->SetActive(!Target());
    extendedTouchArea->SetActive(!Target());
    UpdateHandPosition();
    using enum TutorialHand::PlayMode;
    tutorialHand.PlayAnimation(Target() ? Click : Nod);
}

void TutorialTextBubble::UpdateHandPosition() {
    const host::Node* const target = Target();
    PointAt(target ? GetLocalPosition(target, {0.5f, 0.3f})
                   : GetLocalPosition(&bubble->GetNode(), handPositionInBubble));
}

host::Coroutine TutorialTextBubble::RunTapCooldown() {
    const auto setWaiting = [this](bool isWaiting) {
        clickCooldown = isWaiting;
        bubble->BtnBubble().SetInteractable(!isWaiting);
        hand->SetVisible(!isWaiting || Target());
    };
    setWaiting(true);
    co_await host::Seconds(COOLDOWN_TIME);
    setWaiting(false);
}

void TutorialImage::Show(const TutorialData& step, TutorialHand& tutorialHand) {
    TutorialTextBubble::Show(step, tutorialHand);
    imgContent->SetSprite(
        Service<CCSpriteController>().getSpriteByName(step.extraData.GetValue("image")));
}

// Steps that point at a target

void TutorialButton::Show(const TutorialData& step, TutorialHand& tutorialHand) {
    TutorialSubUiBase::Show(step, tutorialHand);
    UpdateHandPosition();
    tutorialHand.PlayAnimation(HandPlayMode());
}

void TutorialButton::UpdateHandPosition() {
    const host::Node* const target = Target();
    handAnchor->GetNode().SetActive(target != nullptr);
    const Vector2 center = GetLocalPosition(target);
    Vector2 offset = currentData.position;
    const float minY = host::RectTransform::Of(&GetNode())->GetRect().min.y;
    if (center.y + offset.y - TutorialHand::length < minY) offset.y = -offset.y;
    PointAt(center + offset);
    // The highlight stays on the target even if the hand is beside it.
    highlight->SetAnchoredPosition(-offset);
}

void TutorialDrag::Show(const TutorialData& step, TutorialHand& tutorialHand) {
    TutorialSubUiBase::Show(step, tutorialHand);
    handTween.Stop();
    const std::string path = step.extraData.GetValue("onDrop");
    const host::Node* const endTarget =
        path.empty() ? nullptr : Service<host::Scenes>().FindNodeByPath(path);
    const Vector2 start = GetLocalPosition(Target()) + step.position;
    const Vector2 end = endTarget ? GetLocalPosition(endTarget) : start;
    tutorialHand.PlayAnimation(TutorialHand::PlayMode::none);
    handAnchor->SetAnchoredPosition(start);
    handTween = host::PlayForever(
        {host::Change(
             *handAnchor, [start] { return start; },
             [rect = &*handAnchor](Vector2 place) { rect->SetAnchoredPosition(place); }, end, 1)
             .Ease(host::Ease::InOutSine)});
}

void TutorialDrag::Hide() {
    handTween.Stop();
    TutorialSubUiBase::Hide();
}

void TutorialButton3D::Show(const TutorialData& step, TutorialHand& tutorialHand) {
    TutorialSubUiBase::Show(step, tutorialHand);
    UpdateHandPosition();
    tutorialHand.PlayAnimation(TutorialHand::PlayMode::Click);
}

void TutorialButton3D::UpdateHandPosition() {
    const host::Node* const target = Target();
    const host::Camera* const camera = Service<host::Cameras>().Main();
    const bool isKnown = target && camera;
    const Vector3 viewportPoint =
        isKnown ? camera->WorldToViewport(target->transform.WorldPosition()) : Vector3(0);
    const bool isVisible = isKnown && viewportPoint.x >= 0 && viewportPoint.x <= 1;
    handAnchor->GetNode().SetActive(isVisible);
    imgArrow->GetNode().SetActive(isKnown && !isVisible);
    if (!isKnown) return;

    const Vector2 size = host::RectTransform::Of(&GetNode())->Size();
    const auto toLocalPoint = [&](float x, float y) { return (Vector2(x, y) - 0.5f) * size; };
    if (isVisible) {
        return PointAt(toLocalPoint(viewportPoint.x, viewportPoint.y) + currentData.position);
    }
    // Keeps the whole arrow visible at the edge of the screen.
    const Vector2 range = size - imgArrow->Size();
    imgArrow->SetAnchoredPosition(
        (Vector2(std::clamp(viewportPoint.x, 0.0f, 1.0f), std::clamp(viewportPoint.y, 0.0f, 1.0f)) -
         0.5f) *
        range);
    imgArrow->GetNode().transform.SetScale({viewportPoint.x < 0 ? -1 : 1, 1, 1});
}

}  // namespace ruvo
