#pragma once

#include "host/device/Input.h"
#include "host/ui/Selectable.h"
#include "host/ui/Text.h"

namespace ruvo::host {

/// A text that the player types.
class InputField : public Selectable,
                   public PointerClickHandler,
                   public DragHandler,
                   public TypingHandler {
public:
    void OnCreated() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnPointerDown(const PointerPtr& pointer) override;
    void OnPointerClick(const PointerPtr& pointer) override;
    bool HearsEachTap() const override { return true; }
    void OnDrag(const PointerPtr& pointer) override;
    void OnTyped(const Typing& typing) override;
    bool KeepsKeys() const override { return keepsKeys; }

    const std::string& GetText() const { return text; }
    void SetText(std::string_view value);
    /// In UTF-16 units; 0 is no limit.
    void SetCharacterLimit(int32_t value) { characterLimit = value; }

    /// What shows the text; set before the field's creation hook runs.
    void SetTextComponent(Text* value) { textComponent = value; }

    bool IsFocused() const;
    void Focus();

    Event<const std::string&> ValueChanged;
    /// The player has finished: by the enter key, after which the field may still have the keys, or
    /// since it has lost them.
    Event<const std::string&> EditEnded;

private:
    friend class Caret;

    void Begin(std::size_t place);
    void End();
    /// Gives the keys to the next field on the same canvas, or to the one before.
    void GoOn(bool isBack) const;
    void Replace(std::string_view inserted);
    void TakeText(const Typing& typing);
    void MoveCaret(std::size_t place, bool keepSelection);
    std::size_t After(std::size_t place) const;
    /// How far a key takes the caret: over a letter or a word, to its left or right.
    std::size_t Reach(const Typing& typing) const;
    /// Where the caret's line begins or ends.
    std::size_t LineEdge(Key key) const;
    std::size_t SelectionStart() const { return std::min(caret, anchor); }
    std::size_t SelectionEnd() const { return std::max(caret, anchor); }
    void Show();
    void KeepCaretInSight();

    std::string text;
    int32_t characterLimit = 0;
    bool multiLine = false;
    bool keepsKeys = false;
    Ref<Text> textComponent;
    Ref<Graphic> placeholder;
    /// What the enter key clicks: the button that sends the text, or the next field.
    Ref<Selectable> button;
    Color caretColor{0.2f, 0.2f, 0.3f, 1};
    Color selectionColor{0.4f, 0.7f, 1, 0.4f};

    /// Bytes of the text. What lies between them is selected.
    std::size_t caret = 0;
    std::size_t anchor = 0;
    /// So many bytes before the caret are an input method's, which may still change them.
    std::size_t composed = 0;
    bool isEditing = false;
    /// How far the text has moved so that the caret can be seen, and where it stands otherwise.
    Vector2 shift{0};
    Vector2 restPosition{0};
    double caretMoved = 0;
    Ref<Graphic> caretGraphic;

public:
    static constexpr auto fields = Fields(
        Field("text", &InputField::text), Field("characterLimit", &InputField::characterLimit),
        Field("multiLine", &InputField::multiLine), Field("keepsKeys", &InputField::keepsKeys),
        Field("textComponent", &InputField::textComponent),
        Field("placeholder", &InputField::placeholder), Field("button", &InputField::button),
        Field("caretColor", &InputField::caretColor),
        Field("selectionColor", &InputField::selectionColor), Selectable::fields);
};

}  // namespace ruvo::host
