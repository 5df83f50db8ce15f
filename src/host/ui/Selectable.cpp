#include "host/ui/Selectable.h"

#include <algorithm>
#include <cmath>
#include <concepts>

#include "base/Services.h"
#include "host/motion/Animator.h"
#include "host/time/Clock.h"
#include "host/ui/Canvas.h"

namespace ruvo::host {

namespace {

struct ActiveSelectables {
    std::vector<Selectable*> selectables;
};

/// True if an enabled canvas group on the object or one of its ancestors satisfies `matches`.
bool HasMatchingGroup(const Node& node, const std::predicate<const CanvasGroup&> auto& matches) {
    for (const Node* ancestor = &node; ancestor; ancestor = ancestor->Parent()) {
        const auto* const group = ancestor->Peek<CanvasGroup>();
        if (group && group->IsEnabled() && matches(*group)) return true;
    }
    return false;
}

}  // namespace

const std::vector<Selectable*>& Selectable::AllActive() {
    return Service<ActiveSelectables>().selectables;
}

void Selectable::OnEnabled() {
    Service<ActiveSelectables>().selectables.push_back(this);
    lastEnabledFrame = Service<Clock>().FrameCount();
    isPressed = isHovered = false;
    Refresh(true);
}

void Selectable::OnDisabled() {
    std::erase(Service<ActiveSelectables>().selectables, this);
}

bool Selectable::IsInteractable() const {
    const auto isDisabled = [](const CanvasGroup& group) { return !group.IsInteractable(); };
    return isInteractable && !HasMatchingGroup(GetNode(), isDisabled);
}

void Selectable::SetInteractable(bool value) {
    if (std::exchange(isInteractable, value) != value && IsRunning()) Refresh(!WasAlreadyVisible());
}

bool Selectable::WasAlreadyVisible() const {
    // A new screen stays transparent until the previous screen has disappeared.
    const auto isTransparent = [](const CanvasGroup& group) { return group.Alpha() == 0; };
    return Service<Clock>().FrameCount() > lastEnabledFrame &&
           !HasMatchingGroup(GetNode(), isTransparent);
}

Graphic* Selectable::TargetGraphic() const {
    return targetGraphic ? targetGraphic.Get() : GetNode().Peek<Graphic>();
}

void Selectable::OnPointerDown(const PointerPtr&) {
    isPressed = IsInteractable();
    Refresh();
}

void Selectable::OnPointerUp(const PointerPtr&) {
    isPressed = false;
    Refresh();
}

void Selectable::OnPointerEnter(const PointerPtr&) {
    isHovered = true;
    Refresh();
}

void Selectable::OnPointerExit(const PointerPtr&) {
    isHovered = false;
    Refresh();
}

void Selectable::Refresh(bool instant) {
    const State newState = !isInteractable          ? State::Disabled
                           : isPressed && isHovered ? State::Pressed
                           : isPressed || isHovered ? State::Highlighted
                                                    : State::Normal;
    if (std::exchange(state, newState) != newState || instant) TransitionTo(newState, instant);
}

void Selectable::TransitionTo(State newState, bool instant) {
    const auto selectByState = [newState](const auto& normal, const auto& highlighted,
                                          const auto& pressed, const auto& disabled) {
        return newState == State::Normal        ? normal
               : newState == State::Highlighted ? highlighted
               : newState == State::Pressed     ? pressed
                                                : disabled;
    };
    if (transition == Transition::Animation) {
        const auto& triggers = animationTriggers;
        return TriggerAnimation(selectByState(triggers.normalTrigger, triggers.highlightedTrigger,
                                              triggers.pressedTrigger, triggers.disabledTrigger),
                                instant);
    }
    Graphic* const graphic = TargetGraphic();
    if (!graphic) return;
    if (transition == Transition::ColorTint) {
        const Color tint = selectByState(colors.normalColor, colors.highlightedColor,
                                         colors.pressedColor, colors.disabledColor);
        graphic->CrossFade(tint * colors.colorMultiplier, instant ? 0 : colors.fadeDuration);
    } else if (transition == Transition::SpriteSwap) {
        if (auto* image = dynamic_cast<Image*>(graphic)) {
            image->SetOverrideSprite(selectByState(SpritePtr(), spriteState.highlightedSprite,
                                                   spriteState.pressedSprite,
                                                   spriteState.disabledSprite));
        }
    }
}

void Selectable::TriggerAnimation(const std::string& trigger, bool instant) {
    auto* const animator = GetNode().Get<Animator>();
    // Doesn't check `IsRunning`, since an animator can receive triggers before it starts.
    const bool isReady = animator && animator->HasController() && animator->IsEnabled() &&
                         GetNode().IsActiveInHierarchy();
    if (!isReady || trigger.empty()) return;
    for (const std::string* other :
         {&animationTriggers.normalTrigger, &animationTriggers.pressedTrigger,
          &animationTriggers.highlightedTrigger, &animationTriggers.disabledTrigger}) {
        animator->ResetTrigger(*other);
    }
    animator->SetTrigger(trigger);
    // Skips to the end of the state, which has the same name as its trigger.
    if (instant) animator->Play(trigger, 1);
}

void Button::OnPointerClick(const PointerPtr&) {
    if (IsInteractable()) Clicked();
}

Toggle* ToggleGroup::ActiveToggle() const {
    const auto found = std::ranges::find_if(toggles, &Toggle::IsOn);
    return found == toggles.end() ? nullptr : *found;
}

void Toggle::OnCreated() {
    JoinGroup();
    ShowValue(0);
}

void Toggle::OnDestroyed() {
    if (group) std::erase(group->toggles, this);
}

void Toggle::JoinGroup() {
    if (!group) return;
    if (group->ActiveToggle()) SetIsOn(false);
    group->toggles.push_back(this);
}

void Toggle::OnEnabled() {
    Selectable::OnEnabled();
    ShowValue(0);
}

void Toggle::SetGroup(ToggleGroup* value) {
    if (group) std::erase(group->toggles, this);
    group = value;
    JoinGroup();
}

void Toggle::OnPointerClick(const PointerPtr&) {
    if (!IsInteractable()) return;
    const bool mustStayOn = isOn && group && !group->AllowsSwitchOff();
    if (!mustStayOn) SetIsOn(!isOn);
}

void Toggle::SetIsOn(bool value) {
    if (std::exchange(isOn, value) == value) return;
    ShowValue(WasAlreadyVisible() ? 0.1f : 0);
    if (isOn && group) {
        for (const Ref<Toggle>& other :
             std::vector<Ref<Toggle>>(group->toggles.begin(), group->toggles.end())) {
            if (other && other != this) other->SetIsOn(false);
        }
    }
    ValueChanged(isOn);
}

void Toggle::ShowValue(float seconds) {
    if (checkmark) checkmark->CrossFade(white.WithAlpha(isOn ? 1 : 0), seconds);
}

void Slider::OnEnabled() {
    Selectable::OnEnabled();
    value = ClampValue(value);
    ShowValue();
}

float Slider::ClampValue(float requestedValue) const {
    const float clampedValue = std::clamp(requestedValue, minValue, std::max(minValue, maxValue));
    return roundsToIntegers ? std::round(clampedValue) : clampedValue;
}

void Slider::SetValue(float newValue) {
    const float clampedValue = ClampValue(newValue);
    if (std::exchange(value, clampedValue) == clampedValue) return;
    ShowValue();
    ValueChanged(value);
}

void Slider::SetRange(float min, float max) {
    minValue = min;
    maxValue = max;
    SetValue(value);
    ShowValue();
}

void Slider::ShowValue() {
    const float fraction = maxValue > minValue ? (value - minValue) / (maxValue - minValue) : 0;
    if (fillRect) fillRect->SetAnchorMax({fraction, fillRect->AnchorMax().y});
    if (handleRect) {
        handleRect->SetAnchorMin({fraction, handleRect->AnchorMin().y});
        handleRect->SetAnchorMax({fraction, handleRect->AnchorMax().y});
    }
}

void Slider::OnPointerDown(const PointerPtr& pointer) {
    Selectable::OnPointerDown(pointer);
    UpdateValue(pointer);
}

void Slider::OnDrag(const PointerPtr& pointer) {
    UpdateValue(pointer);
}

void Slider::UpdateValue(const PointerPtr& pointer) {
    const RectTransform* moving = handleRect ? handleRect.Get() : fillRect.Get();
    const RectTransform* track = moving ? moving->Parent() : nullptr;
    if (!track || !IsInteractable() || track->Width() <= 0) return;
    const Rect rect = track->GetRect();
    const float fraction = (track->ScreenToLocal(pointer->position).x - rect.min.x) / rect.Width();
    SetValue(minValue + std::clamp(fraction, 0.0f, 1.0f) * (maxValue - minValue));
}

}  // namespace ruvo::host
