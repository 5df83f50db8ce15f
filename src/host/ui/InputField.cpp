#include "host/ui/InputField.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Clipboard.h"
#include "host/device/Input.h"
#include "host/render/LineBreaks.h"
#include "host/time/Clock.h"
#include "host/ui/Canvas.h"

namespace ruvo::host {

namespace {

/// Joins copied lines or table cells into a single line, separated by spaces.
std::string JoinLines(std::string_view copiedText) {
    constexpr std::string_view breaks = "\t\n\v\f\r", whitespace = " \t\n\v\f\r";
    std::string line;
    for (std::size_t end = 0; end < copiedText.size();) {
        const std::size_t wordStart =
            std::min(copiedText.find_first_not_of(whitespace, end), copiedText.size());
        const std::string_view gap = copiedText.substr(end, wordStart - end);
        const bool isInside = end > 0 && wordStart < copiedText.size();
        line += gap.find_first_of(breaks) == gap.npos ? gap : isInside ? " " : "";
        end = std::min(copiedText.find_first_of(whitespace, wordStart), copiedText.size());
        line += copiedText.substr(wordStart, end - wordStart);
    }
    return line;
}

}  // namespace

/// Draws a text field's caret and selection, and underlines text that is being composed.
class Caret final : public Graphic {
public:
    Ref<InputField> inputField;
    bool isVisible = false;

protected:
    void Build(MeshSet& meshes) override {
        if (!inputField || !inputField->isEditing || !inputField->textComponent) return;
        const Text& text = *inputField->textComponent;
        Mesh& mesh = meshes.GetMeshForTexture(nullptr);
        const auto addQuad = [&](Rect rect, Color color) { mesh.AddQuad(rect, {}, color.Pack()); };
        const auto mark = [&](std::size_t start, std::size_t end, float height, Color color) {
            Rect from = text.GetCaretRect(start);
            while (start < end) {
                start = inputField->NextCharacterOffset(start);
                const Rect to = text.GetCaretRect(start);
                const Vector2 corner(to.max.x, from.min.y + height * from.Height());
                if (to.min.y == from.min.y) addQuad({from.min, corner}, color);
                from = to;
            }
        };
        mark(inputField->SelectionStart(), inputField->SelectionEnd(), 1,
             inputField->selectionColor);
        mark(inputField->caretOffset - inputField->compositionLength, inputField->caretOffset,
             0.06f, inputField->caretColor);
        if (!isVisible) return;
        const Rect caretRect = text.GetCaretRect(inputField->caretOffset);
        addQuad({caretRect.min - Vector2(1, 0), caretRect.max + Vector2(1, 0)},
                inputField->caretColor);
    }
};

void InputField::OnCreated() {
    if (!textComponent) return;
    Node& node = CreateNode("Caret", &textComponent->GetNode());
    auto& caretComponent = node.Add<Caret>();
    caretComponent.GetRectTransform().SetAnchors({0, 0}, {1, 1});
    caretComponent.GetRectTransform().SetPivot(textComponent->GetRectTransform().Pivot());
    caretComponent.GetRectTransform().SetOffsets({0, 0}, {0, 0});
    caretComponent.SetRaycastTarget(false);
    caretComponent.inputField = this;
    caretGraphic = &caretComponent;
    textComponent->SetWordWrap(isMultiline);
    unscrolledPosition = textComponent->GetRectTransform().AnchoredPosition();
    caretOffset = selectionAnchor = text.size();
    Show();
}

void InputField::OnDisabled() {
    EventSystem::Current().ReleaseFocus(GetNode());
    EndEditing();
    Selectable::OnDisabled();
}

bool InputField::IsFocused() const {
    return EventSystem::Current().FocusedNode() == &GetNode();
}

void InputField::Focus() {
    // Ignores canvas groups, so that the player can already type while a screen is opening.
    if (GetState() == State::Disabled) return;
    EventSystem::Current().SetFocus(GetNode());
    BeginEditing(text.size());
}

void InputField::BeginEditing(std::size_t position) {
    isEditing = true;
    MoveCaret(position, false);
}

void InputField::EndEditing() {
    if (!std::exchange(isEditing, false)) return;
    selectionAnchor = caretOffset;
    compositionLength = 0;
    Show();
    EditEnded(text);
}

void InputField::SetText(std::string_view value) {
    std::string repaired = RepairUtf8(value);
    if (repaired == text) return;
    text = std::move(repaired);
    caretOffset = selectionAnchor = text.size();
    compositionLength = 0;
    Show();
    ValueChanged(text);
}

std::size_t InputField::NextCharacterOffset(std::size_t position) const {
    return position < text.size() ? CharacterEnd(text, position) : position;
}

std::size_t InputField::GetCaretTarget(const KeyboardEvent& event) const {
    const bool isBackward = event.key == Key::Left || event.key == Key::Backspace;
    const auto lineBreaks =
        event.isControlHeld ? RateLineBreaks(text) : std::vector<LineBreakQuality>();
    const auto isInWord = [&](std::size_t position) {
        return position < lineBreaks.size() && position > 0 &&
               lineBreaks[position] < LineBreakQuality::AfterWord && text[position - 1] != '\n';
    };
    std::size_t position = caretOffset;
    do {
        position =
            isBackward ? PreviousCharacterStart(text, position) : NextCharacterOffset(position);
    } while (isInWord(position));
    return position;
}

std::size_t InputField::GetLineEdge(Key key) const {
    constexpr float far = 1e6f;
    const bool isStart = key == Key::Home;
    if (!textComponent) return isStart ? 0 : text.size();
    return textComponent->FindByteOffset(
        {isStart ? -far : far, textComponent->GetCaretRect(caretOffset).Center().y});
}

void InputField::OnPointerDown(const PointerPtr& pointer) {
    Selectable::OnPointerDown(pointer);
    if (!IsInteractable()) return;
    if (!IsFocused()) Focus();
    if (textComponent && !text.empty()) {
        const Vector2 localPoint =
            textComponent->GetRectTransform().ScreenToLocal(pointer->position);
        MoveCaret(textComponent->FindByteOffset(localPoint), false);
    }
}

void InputField::OnPointerClick(const PointerPtr&) {
    // Only needed if Enter in another field clicks this one. A press already sets the focus.
    if (!IsFocused() && IsInteractable()) Focus();
}

void InputField::OnDrag(const PointerPtr& pointer) {
    if (!isEditing || !textComponent || text.empty()) return;
    const Vector2 localPoint = textComponent->GetRectTransform().ScreenToLocal(pointer->position);
    MoveCaret(textComponent->FindByteOffset(localPoint), true);
}

void InputField::MoveCaret(std::size_t position, bool extendSelection) {
    caretOffset = std::min(position, text.size());
    compositionLength = 0;
    if (!extendSelection) selectionAnchor = caretOffset;
    lastCaretMoveTime = Service<Clock>().UnscaledTime();
    Show();
}

void InputField::Replace(std::string_view replacement) {
    std::string changed = text.substr(0, SelectionStart());
    const std::string suffix = text.substr(SelectionEnd());
    const int otherLength = Utf16Length(changed) + Utf16Length(suffix);
    int remaining = characterLimit > 0 ? characterLimit - otherLength : Utf16Length(replacement);
    const std::string validText = RepairUtf8(replacement);
    for (std::size_t position = 0, end = 0; position < validText.size(); position = end) {
        end = CharacterEnd(validText, position);
        const bool isTab = validText[position] == '\t' || validText[position] == '\v';
        const std::string character = isTab ? " " : validText.substr(position, end - position);
        const bool isLineBreak = character == "\n" || character == "\r";
        if (character < " " && !(isLineBreak && isMultiline)) continue;
        remaining -= Utf16Length(character);
        if (remaining < 0) break;
        changed += character;
    }
    const std::size_t end = changed.size();
    changed += suffix;
    const bool hasChanged = changed != text;
    text = std::move(changed);
    MoveCaret(end, false);
    if (hasChanged) ValueChanged(text);
}

void InputField::InsertText(const KeyboardEvent& event) {
    if (compositionLength > 0) selectionAnchor = caretOffset - compositionLength;
    const std::size_t start = SelectionStart();
    Replace(event.text);
    // A `ValueChanged` listener may have replaced the text.
    if (event.isComposing && caretOffset > start) compositionLength = caretOffset - start;
}

void InputField::OnKeyboardEvent(const KeyboardEvent& event) {
    const bool hasSelection = caretOffset != selectionAnchor;
    if (event.isComposing || !event.text.empty()) return InsertText(event);
    if (event.command != 0) {
        auto& clipboard = Service<Clipboard>();
        const std::string selected =
            text.substr(SelectionStart(), SelectionEnd() - SelectionStart());
        if (event.command == 'a') {
            selectionAnchor = 0;
            MoveCaret(text.size(), true);
        } else if (event.command == 'v') {
            Replace(isMultiline ? clipboard.Text() : JoinLines(clipboard.Text()));
        } else if (hasSelection && (event.command == 'c' || event.command == 'x')) {
            clipboard.SetText(selected);
            if (event.command == 'x') Replace("");
        }
        return;
    }
    switch (event.key) {
        case Key::Backspace:
        case Key::Delete:
            if (!hasSelection) selectionAnchor = GetCaretTarget(event);
            return Replace("");
        case Key::Left:
        case Key::Right:
            return MoveCaret(GetCaretTarget(event), event.isShiftHeld);
        case Key::Up:
        case Key::Down: {
            if (!textComponent) return;
            const Rect caretRect = textComponent->GetCaretRect(caretOffset);
            const float step = event.key == Key::Up ? caretRect.Height() : -caretRect.Height();
            const Vector2 target = caretRect.Center() + Vector2(0, step);
            return MoveCaret(textComponent->FindByteOffset(target), event.isShiftHeld);
        }
        case Key::Home:
        case Key::End:
            return MoveCaret(GetLineEdge(event.key), event.isShiftHeld);
        case Key::Enter:
            if (isMultiline) return Replace("\n");
            if (event.isRepeat) return;
            MoveCaret(caretOffset, false);
            EditEnded(text);
            if (submitControl) EventSystem::Click(submitControl->GetNode());
            return;
        case Key::Tab:
            return FocusAdjacentField(event.isShiftHeld);
        default:
            return;
    }
}

void InputField::FocusAdjacentField(bool isBackward) const {
    const auto* const canvas = GetNode().GetInParents<Canvas>();
    if (!canvas) return;
    auto fields = canvas->GetNode().GetAllInChildren<InputField>();
    std::erase_if(fields, [](const InputField* field) {
        return !field->IsRunning() || !field->IsInteractable();
    });
    if (isBackward) std::ranges::reverse(fields);
    std::ranges::rotate(fields, std::ranges::find(fields, this));
    if (fields.size() > 1) fields[1]->Focus();
}

void InputField::OnFrame() {
    // The focus may have moved to another field or a popup, or back to this field.
    if (IsFocused() != isEditing) isEditing ? EndEditing() : BeginEditing(caretOffset);
    if (!isEditing) return;
    auto* graphic = static_cast<Caret*>(caretGraphic.Get());
    const double secondsSinceMove = Service<Clock>().UnscaledTime() - lastCaretMoveTime;
    const bool isVisible = std::fmod(secondsSinceMove, 1.0) < 0.6;
    if (graphic && std::exchange(graphic->isVisible, isVisible) != isVisible) graphic->MarkDirty();
    if (!textComponent) return;
    const Rect caretRect = textComponent->GetCaretRect(caretOffset - compositionLength);
    const RectTransform& rect = textComponent->GetRectTransform();
    Service<Input>().SetTextInputArea(
        {rect.LocalToScreen(caretRect.min), rect.LocalToScreen(caretRect.max)});
}

void InputField::Show() {
    if (placeholder) placeholder->GetNode().SetActive(text.empty());
    if (!textComponent) return;
    textComponent->SetText(text);
    if (caretGraphic) caretGraphic->MarkDirty();
    ScrollToCaret();
}

void InputField::ScrollToCaret() {
    RectTransform& rect = textComponent->GetRectTransform();
    const RectTransform* viewport = rect.Parent();
    if (!viewport) return;
    const Rect caretRect = textComponent->GetCaretRect(caretOffset), viewRect = viewport->GetRect();
    const Vector2 textPosition(rect.LocalPosition());
    const int axis = isMultiline ? 1 : 0;
    const float low = caretRect.min[axis] + textPosition[axis] - viewRect.min[axis];
    const float high = caretRect.max[axis] + textPosition[axis] - viewRect.max[axis];
    if (high > 0) scrollOffset[axis] -= high;
    if (low < 0) scrollOffset[axis] -= low;
    // Limits scrolling to the part of the text that overflows the frame.
    constexpr float caretWidth = 2;
    const Vector2 maxOffset =
        glm::max(textComponent->Layout().size + caretWidth - viewRect.Size(), Vector2(0));
    scrollOffset = isEditing
                       ? glm::clamp(scrollOffset, Vector2(-maxOffset.x, 0), Vector2(0, maxOffset.y))
                       : Vector2(0);
    rect.SetAnchoredPosition(unscrolledPosition + scrollOffset);
}

}  // namespace ruvo::host
