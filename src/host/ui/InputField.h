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
    bool KeepsFocus() const override { return keepsFocus; }

    const std::string& GetText() const { return text; }
    void SetText(std::string_view value);
    /// Sets the maximum length of typed text in UTF-16 code units, or 0 for no limit.
    void SetCharacterLimit(int32_t value) { characterLimit = value; }

    /// Sets the component that displays the text. Must be called before `OnCreated`.
    void SetTextComponent(Text* value) { textComponent = value; }

    bool IsFocused() const;
    void Focus();

    Event<const std::string&> ValueChanged;
    /// Raised with the text when the field loses focus, or when Enter is pressed in a single-line
    /// field. Pressing Enter doesn't clear the focus.
    Event<const std::string&> EditEnded;

private:
    friend class Caret;

    void BeginEditing(std::size_t position);
    void EndEditing();
    /// Moves the focus to the next text field on the same canvas, or to the previous one if
    /// `isBackward` is true.
    void FocusAdjacentField(bool isBackward) const;
    /// Replaces the selection, or inserts text at the caret if nothing is selected. Truncates
    /// `replacement` if the result would exceed the character limit.
    void Replace(std::string_view replacement);
    void InsertText(const KeyboardEvent& event);
    void MoveCaret(std::size_t position, bool extendSelection);
    std::size_t NextCharacterOffset(std::size_t position) const;
    /// Returns the position one character from the caret in the key's direction, or one word if
    /// Ctrl is held.
    std::size_t GetCaretTarget(const KeyboardEvent& event) const;
    /// Returns the start (for Home) or the end (for End) of the line that contains the caret.
    std::size_t GetLineEdge(Key key) const;
    std::size_t SelectionStart() const { return std::min(caretOffset, selectionAnchor); }
    std::size_t SelectionEnd() const { return std::max(caretOffset, selectionAnchor); }
    void Show();
    void ScrollToCaret();

    std::string text;
    int32_t characterLimit = 0;
    bool isMultiline = false;
    bool keepsFocus = false;
    Ref<Text> textComponent;
    Ref<Graphic> placeholder;
    /// The control to click when Enter is pressed, e.g. a send button or the next text field.
    Ref<Selectable> submitControl;
    Color caretColor{0.2f, 0.2f, 0.3f, 1};
    Color selectionColor{0.4f, 0.7f, 1, 0.4f};

    /// The caret position, as a byte offset into `text`.
    std::size_t caretOffset = 0;
    /// The fixed end of the selection. Equals `caretOffset` if nothing is selected.
    std::size_t selectionAnchor = 0;
    /// The length in bytes of the input method's preedit text, which ends at the caret.
    std::size_t compositionLength = 0;
    bool isEditing = false;
    /// The scroll offset that keeps the caret visible.
    Vector2 scrollOffset{0};
    /// The text's anchored position when the field isn't scrolled.
    Vector2 unscrolledPosition{0};
    double lastCaretMoveTime = 0;
    Ref<Graphic> caretGraphic;

public:
    static constexpr auto fields = Fields(
        Field("text", &InputField::text), Field("characterLimit", &InputField::characterLimit),
        Field("multiLine", &InputField::isMultiline), Field("keepsKeys", &InputField::keepsFocus),
        Field("textComponent", &InputField::textComponent),
        Field("placeholder", &InputField::placeholder), Field("button", &InputField::submitControl),
        Field("caretColor", &InputField::caretColor),
        Field("selectionColor", &InputField::selectionColor), Selectable::fields);
};

}  // namespace ruvo::host
