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
std::string JoinLines(std::string_view copied) {
    constexpr std::string_view breaks = "\t\n\v\f\r", blanks = " \t\n\v\f\r";
    std::string line;
    for (std::size_t end = 0; end < copied.size();) {
        const std::size_t word = std::min(copied.find_first_not_of(blanks, end), copied.size());
        const std::string_view gap = copied.substr(end, word - end);
        const bool isInside = end > 0 && word < copied.size();
        line += gap.find_first_of(breaks) == gap.npos ? gap : isInside ? " " : "";
        end = std::min(copied.find_first_of(blanks, word), copied.size());
        line += copied.substr(word, end - word);
    }
    return line;
}

}  // namespace

/// Draws a text field's caret and selection, and underlines text that is being composed.
class Caret final : public Graphic {
public:
    Ref<InputField> field;
    bool isVisible = false;

protected:
    void Build(Shapes& shapes) override {
        if (!field || !field->isEditing || !field->textComponent) return;
        const Text& text = *field->textComponent;
        Mesh& mesh = shapes.GetMeshForTexture(nullptr);
        const auto add = [&](Rect rect, Color color) { mesh.AddQuad(rect, {}, color.Packed()); };
        const auto mark = [&](std::size_t start, std::size_t end, float height, Color color) {
            Rect from = text.CaretAt(start);
            while (start < end) {
                start = field->NextCharacter(start);
                const Rect to = text.CaretAt(start);
                const Vector2 corner(to.max.x, from.min.y + height * from.Height());
                if (to.min.y == from.min.y) add({from.min, corner}, color);
                from = to;
            }
        };
        mark(field->SelectionStart(), field->SelectionEnd(), 1, field->selectionColor);
        mark(field->caret - field->compositionLength, field->caret, 0.06f, field->caretColor);
        if (!isVisible) return;
        const Rect place = text.CaretAt(field->caret);
        add({place.min - Vector2(1, 0), place.max + Vector2(1, 0)}, field->caretColor);
    }
};

void InputField::OnCreated() {
    if (!textComponent) return;
    Node& node = CreateNode("Caret", &textComponent->GetNode());
    auto& added = node.Add<Caret>();
    added.GetRectTransform().SetAnchors({0, 0}, {1, 1});
    added.GetRectTransform().SetPivot(textComponent->GetRectTransform().Pivot());
    added.GetRectTransform().SetOffsets({0, 0}, {0, 0});
    added.SetRaycastTarget(false);
    added.field = this;
    caretGraphic = &added;
    textComponent->SetWrap(multiLine);
    restPosition = textComponent->GetRectTransform().AnchoredPosition();
    caret = anchor = text.size();
    Show();
}

void InputField::OnDisabled() {
    EventSystem::Current().ReleaseFocus(GetNode());
    EndEditing();
    Selectable::OnDisabled();
}

bool InputField::IsFocused() const {
    return EventSystem::Current().Focus() == &GetNode();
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
    anchor = caret;
    compositionLength = 0;
    Show();
    EditEnded(text);
}

void InputField::SetText(std::string_view value) {
    std::string repaired = RepairUtf8(value);
    if (repaired == text) return;
    text = std::move(repaired);
    caret = anchor = text.size();
    compositionLength = 0;
    Show();
    ValueChanged(text);
}

std::size_t InputField::NextCharacter(std::size_t position) const {
    return position < text.size() ? CharacterEnd(text, position) : position;
}

std::size_t InputField::CaretTarget(const KeyboardEvent& event) const {
    const bool isBack = event.key == Key::Left || event.key == Key::Backspace;
    const auto breaks = event.control ? FindLineBreaks(text) : std::vector<LineBreak>();
    const auto isInWord = [&](std::size_t position) {
        return position < breaks.size() && position > 0 &&
               breaks[position] < LineBreak::AfterWord && text[position - 1] != '\n';
    };
    std::size_t position = caret;
    do {
        position = isBack ? PreviousCharacter(text, position) : NextCharacter(position);
    } while (isInWord(position));
    return position;
}

std::size_t InputField::LineEdge(Key key) const {
    constexpr float far = 1e6f;
    const bool isStart = key == Key::Home;
    if (!textComponent) return isStart ? 0 : text.size();
    return textComponent->FindByteOffset(
        {isStart ? -far : far, textComponent->CaretAt(caret).Center().y});
}

void InputField::OnPointerDown(const PointerPtr& pointer) {
    Selectable::OnPointerDown(pointer);
    if (!IsInteractable()) return;
    if (!IsFocused()) Focus();
    if (textComponent && !text.empty()) {
        const Vector2 local = textComponent->GetRectTransform().FromScreen(pointer->position);
        MoveCaret(textComponent->FindByteOffset(local), false);
    }
}

void InputField::OnPointerClick(const PointerPtr&) {
    // Only needed if Enter in another field clicks this one. A press already sets the focus.
    if (!IsFocused() && IsInteractable()) Focus();
}

void InputField::OnDrag(const PointerPtr& pointer) {
    if (!isEditing || !textComponent || text.empty()) return;
    const Vector2 local = textComponent->GetRectTransform().FromScreen(pointer->position);
    MoveCaret(textComponent->FindByteOffset(local), true);
}

void InputField::MoveCaret(std::size_t position, bool keepSelection) {
    caret = std::min(position, text.size());
    compositionLength = 0;
    if (!keepSelection) anchor = caret;
    lastCaretMoveTime = Service<Clock>().UnscaledTime();
    Show();
}

