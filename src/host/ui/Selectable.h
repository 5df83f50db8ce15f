#pragma once

#include <string>

#include "host/ui/EventSystem.h"
#include "host/ui/Image.h"

namespace ruvo::host {

/// The tint for each state of a control. Used by `Transition::ColorTint`.
struct ColorBlock {
    Color normalColor;
    Color highlightedColor;
    Color pressedColor{0.8f, 0.8f, 0.8f, 1};
    Color disabledColor{0.8f, 0.8f, 0.8f, 0.5f};
    float colorMultiplier = 1;
    float fadeDuration = 0.08f;

    static constexpr auto fields = Fields(Field("normalColor", &ColorBlock::normalColor),
                                          Field("highlightedColor", &ColorBlock::highlightedColor),
                                          Field("pressedColor", &ColorBlock::pressedColor),
                                          Field("disabledColor", &ColorBlock::disabledColor),
                                          Field("colorMultiplier", &ColorBlock::colorMultiplier),
                                          Field("fadeDuration", &ColorBlock::fadeDuration));
};

/// The sprite for each state of a control. Used by `Transition::SpriteSwap`.
struct SpriteState {
    SpritePtr highlightedSprite;
    SpritePtr pressedSprite;
    SpritePtr disabledSprite;

    static constexpr auto fields =
        Fields(Field("highlightedSprite", &SpriteState::highlightedSprite),
               Field("pressedSprite", &SpriteState::pressedSprite),
               Field("disabledSprite", &SpriteState::disabledSprite));
};

/// The animator trigger for each state of a control. Used by `Transition::Animation`.
struct AnimationTriggers {
    std::string normalTrigger = "Normal";
    std::string highlightedTrigger = "Highlighted";
    std::string pressedTrigger = "Pressed";
    std::string disabledTrigger = "Disabled";

    static constexpr auto fields =
        Fields(Field("normalTrigger", &AnimationTriggers::normalTrigger),
               Field("highlightedTrigger", &AnimationTriggers::highlightedTrigger),
               Field("pressedTrigger", &AnimationTriggers::pressedTrigger),
               Field("disabledTrigger", &AnimationTriggers::disabledTrigger));
};

/// Base class for controls that can be highlighted, pressed or disabled.
class Selectable : public Component,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public PointerEnterHandler,
                   public PointerExitHandler {
public:
    using Requires = std::tuple<RectTransform>;
    enum class State : uint8_t { Normal, Highlighted, Pressed, Disabled };
    enum class Transition : uint8_t { None, ColorTint, SpriteSwap, Animation };

    void OnEnabled() override;
    void OnDisabled() override;
    void OnPointerDown(const PointerPtr& pointer) override;
    void OnPointerUp(const PointerPtr& pointer) override;
    void OnPointerEnter(const PointerPtr& pointer) override;
    void OnPointerExit(const PointerPtr& pointer) override;
    bool AcceptsDoubleTaps() const override { return acceptsDoubleTaps; }

    /// Returns true if the control and all canvas groups that contain it are interactable.
    bool IsInteractable() const;
    void SetInteractable(bool value);

    State GetState() const { return state; }
    Transition GetTransition() const { return transition; }
    const ColorBlock& Colors() const { return colors; }
    const SpriteState& Sprites() const { return spriteState; }
    /// Returns the graphic that displays the control's state. Defaults to the graphic on the same
    /// object.
    Graphic* TargetGraphic() const;

    /// Returns all enabled controls on active objects, in no particular order. Includes
    /// non-interactable controls.
    static const std::vector<Selectable*>& AllActive();

protected:
    /// Returns true if the control was already visible before this frame. If it wasn't, state
    /// changes aren't animated.
    bool WasAlreadyVisible() const;
    /// Transitions to a state. If `instant` is true, the change isn't animated.
    virtual void TransitionTo(State state, bool instant);
    /// Sets an animator trigger and resets the triggers of all other states.
    void TriggerAnimation(const std::string& trigger, bool instant);

private:
    void Refresh(bool instant = false);

    bool isInteractable = true;
    bool acceptsDoubleTaps = false;
    bool isPressed = false;
    bool isHovered = false;
    /// The frame in which the control was last enabled.
    int64_t lastEnabledFrame = 0;
    State state = State::Normal;
    Transition transition = Transition::ColorTint;
    ColorBlock colors;
    SpriteState spriteState;
    AnimationTriggers animationTriggers;
    Ref<Graphic> targetGraphic;

public:
    static constexpr auto fields =
        Fields(Field("interactable", &Selectable::isInteractable),
               Field("hearsEachTap", &Selectable::acceptsDoubleTaps),
               Field("transition", &Selectable::transition), Field("colors", &Selectable::colors),
               Field("spriteState", &Selectable::spriteState),
               Field("animationTriggers", &Selectable::animationTriggers),
               Field("targetGraphic", &Selectable::targetGraphic));
};

class Button : public Selectable, public PointerClickHandler {
public:
    void OnPointerClick(const PointerPtr& pointer) override;

