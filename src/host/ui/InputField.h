#pragma once

#include "host/device/Input.h"
#include "host/ui/Selectable.h"
#include "host/ui/Text.h"

namespace ruvo::host {

/// An editable text field.
class InputField : public Selectable,
                   public PointerClickHandler,
                   public DragHandler,
                   public KeyboardHandler {
public:
    void OnCreated() override;
    void OnDisabled() override;
    void OnFrame() override;
    void OnPointerDown(const PointerPtr& pointer) override;
    void OnPointerClick(const PointerPtr& pointer) override;
    bool AcceptsDoubleTaps() const override { return true; }
    void OnDrag(const PointerPtr& pointer) override;
    void OnKeyboardEvent(const KeyboardEvent& event) override;
    bool KeepsFocus() const override { return keepsKeys; }

    const std::string& GetText() const { return text; }
    void SetText(std::string_view value);
    /// Sets the maximum length in UTF-16 code units. 0 means no limit.
    void SetCharacterLimit(int32_t value) { characterLimit = value; }

    /// Sets the component that displays the text. Must be called before `OnCreated`.
    void SetTextComponent(Text* value) { textComponent = value; }

    bool IsFocused() const;
    void Focus();

    Event<const std::string&> ValueChanged;
    /// Raised when the field loses the focus, or when the player presses Enter in a single-line
    /// field. The field may keep the focus after Enter.
    Event<const std::string&> EditEnded;

private:
    friend class Caret;

    void BeginEditing(std::size_t position);
    void EndEditing();
    /// Moves the focus to the next or previous text field on the same canvas.
    void FocusNext(bool isBack) const;
    void Replace(std::string_view inserted);
    void EnterText(const KeyboardEvent& event);
    void MoveCaret(std::size_t position, bool keepSelection);
    std::size_t NextCharacter(std::size_t position) const;
    /// Returns the position one character away from the caret, or one word if Ctrl is held. The key
    /// determines the direction.
    std::size_t CaretTarget(const KeyboardEvent& event) const;
    /// Returns the start or end of the caret's line, for the Home or End key.
    std::size_t LineEdge(Key key) const;
    std::size_t SelectionStart() const { return std::min(caret, anchor); }
    std::size_t SelectionEnd() const { return std::max(caret, anchor); }
    void Show();
    void ScrollToCaret();

    std::string text;
    int32_t characterLimit = 0;
    bool multiLine = false;
    bool keepsKeys = false;
    Ref<Text> textComponent;
    Ref<Graphic> placeholder;
    /// The control that Enter clicks, e.g. a send button or the next text field.
    Ref<Selectable> button;
    Color caretColor{0.2f, 0.2f, 0.3f, 1};
    Color selectionColor{0.4f, 0.7f, 1, 0.4f};

    /// The caret and the other end of the selection, as byte offsets.
    std::size_t caret = 0;
    std::size_t anchor = 0;
    /// The number of bytes before the caret that an input method is still composing.
    std::size_t compositionLength = 0;
    bool isEditing = false;
    /// The scroll offset that keeps the caret visible, and the text's position without scrolling.
    Vector2 scrollOffset{0};
    Vector2 restPosition{0};
    double lastCaretMoveTime = 0;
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
