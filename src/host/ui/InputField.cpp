#include "host/ui/InputField.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Clipboard.h"
#include "host/device/Input.h"
#include "host/render/LineEnds.h"
#include "host/time/Clock.h"
#include "host/ui/Canvas.h"

namespace ruvo::host {

namespace {

/// What was copied in several lines or columns, as one line in which the words stay apart.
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

/// Draws caret and selection over the text of its field, and a line below what is being composed.
class Caret final : public Graphic {
public:
    Ref<InputField> field;
    bool isVisible = false;

protected:
    void Build(Shapes& shapes) override {
        if (!field || !field->isEditing || !field->textComponent) return;
        const Text& text = *field->textComponent;
        Mesh& mesh = shapes.For(nullptr);
        const auto add = [&](Rect rect, Color color) { mesh.AddQuad(rect, {}, color.Packed()); };
        const auto mark = [&](std::size_t start, std::size_t end, float height, Color color) {
            Rect from = text.CaretAt(start);
            while (start < end) {
                start = field->After(start);
                const Rect to = text.CaretAt(start);
                const Vector2 corner(to.max.x, from.min.y + height * from.Height());
                if (to.min.y == from.min.y) add({from.min, corner}, color);
                from = to;
            }
        };
        mark(field->SelectionStart(), field->SelectionEnd(), 1, field->selectionColor);
        mark(field->caret - field->composed, field->caret, 0.06f, field->caretColor);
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
    EventSystem::Current().LoseFocus(GetNode());
    End();
    Selectable::OnDisabled();
}

bool InputField::IsFocused() const {
    return EventSystem::Current().Focus() == &GetNode();
}

void InputField::Focus() {
    // On a page that is still coming in, nothing can be tapped yet, but one can type.
    if (GetState() == State::Disabled) return;
    EventSystem::Current().SetFocus(GetNode());
    Begin(text.size());
}

void InputField::Begin(std::size_t place) {
    isEditing = true;
    MoveCaret(place, false);
}

void InputField::End() {
    if (!std::exchange(isEditing, false)) return;
    anchor = caret;
    composed = 0;
    Show();
    EditEnded(text);
}

void InputField::SetText(std::string_view value) {
    std::string repaired = RepairUtf8(value);
    if (repaired == text) return;
    text = std::move(repaired);
    caret = anchor = text.size();
    composed = 0;
    Show();
    ValueChanged(text);
}

std::size_t InputField::After(std::size_t place) const {
    return place < text.size() ? LetterEnd(text, place) : place;
}

std::size_t InputField::Reach(const Typing& typing) const {
    const bool isBack = typing.key == Key::Left || typing.key == Key::Backspace;
    const auto ends = typing.control ? FindLineEnds(text) : std::vector<LineEnd>();
    const auto isInWord = [&](std::size_t place) {
        return place < ends.size() && place > 0 && ends[place] < LineEnd::AfterWord &&
               text[place - 1] != '\n';
    };
    std::size_t place = caret;
    do {
        place = isBack ? LetterBefore(text, place) : After(place);
    } while (isInWord(place));
    return place;
}

std::size_t InputField::LineEdge(Key key) const {
    constexpr float far = 1e6f;
    const bool isStart = key == Key::Home;
    if (!textComponent) return isStart ? 0 : text.size();
    return textComponent->FindByte(
        {isStart ? -far : far, textComponent->CaretAt(caret).Center().y});
}

void InputField::OnPointerDown(const PointerPtr& pointer) {
    Selectable::OnPointerDown(pointer);
    if (!IsInteractable()) return;
    if (!IsFocused()) Focus();
    if (textComponent && !text.empty()) {
        const Vector2 local = textComponent->GetRectTransform().FromScreen(pointer->position);
        MoveCaret(textComponent->FindByte(local), false);
    }
}

void InputField::OnPointerClick(const PointerPtr&) {
    // The press has done it, unless it was the enter key of another field.
    if (!IsFocused() && IsInteractable()) Focus();
}

void InputField::OnDrag(const PointerPtr& pointer) {
    if (!isEditing || !textComponent || text.empty()) return;
    const Vector2 local = textComponent->GetRectTransform().FromScreen(pointer->position);
    MoveCaret(textComponent->FindByte(local), true);
}

void InputField::MoveCaret(std::size_t place, bool keepSelection) {
    caret = std::min(place, text.size());
    composed = 0;
    if (!keepSelection) anchor = caret;
    caretMoved = Service<Clock>().UnscaledTime();
    Show();
}

void InputField::Replace(std::string_view inserted) {
    std::string changed = text.substr(0, SelectionStart());
    const std::string rest = text.substr(SelectionEnd());
    const int others = Utf16Length(changed) + Utf16Length(rest);
    int room = characterLimit > 0 ? characterLimit - others : Utf16Length(inserted);
    const std::string valid = RepairUtf8(inserted);
    for (std::size_t place = 0, end = 0; place < valid.size(); place = end) {
        end = LetterEnd(valid, place);
        const bool isTab = valid[place] == '\t' || valid[place] == '\v';
        const std::string letter = isTab ? " " : valid.substr(place, end - place);
        room -= Utf16Length(letter);
        if (room < 0) break;
        const bool isBreak = letter == "\n" || letter == "\r";
        if (letter >= " " || (isBreak && multiLine)) changed += letter;
    }
    const std::size_t end = changed.size();
    changed += rest;
    const bool isChange = changed != text;
    text = std::move(changed);
    MoveCaret(end, false);
    if (isChange) ValueChanged(text);
}

void InputField::TakeText(const Typing& typing) {
    if (composed > 0) anchor = caret - composed;
    const std::size_t start = SelectionStart();
    Replace(typing.text);
    // Whoever hears of the change may have set another text.
    if (typing.isComposed && caret > start) composed = caret - start;
}

void InputField::OnTyped(const Typing& typing) {
    const bool hasSelection = caret != anchor;
    if (typing.isComposed || !typing.text.empty()) return TakeText(typing);
    if (typing.command != 0) {
        auto& clipboard = Service<Clipboard>();
        const std::string selected =
            text.substr(SelectionStart(), SelectionEnd() - SelectionStart());
        if (typing.command == 'a') {
            anchor = 0;
            MoveCaret(text.size(), true);
        } else if (typing.command == 'v') {
            Replace(multiLine ? clipboard.Text() : JoinLines(clipboard.Text()));
        } else if (hasSelection && (typing.command == 'c' || typing.command == 'x')) {
            clipboard.SetText(selected);
            if (typing.command == 'x') Replace("");
        }
        return;
    }
    switch (typing.key) {
        case Key::Backspace:
        case Key::Delete:
            if (!hasSelection) anchor = Reach(typing);
            return Replace("");
        case Key::Left:
        case Key::Right:
            return MoveCaret(Reach(typing), typing.shift);
        case Key::Up:
        case Key::Down: {
            if (!textComponent) return;
            const Rect place = textComponent->CaretAt(caret);
            const float step = typing.key == Key::Up ? place.Height() : -place.Height();
            const Vector2 target = place.Center() + Vector2(0, step);
            return MoveCaret(textComponent->FindByte(target), typing.shift);
        }
        case Key::Home:
        case Key::End:
            return MoveCaret(LineEdge(typing.key), typing.shift);
        case Key::Enter:
            if (multiLine) return Replace("\n");
            if (typing.isHeld) return;
            MoveCaret(caret, false);
            EditEnded(text);
            if (button) EventSystem::Click(button->GetNode());
            return;
        case Key::Tab:
            return GoOn(typing.shift);
        default:
            return;
    }
}

void InputField::GoOn(bool isBack) const {
    const auto* const canvas = GetNode().GetAbove<Canvas>();
    if (!canvas) return;
    auto fields = canvas->GetNode().GetAllBelow<InputField>();
    std::erase_if(fields, [](const InputField* field) {
        return !field->IsRunning() || !field->IsInteractable();
    });
    if (isBack) std::ranges::reverse(fields);
    std::ranges::rotate(fields, std::ranges::find(fields, this));
    if (fields.size() > 1) fields[1]->Focus();
}

void InputField::OnFrame() {
    // Another field or a popup may have taken the keys, or given them back.
    if (IsFocused() != isEditing) isEditing ? End() : Begin(caret);
    if (!isEditing) return;
    auto* graphic = static_cast<Caret*>(caretGraphic.Get());
    const double since = Service<Clock>().UnscaledTime() - caretMoved;
    const bool isVisible = std::fmod(since, 1.0) < 0.6;
    if (graphic && std::exchange(graphic->isVisible, isVisible) != isVisible) graphic->MarkDirty();
    if (!textComponent) return;
    const Rect place = textComponent->CaretAt(caret - composed);
    const RectTransform& rect = textComponent->GetRectTransform();
    Service<Input>().SetTextPlace({rect.ToScreen(place.min), rect.ToScreen(place.max)});
}

void InputField::Show() {
    if (placeholder) placeholder->GetNode().SetActive(text.empty());
    if (!textComponent) return;
    textComponent->SetText(text);
    if (caretGraphic) caretGraphic->MarkDirty();
    KeepCaretInSight();
}

void InputField::KeepCaretInSight() {
    RectTransform& rect = textComponent->GetRectTransform();
    const RectTransform* frame = rect.Parent();
    if (!frame) return;
    const Rect caretPlace = textComponent->CaretAt(caret), seen = frame->GetRect();
    const Vector2 place(rect.LocalPosition());
    const int axis = multiLine ? 1 : 0;
    const float low = caretPlace.min[axis] + place[axis] - seen.min[axis];
    const float high = caretPlace.max[axis] + place[axis] - seen.max[axis];
    if (high > 0) shift[axis] -= high;
    if (low < 0) shift[axis] -= low;
    // No further than the text is too large for its frame.
    constexpr float caretWidth = 2;
    const Vector2 most =
        glm::max(textComponent->Layout().size + caretWidth - seen.Size(), Vector2(0));
    shift = isEditing ? glm::clamp(shift, Vector2(-most.x, 0), Vector2(0, most.y)) : Vector2(0);
    rect.SetAnchoredPosition(restPosition + shift);
}

}  // namespace ruvo::host
