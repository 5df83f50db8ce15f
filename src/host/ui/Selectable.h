#pragma once

#include <string>

#include "host/ui/EventSystem.h"
#include "host/ui/Image.h"

namespace ruvo::host {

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

struct SpriteState {
    SpritePtr highlightedSprite;
    SpritePtr pressedSprite;
    SpritePtr disabledSprite;

    static constexpr auto fields =
        Fields(Field("highlightedSprite", &SpriteState::highlightedSprite),
               Field("pressedSprite", &SpriteState::pressedSprite),
               Field("disabledSprite", &SpriteState::disabledSprite));
};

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

/// A control that shows how it is being used.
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
    bool HearsEachTap() const override { return hearsEachTap; }

    /// Its own switch, together with those of the groups above.
    bool IsInteractable() const;
    void SetInteractable(bool value);

    State GetState() const { return state; }
    Transition GetTransition() const { return transition; }
    const ColorBlock& Colors() const { return colors; }
    const SpriteState& Sprites() const { return spriteState; }
    /// What shows the state: the graphic on the same object unless another one is set.
    Graphic* TargetGraphic() const;

    /// All that are enabled on active objects, interactable or not, in no particular order.
    static const std::vector<Selectable*>& AllActive();

protected:
    /// Whether it was on the screen before this frame. Until then, changes need no fading.
    bool IsSeen() const;
    /// Shows a state. `instant` leaves out the fading.
    virtual void DoStateTransition(State state, bool instant);
    /// Sets this trigger of the object's animator, and takes back those of the other states.
    void TriggerAnimation(const std::string& trigger, bool instant);

private:
    void Refresh(bool instant = false);

    bool interactable = true;
    bool hearsEachTap = false;
    bool isPressed = false;
    bool isOver = false;
    /// The frame.
    int64_t enabledIn = 0;
    State state = State::Normal;
    Transition transition = Transition::ColorTint;
    ColorBlock colors;
    SpriteState spriteState;
    AnimationTriggers animationTriggers;
    Ref<Graphic> targetGraphic;

public:
    static constexpr auto fields =
        Fields(Field("interactable", &Selectable::interactable),
               Field("hearsEachTap", &Selectable::hearsEachTap),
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

/// Lets at most one of its toggles be on, hidden ones too. Whoever joins while one is on goes off.
class ToggleGroup : public Component {
public:
    /// Whether the one that is on can be switched off by a touch.
    bool AllowsNone() const { return allowSwitchOff; }
    void SetAllowsNone(bool value) { allowSwitchOff = value; }
    Toggle* ActiveToggle() const;

private:
    friend class Toggle;

    bool allowSwitchOff = false;
    std::vector<Toggle*> toggles;

public:
    static constexpr auto fields = Fields(Field("allowSwitchOff", &ToggleGroup::allowSwitchOff));
};

class Toggle : public Selectable, public PointerClickHandler {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDestroyed() override;
    void OnPointerClick(const PointerPtr& pointer) override;
    bool HearsEachTap() const override { return true; }

    bool IsOn() const { return isOn; }
    void SetIsOn(bool value);
    ToggleGroup* Group() const { return group.Get(); }
    void SetGroup(ToggleGroup* value);

    /// Only when the value has really changed.
    Event<bool> ValueChanged;

private:
    void Join();
    void ShowValue(float seconds);

    bool isOn = false;
    Ref<ToggleGroup> group;
    /// Seen only while it is on.
    Ref<Graphic> graphic;

public:
    static constexpr auto fields =
        Fields(Field("isOn", &Toggle::isOn), Field("group", &Toggle::group),
               Field("graphic", &Toggle::graphic), Selectable::fields);
};

/// A value set by a handle on a track. The fill and the handle move within their parents.
class Slider : public Selectable, public DragHandler {
public:
    void OnEnabled() override;
    void OnPointerDown(const PointerPtr& pointer) override;
    void OnDrag(const PointerPtr& pointer) override;
    bool HearsEachTap() const override { return true; }

    float Value() const { return value; }
    void SetValue(float newValue);
    float MinValue() const { return minValue; }
    void SetRange(float min, float max);

    Event<float> ValueChanged;

private:
    float Limit(float value) const;
    void ShowValue();
    void Follow(const PointerPtr& pointer);

    float minValue = 0;
    float maxValue = 1;
    bool wholeNumbers = false;
    float value = 0;
    Ref<RectTransform> fillRect;
    Ref<RectTransform> handleRect;

public:
    static constexpr auto fields =
        Fields(Field("minValue", &Slider::minValue), Field("maxValue", &Slider::maxValue),
               Field("wholeNumbers", &Slider::wholeNumbers), Field("value", &Slider::value),
               Field("fillRect", &Slider::fillRect), Field("handleRect", &Slider::handleRect),
               Selectable::fields);
};

}  // namespace ruvo::host

namespace ruvo {

template <>
inline constexpr std::array enumNames<host::Selectable::Transition> = {"none", "colorTint",
                                                                       "spriteSwap", "animation"};

}  // namespace ruvo