void InputField::Replace(std::string_view inserted) {
    std::string changed = text.substr(0, SelectionStart());
    const std::string rest = text.substr(SelectionEnd());
    const int others = Utf16Length(changed) + Utf16Length(rest);
    int remaining = characterLimit > 0 ? characterLimit - others : Utf16Length(inserted);
    const std::string valid = RepairUtf8(inserted);
    for (std::size_t position = 0, end = 0; position < valid.size(); position = end) {
        end = CharacterEnd(valid, position);
        const bool isTab = valid[position] == '\t' || valid[position] == '\v';
        const std::string character = isTab ? " " : valid.substr(position, end - position);
        remaining -= Utf16Length(character);
        if (remaining < 0) break;
        const bool isBreak = character == "\n" || character == "\r";
        if (character >= " " || (isBreak && multiLine)) changed += character;
    }
    const std::size_t end = changed.size();
    changed += rest;
    const bool isChange = changed != text;
    text = std::move(changed);
    MoveCaret(end, false);
    if (isChange) ValueChanged(text);
}

void InputField::EnterText(const KeyboardEvent& event) {
    if (compositionLength > 0) anchor = caret - compositionLength;
    const std::size_t start = SelectionStart();
    Replace(event.text);
    // A `ValueChanged` listener may have replaced the text.
    if (event.isComposing && caret > start) compositionLength = caret - start;
}

void InputField::OnKeyboardEvent(const KeyboardEvent& event) {
    const bool hasSelection = caret != anchor;
    if (event.isComposing || !event.text.empty()) return EnterText(event);
    if (event.command != 0) {
        auto& clipboard = Service<Clipboard>();
        const std::string selected =
            text.substr(SelectionStart(), SelectionEnd() - SelectionStart());
        if (event.command == 'a') {
            anchor = 0;
            MoveCaret(text.size(), true);
        } else if (event.command == 'v') {
            Replace(multiLine ? clipboard.Text() : JoinLines(clipboard.Text()));
        } else if (hasSelection && (event.command == 'c' || event.command == 'x')) {
            clipboard.SetText(selected);
            if (event.command == 'x') Replace("");
        }
        return;
    }
    switch (event.key) {
        case Key::Backspace:
        case Key::Delete:
            if (!hasSelection) anchor = CaretTarget(event);
            return Replace("");
        case Key::Left:
        case Key::Right:
            return MoveCaret(CaretTarget(event), event.shift);
        case Key::Up:
        case Key::Down: {
            if (!textComponent) return;
            const Rect place = textComponent->CaretAt(caret);
            const float step = event.key == Key::Up ? place.Height() : -place.Height();
            const Vector2 target = place.Center() + Vector2(0, step);
            return MoveCaret(textComponent->FindByteOffset(target), event.shift);
        }
        case Key::Home:
        case Key::End:
            return MoveCaret(LineEdge(event.key), event.shift);
        case Key::Enter:
            if (multiLine) return Replace("\n");
            if (event.isRepeat) return;
            MoveCaret(caret, false);
            EditEnded(text);
            if (button) EventSystem::Click(button->GetNode());
            return;
        case Key::Tab:
            return FocusNext(event.shift);
        default:
            return;
    }
}

void InputField::FocusNext(bool isBack) const {
    const auto* const canvas = GetNode().GetInParents<Canvas>();
    if (!canvas) return;
    auto fields = canvas->GetNode().GetAllInChildren<InputField>();
    std::erase_if(fields, [](const InputField* field) {
        return !field->IsRunning() || !field->IsInteractable();
    });
    if (isBack) std::ranges::reverse(fields);
    std::ranges::rotate(fields, std::ranges::find(fields, this));
    if (fields.size() > 1) fields[1]->Focus();
}

void InputField::OnFrame() {
    // The focus may have moved to another field or a popup, or back to this field.
    if (IsFocused() != isEditing) isEditing ? EndEditing() : BeginEditing(caret);
    if (!isEditing) return;
    auto* graphic = static_cast<Caret*>(caretGraphic.Get());
    const double since = Service<Clock>().UnscaledTime() - lastCaretMoveTime;
    const bool isVisible = std::fmod(since, 1.0) < 0.6;
    if (graphic && std::exchange(graphic->isVisible, isVisible) != isVisible) graphic->MarkDirty();
    if (!textComponent) return;
    const Rect place = textComponent->CaretAt(caret - compositionLength);
    const RectTransform& rect = textComponent->GetRectTransform();
    Service<Input>().SetTextArea({rect.ToScreen(place.min), rect.ToScreen(place.max)});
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
    const RectTransform* frame = rect.Parent();
    if (!frame) return;
    const Rect caretPlace = textComponent->CaretAt(caret), seen = frame->GetRect();
    const Vector2 place(rect.LocalPosition());
    const int axis = multiLine ? 1 : 0;
    const float low = caretPlace.min[axis] + place[axis] - seen.min[axis];
    const float high = caretPlace.max[axis] + place[axis] - seen.max[axis];
    if (high > 0) scrollOffset[axis] -= high;
    if (low < 0) scrollOffset[axis] -= low;
    // Limits scrolling to the part of the text that overflows the frame.
    constexpr float caretWidth = 2;
    const Vector2 most =
        glm::max(textComponent->Layout().size + caretWidth - seen.Size(), Vector2(0));
    scrollOffset =
        isEditing ? glm::clamp(scrollOffset, Vector2(-most.x, 0), Vector2(0, most.y)) : Vector2(0);
    rect.SetAnchoredPosition(restPosition + scrollOffset);
}

}  // namespace ruvo::host
