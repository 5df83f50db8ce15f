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
    std::vector<Selectable*> all;
};

/// Whether a canvas group at the object or above it is such.
bool IsInGroup(const Node& node, const std::predicate<const CanvasGroup&> auto& isSuch) {
    for (const Node* above = &node; above; above = above->Parent()) {
        const auto* const group = above->Peek<CanvasGroup>();
        if (group && group->IsEnabled() && isSuch(*group)) return true;
    }
    return false;
}

}  // namespace

const std::vector<Selectable*>& Selectable::AllActive() {
    return Service<ActiveSelectables>().all;
}

void Selectable::OnEnabled() {
    Service<ActiveSelectables>().all.push_back(this);
    enabledIn = Service<Clock>().FrameCount();
    isPressed = isOver = false;
    Refresh(true);
}

void Selectable::OnDisabled() {
    std::erase(Service<ActiveSelectables>().all, this);
}

bool Selectable::IsInteractable() const {
    const auto isOff = [](const CanvasGroup& group) { return !group.IsInteractable(); };
    return interactable && !IsInGroup(GetNode(), isOff);
}

void Selectable::SetInteractable(bool value) {
    if (std::exchange(interactable, value) != value && IsRunning()) Refresh(!IsSeen());
}

bool Selectable::IsSeen() const {
    // A new screen stands there transparent until the last one has gone.
    const auto isClear = [](const CanvasGroup& group) { return group.Alpha() == 0; };
    return Service<Clock>().FrameCount() > enabledIn && !IsInGroup(GetNode(), isClear);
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
    isOver = true;
    Refresh();
}

void Selectable::OnPointerExit(const PointerPtr&) {
    isOver = false;
    Refresh();
}

void Selectable::Refresh(bool instant) {
    const State now = !interactable         ? State::Disabled
                      : isPressed && isOver ? State::Pressed
                      : isPressed || isOver ? State::Highlighted
                                            : State::Normal;
    if (std::exchange(state, now) != now || instant) DoStateTransition(now, instant);
}

void Selectable::DoStateTransition(State shown, bool instant) {
    const auto choose = [shown](const auto& normal, const auto& highlighted, const auto& pressed,
                                const auto& disabled) {
        return shown == State::Normal        ? normal
               : shown == State::Highlighted ? highlighted
               : shown == State::Pressed     ? pressed
                                             : disabled;
    };
    if (transition == Transition::Animation) {
        const auto& triggers = animationTriggers;
        return TriggerAnimation(choose(triggers.normalTrigger, triggers.highlightedTrigger,
                                       triggers.pressedTrigger, triggers.disabledTrigger),
                                instant);
    }
    Graphic* const graphic = TargetGraphic();
    if (!graphic) return;
    if (transition == Transition::ColorTint) {
        const Color tint = choose(colors.normalColor, colors.highlightedColor, colors.pressedColor,
                                  colors.disabledColor);
        graphic->CrossFade(tint * colors.colorMultiplier, instant ? 0 : colors.fadeDuration);
    } else if (transition == Transition::SpriteSwap) {
        if (auto* image = dynamic_cast<Image*>(graphic)) {
            image->SetOverrideSprite(choose(SpritePtr(), spriteState.highlightedSprite,
                                            spriteState.pressedSprite, spriteState.disabledSprite));
        }
    }
}

void Selectable::TriggerAnimation(const std::string& trigger, bool instant) {
    auto* const animator = GetNode().Get<Animator>();
    // An animator that is only about to start keeps the trigger.
    const bool isReady = animator && animator->HasController() && animator->IsEnabled() &&
                         GetNode().IsActiveInHierarchy();
    if (!isReady || trigger.empty()) return;
    for (const std::string* other :
         {&animationTriggers.normalTrigger, &animationTriggers.pressedTrigger,
          &animationTriggers.highlightedTrigger, &animationTriggers.disabledTrigger}) {
        animator->ResetTrigger(*other);
    }
    animator->SetTrigger(trigger);
    // Its state has the same name.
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
    Join();
    ShowValue(0);
}

void Toggle::OnDestroyed() {
    if (group) std::erase(group->toggles, this);
}

void Toggle::Join() {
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
    Join();
}

void Toggle::OnPointerClick(const PointerPtr&) {
    if (!IsInteractable()) return;
    const bool mustStay = isOn && group && !group->AllowsNone();
    if (!mustStay) SetIsOn(!isOn);
}

void Toggle::SetIsOn(bool value) {
    if (std::exchange(isOn, value) == value) return;
    ShowValue(IsSeen() ? 0.1f : 0);
    if (isOn && group) {
        for (const Ref<Toggle>& other :
             std::vector<Ref<Toggle>>(group->toggles.begin(), group->toggles.end())) {
            if (other && other != this) other->SetIsOn(false);
        }
    }
    ValueChanged(isOn);
}

void Toggle::ShowValue(float seconds) {
    if (graphic) graphic->CrossFade(white.WithAlpha(isOn ? 1 : 0), seconds);
}

void Slider::OnEnabled() {
    Selectable::OnEnabled();
    value = Limit(value);
    ShowValue();
}

float Slider::Limit(float wanted) const {
    const float limited = std::clamp(wanted, minValue, std::max(minValue, maxValue));
    return wholeNumbers ? std::round(limited) : limited;
}

void Slider::SetValue(float newValue) {
    const float limited = Limit(newValue);
    if (std::exchange(value, limited) == limited) return;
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
    const float share = maxValue > minValue ? (value - minValue) / (maxValue - minValue) : 0;
    if (fillRect) fillRect->SetAnchorMax({share, fillRect->AnchorMax().y});
    if (handleRect) {
        handleRect->SetAnchorMin({share, handleRect->AnchorMin().y});
        handleRect->SetAnchorMax({share, handleRect->AnchorMax().y});
    }
}

void Slider::OnPointerDown(const PointerPtr& pointer) {
    Selectable::OnPointerDown(pointer);
    Follow(pointer);
}

void Slider::OnDrag(const PointerPtr& pointer) {
    Follow(pointer);
}

void Slider::Follow(const PointerPtr& pointer) {
    const RectTransform* moving = handleRect ? handleRect.Get() : fillRect.Get();
    const RectTransform* track = moving ? moving->Parent() : nullptr;
    if (!track || !IsInteractable() || track->Width() <= 0) return;
    const Rect rect = track->GetRect();
    const float share = (track->FromScreen(pointer->position).x - rect.min.x) / rect.Width();
    SetValue(minValue + std::clamp(share, 0.0f, 1.0f) * (maxValue - minValue));
}

}  // namespace ruvo::host
