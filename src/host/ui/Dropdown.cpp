#include "host/ui/Dropdown.h"

#include <algorithm>
#include <limits>

#include "host/ui/Canvas.h"

namespace ruvo::host {

void Dropdown::OnCreated() {
    ShowValue();
}

void Dropdown::OnDisabled() {
    Close();
    Selectable::OnDisabled();
}

void Dropdown::OnPointerClick(const PointerPtr&) {
    if (!IsInteractable()) return;
    if (openList) {
        Close();
    } else {
        Open();
    }
}

void Dropdown::SetOptions(std::vector<std::string> newOptions) {
    options = std::move(newOptions);
    SetValue(value);
    ShowValue();
}

void Dropdown::SetValue(int32_t index) {
    const auto last = std::max(static_cast<int32_t>(options.size()) - 1, 0);
    const int32_t limited = std::clamp(index, 0, last);
    if (std::exchange(value, limited) == limited) return;
    ShowValue();
    ValueChanged(value);
}

void Dropdown::ShowValue() {
    const auto index = static_cast<std::size_t>(value);
    if (caption) caption->SetText(index < options.size() ? options[index] : "");
}

void Dropdown::Open() {
    if (openList || !list || !item || !item->IsInside(*list)) return;
    const Canvas* const root = RectTransform::Of(&GetNode())->GetSortingCanvas();
    const std::string below = root ? root->SortingLayer() : "Default";
    // An invisible button behind the list that closes it when the player taps anywhere else.
    Node& shield = CreateNode("Blocker", &GetNode());
    auto& canvas = shield.Add<Canvas>();
    canvas.SetOverridesSorting(true);
    canvas.SetSortingLayer(below);
    canvas.SetSortingOrder(std::numeric_limits<int16_t>::max());
    auto& cover = shield.Add<Image>();
    cover.SetColor(white.WithAlpha(0));
    cover.GetRectTransform().SetSize(Vector2(10000));
    clickSubscriptions.push_back(shield.Add<Button>().Clicked.Subscribe([this] { Close(); }));

    // The path from the list to the item, as sibling indices. It is used to find the item's copy in
    // the cloned list.
    std::vector<int> path;
    for (const Node* node = item.Get(); node != list.Get(); node = node->Parent()) {
        path.push_back(node->SiblingIndex());
    }
    Node& copy = Clone(*list, &shield);
    RectTransform& from = *RectTransform::Of(list.Get());
    RectTransform& to = *RectTransform::Of(&copy);
    copy.SetActive(true);
    Node* pattern = &copy;
    for (; !path.empty(); path.pop_back()) pattern = &pattern->Child(path.back());
    for (std::size_t i = 0; i < options.size(); ++i) {
        Node& row = Clone(*pattern, pattern->Parent());
        row.SetName(std::to_string(i));
        row.SetActive(true);
        if (auto* label = row.GetInChildren<Text>()) label->SetText(options[i]);
        if (auto* button = row.GetInChildren<Button>()) {
            clickSubscriptions.push_back(button->Clicked.Subscribe([this, i] {
                Close();
                const auto choice = static_cast<int32_t>(i);
                choice == value ? ValueChanged(value) : SetValue(choice);
            }));
        }
    }
    pattern->SetActive(false);
    to.SetAnchors(Vector2(0.5f), Vector2(0.5f));
    to.SetSize(from.Size());
    to.SetLocalPosition(from.LocalPosition());
    if (to.ToScreen(to.GetRect().min).y < 0) {
        // There is no room below, so the list opens upwards with the same gap.
        const Rect own = RectTransform::Of(&GetNode())->GetRect(), opens = to.GetRect();
        const float gap = own.min.y - (to.LocalPosition().y + opens.max.y);
        to.SetLocalPosition({to.LocalPosition().x, own.max.y + gap - opens.min.y, 0});
    }
    openList = &shield;
}

void Dropdown::Close() {
    if (!openList) return;
    openList->SetActive(false);
    openList->Destroy();
    openList = nullptr;
    clickSubscriptions.clear();
}

}  // namespace ruvo::host
