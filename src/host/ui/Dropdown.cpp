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
    if (overlay) {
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
    const int32_t clampedIndex = std::clamp(index, 0, last);
    if (std::exchange(value, clampedIndex) == clampedIndex) return;
    ShowValue();
    ValueChanged(value);
}

void Dropdown::ShowValue() {
    const auto index = static_cast<std::size_t>(value);
    if (caption) caption->SetText(index < options.size() ? options[index] : "");
}

void Dropdown::Open() {
    if (overlay || !list || !item || !item->IsInSubtreeOf(*list)) return;
    const Canvas* const root = RectTransform::Of(&GetNode())->GetSortingCanvas();
    const std::string sortingLayer = root ? root->SortingLayer() : "Default";
    // Creates an invisible button behind the list, which closes it when the player taps elsewhere.
    Node& blocker = CreateNode("Blocker", &GetNode());
    auto& canvas = blocker.Add<Canvas>();
    canvas.SetOverridesSorting(true);
    canvas.SetSortingLayer(sortingLayer);
    canvas.SetSortingOrder(std::numeric_limits<int16_t>::max());
    auto& blockerImage = blocker.Add<Image>();
    blockerImage.SetColor(white.WithAlpha(0));
    blockerImage.GetRectTransform().SetSize(Vector2(10000));
    clickSubscriptions.push_back(blocker.Add<Button>().Clicked.Subscribe([this] { Close(); }));

    // The path from the list to the item, as sibling indices. It is used to find the item's copy in
    // the cloned list.
    std::vector<int> path;
    for (const Node* node = item.Get(); node != list.Get(); node = node->Parent()) {
        path.push_back(node->SiblingIndex());
    }
    Node& listClone = Clone(*list, &blocker);
    RectTransform& from = *RectTransform::Of(list.Get());
    RectTransform& to = *RectTransform::Of(&listClone);
    listClone.SetActive(true);
    Node* pattern = &listClone;
    for (; !path.empty(); path.pop_back()) pattern = &pattern->Child(path.back());
    for (std::size_t i = 0; i < options.size(); ++i) {
        Node& row = Clone(*pattern, pattern->Parent());
        row.SetName(std::to_string(i));
        row.SetActive(true);
        if (auto* label = row.GetInChildren<Text>()) label->SetText(options[i]);
        if (auto* button = row.GetInChildren<Button>()) {
            clickSubscriptions.push_back(button->Clicked.Subscribe([this, i] {
                Close();
                const auto selectedIndex = static_cast<int32_t>(i);
                selectedIndex == value ? ValueChanged(value) : SetValue(selectedIndex);
            }));
        }
    }
    pattern->SetActive(false);
    to.SetAnchors(Vector2(0.5f), Vector2(0.5f));
    to.SetSize(from.Size());
    to.SetLocalPosition(from.LocalPosition());
    if (to.LocalToScreen(to.GetRect().min).y < 0) {
        // There is no room below the button, so the list opens upwards with the same gap.
        const Rect buttonRect = RectTransform::Of(&GetNode())->GetRect(), listRect = to.GetRect();
        const float gap = buttonRect.min.y - (to.LocalPosition().y + listRect.max.y);
        to.SetLocalPosition({to.LocalPosition().x, buttonRect.max.y + gap - listRect.min.y, 0});
    }
    overlay = &blocker;
}

void Dropdown::Close() {
    if (!overlay) return;
    overlay->SetActive(false);
    overlay->Destroy();
    overlay = nullptr;
    clickSubscriptions.clear();
}

}  // namespace ruvo::host
