#pragma once

#include "definitions/def/Screens.h"
#include "host/objects/Part.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A button that plays a click sound and reports its clicks to `UIEventManager`.
class UIButton : public host::Button {
public:
    /// A graphic whose colour or sprite changes with the button's state. The button's own graphic
    /// only changes if `additionalData` contains it.
    struct GraphicData {
        host::Ref<host::Graphic> targetGraphic;
        host::ColorBlock colorBlock;
        host::SpriteState sprState;

        static constexpr auto fields = Fields(Field("targetGraphic", &GraphicData::targetGraphic),
                                              Field("colorBlock", &GraphicData::colorBlock),
                                              Field("sprState", &GraphicData::sprState));
    };

    void OnCreated() override;

    virtual void Show() { GetNode().SetActive(true); }
    virtual void Hide() { GetNode().SetActive(false); }
    /// Shows the button as selected. Does nothing unless overridden.
    virtual void OnSelected() {}
    /// Shows the button as deselected. Does nothing unless overridden.
    virtual void OnUnSelected() {}

    virtual void setText(std::string_view text);
    virtual std::string getText() const;
    /// Returns the button's label, or null if the button has none.
    UIText* Text() const;

    void PlayClickSound() const;
    void OverrideClickSound(Def::SoundID sound) { clickSoundID = static_cast<int32_t>(sound); }

protected:
    void TransitionTo(State state, bool instant) override;

private:
    std::vector<GraphicData> additionalData;
    mutable host::Ref<UIText> mText;
    int32_t clickSoundID = 1;

public:
    static constexpr auto fields =
        Fields(Field("additionalData", &UIButton::additionalData),
               Field("clickSoundID", &UIButton::clickSoundID), host::Button::fields);
};

/// A button whose label has a coloured background.
class V2UIButton : public UIButton {
public:
    virtual void OnTint(host::Color color) { titleBg->SetColor(color); }

private:
    host::Part<host::Image> titleBg{this, "TextBg"};
};

}  // namespace ruvo
