#include "ui/screens/UIButton.h"

#include "ui/resources/SoundManager.h"
#include "ui/screens/UIEventManager.h"

namespace ruvo {

namespace {

using State = host::Selectable::State;

void Tint(host::Graphic& graphic, const host::ColorBlock& colors, State state, bool instant) {
    const host::Color tint = state == State::Normal        ? colors.normalColor
                             : state == State::Highlighted ? colors.highlightedColor
                             : state == State::Pressed     ? colors.pressedColor
                                                           : colors.disabledColor;
    graphic.CrossFade(tint * colors.colorMultiplier, instant ? 0 : colors.fadeDuration);
}

host::SpritePtr SelectSprite(const host::SpriteState& sprites, State state) {
    return state == State::Highlighted ? sprites.highlightedSprite
           : state == State::Pressed   ? sprites.pressedSprite
           : state == State::Disabled  ? sprites.disabledSprite
                                       : nullptr;
}

}  // namespace

void UIButton::OnCreated() {
    Listen(Clicked, [this] {
        PlayClickSound();
        UIEventManager::Instance().OnClick(*this);
    });
}

UIText* UIButton::Text() const {
    if (!mText) mText = GetNode().GetInChildren<UIText>();
    return mText.Get();
}

void UIButton::setText(std::string_view text) {
    if (UIText* const label = Text()) label->SetText(text);
}

std::string UIButton::getText() const {
    const UIText* const label = Text();
    return label ? label->GetText() : "";
}

void UIButton::PlayClickSound() const {
    SoundManager::Instance().PlaySoundEffect(clickSoundID, 0);
}

void UIButton::TransitionTo(State state, bool instant) {
    if (!GetNode().IsActiveInHierarchy()) return;
    if (GetTransition() == Transition::Animation) {
        return host::Button::TransitionTo(state, instant);
    }
    for (const auto& [graphic, colors, sprites] : additionalData) {
        if (graphic && GetTransition() == Transition::ColorTint) {
            Tint(*graphic, colors, state, instant);
        } else if (auto* image = dynamic_cast<host::Image*>(graphic.Get());
                   image && GetTransition() == Transition::SpriteSwap) {
            image->SetOverrideSprite(SelectSprite(sprites, state));
        }
    }
}

}  // namespace ruvo