    Event<> Clicked;
};

class Toggle;

/// A radio button group: at most one of its toggles is on, including hidden ones. A toggle that
/// joins the group is switched off if another one is already on.
class ToggleGroup : public Component {
public:
    /// Whether the player can switch off the active toggle, leaving none on.
    bool AllowsSwitchOff() const { return allowsSwitchOff; }
    void SetAllowsSwitchOff(bool value) { allowsSwitchOff = value; }
    Toggle* ActiveToggle() const;

private:
    friend class Toggle;

    bool allowsSwitchOff = false;
    std::vector<Toggle*> toggles;

public:
    static constexpr auto fields = Fields(Field("allowSwitchOff", &ToggleGroup::allowsSwitchOff));
};

class Toggle : public Selectable, public PointerClickHandler {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDestroyed() override;
    void OnPointerClick(const PointerPtr& pointer) override;
    bool AcceptsDoubleTaps() const override { return true; }

    bool IsOn() const { return isOn; }
    void SetIsOn(bool value);
    ToggleGroup* Group() const { return group.Get(); }
    void SetGroup(ToggleGroup* value);

    /// Raised when the toggle is switched on or off.
    Event<bool> ValueChanged;

private:
    void JoinGroup();
    void ShowValue(float seconds);

    bool isOn = false;
    Ref<ToggleGroup> group;
    /// A graphic that is shown while the toggle is on, e.g. a check mark.
    Ref<Graphic> checkmark;

public:
    static constexpr auto fields =
        Fields(Field("isOn", &Toggle::isOn), Field("group", &Toggle::group),
               Field("graphic", &Toggle::checkmark), Selectable::fields);
};

/// A horizontal slider. Its value controls the anchors of the fill and the handle.
class Slider : public Selectable, public DragHandler {
public:
    void OnEnabled() override;
    void OnPointerDown(const PointerPtr& pointer) override;
    void OnDrag(const PointerPtr& pointer) override;
    bool AcceptsDoubleTaps() const override { return true; }

    float Value() const { return value; }
    void SetValue(float newValue);
    float MinValue() const { return minValue; }
    void SetRange(float min, float max);

    Event<float> ValueChanged;

private:
    float ClampValue(float value) const;
    void ShowValue();
    void UpdateValue(const PointerPtr& pointer);

    float minValue = 0;
    float maxValue = 1;
    bool roundsToIntegers = false;
    float value = 0;
    Ref<RectTransform> fillRect;
    Ref<RectTransform> handleRect;

public:
    static constexpr auto fields =
        Fields(Field("minValue", &Slider::minValue), Field("maxValue", &Slider::maxValue),
               Field("wholeNumbers", &Slider::roundsToIntegers), Field("value", &Slider::value),
               Field("fillRect", &Slider::fillRect), Field("handleRect", &Slider::handleRect),
               Selectable::fields);
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::Selectable::Transition> = {"none", "colorTint",
                                                                       "spriteSwap", "animation"};

}  // namespace ruvo
