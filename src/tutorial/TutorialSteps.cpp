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

constexpr Vector2 besideTheText{0.88f, 0.32f};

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

Vector2 TutorialSubUiBase::PlaceOf(const host::Node* target, Vector2 share) const {
    const auto* const rect = host::RectTransform::Of(target);
    if (!rect) return Vector2(0);
    return host::RectTransform::Of(&GetNode())
        ->FromScreen(rect->ToScreen(rect->GetRect().At(share)));
}

void TutorialSubUiBase::PointAt(Vector2 place) {
    hand->ComeFromInside(host::RectTransform::Of(&GetNode())->GetRect(), place);
    rectHandLocate->SetAnchoredPosition(place);
}

// The guide speaks

void TutorialTextBubble::OnCreated() {
    Listen(bubble->BtnBubble().Clicked, [this] {
        // Two fingers may be lifted in one frame, before the next step is shown.
        if (!std::exchange(clickCooldown, true)) uiCanvas->GetCurrentMgr().NextStep();
    });
}

void TutorialTextBubble::Show(const TutorialData& step, TutorialHand& itsHand) {
    TutorialSubUiBase::Show(step, itsHand);
    StopRoutines();
    Start(CoolDown());
    const std::string_view language = uiCanvas->GetCurrentMgr().GetLanguageKey();
    bubble->SetContent(LanguageMgr::getText(Format("{0}{1}", language, step.id)));
    const std::string pictures = step.extraData.GetValue("ruvo");
    imgRuvo->PlayAnimation(pictures.empty() ? 1 : std::stoi(pictures));
    if (step.type == Def::TutorialType::TextBubble) {
        host::RectTransform::Of(&imgRuvo->GetNode())->SetAnchoredPosition(step.position);
    }
    dark->SetActive(!Target());
    around->SetActive(!Target());
    PlaceHand();
    using enum TutorialHand::PlayMode;
    itsHand.PlayAnimation(Target() ? Click : Nod);
}

void TutorialTextBubble::PlaceHand() {
    const host::Node* const target = Target();
    PointAt(target ? PlaceOf(target, {0.5f, 0.3f}) : PlaceOf(&bubble->GetNode(), besideTheText));
}

host::Routine TutorialTextBubble::CoolDown() {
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

// The hand points

void TutorialButton::Show(const TutorialData& step, TutorialHand& itsHand) {
    TutorialSubUiBase::Show(step, itsHand);
    UpdateHandPosition();
    itsHand.PlayAnimation(Movement());
}

void TutorialButton::UpdateHandPosition() {
    const host::Node* const target = Target();
    rectHandLocate->GetNode().SetActive(target != nullptr);
    const Vector2 middle = PlaceOf(target);
    Vector2 beside = currentData.position;
    const float lowest = host::RectTransform::Of(&GetNode())->GetRect().min.y;
    if (middle.y + beside.y - TutorialHand::length < lowest) beside.y = -beside.y;
    PointAt(middle + beside);
    // The hand may stand beside what it points at; the light doesn't.
    light->SetAnchoredPosition(-beside);
}

void TutorialDrag::Show(const TutorialData& step, TutorialHand& itsHand) {
    TutorialSubUiBase::Show(step, itsHand);
    movement.Stop();
    const std::string path = step.extraData.GetValue("onDrop");
    const host::Node* const endTarget =
        path.empty() ? nullptr : Service<host::Scenes>().FindPath(path);
    const Vector2 start = PlaceOf(Target()) + step.position;
    const Vector2 end = endTarget ? PlaceOf(endTarget) : start;
    itsHand.PlayAnimation(TutorialHand::PlayMode::none);
    rectHandLocate->SetAnchoredPosition(start);
    movement = host::PlayForever(
        {host::Change(
             *rectHandLocate, [start] { return start; },
             [rect = &*rectHandLocate](Vector2 place) { rect->SetAnchoredPosition(place); }, end, 1)
             .Ease(host::Ease::InOutSine)});
}

void TutorialDrag::Hide() {
    movement.Stop();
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
    // It stands whole at the screen's edge.
    const Vector2 room = size - imgArrow->Size();
    imgArrow->SetAnchoredPosition(
        (Vector2(std::clamp(seen.x, 0.0f, 1.0f), std::clamp(seen.y, 0.0f, 1.0f)) - 0.5f) * room);
    imgArrow->GetNode().transform.SetScale({seen.x < 0 ? -1 : 1, 1, 1});
}

}  // namespace ruvo
