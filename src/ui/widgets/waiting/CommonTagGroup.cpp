#include "ui/widgets/waiting/CommonTagGroup.h"

namespace ruvo {

void CommonTagGroup::OnCreated() {
    Vector2 position(0);
    // All tabs are collected first, because `ChangeToggle` changes their order.
    for (host::Toggle* toggle : GetNode().GetAllInChildren<host::Toggle>()) {
        toggles.push_back(toggle);
        siblings.push_back(toggle->GetNode().SiblingIndex());
    }
    for (int32_t i = 0; i < static_cast<int32_t>(toggles.size()); ++i) {
        host::Toggle& toggle = *Find(i);
        auto& rect = *host::RectTransform::Of(&toggle.GetNode());
        rect.SetAnchors({1, 0}, {1, 0});
        if (doSpacing && i > 0) rect.SetAnchoredPosition(position + spacing);
        position = rect.AnchoredPosition();
        Listen(toggle.ValueChanged, [this, i](bool) { ChangeToggle(i); });
        ChangeToggle(i);
    }
}

host::Toggle* CommonTagGroup::Find(int32_t idx) const {
    const auto index = static_cast<std::size_t>(idx);
    return index < toggles.size() ? toggles[index].Get() : nullptr;
}

void CommonTagGroup::ChangeToggle(int32_t index) {
    host::Toggle* const toggle = Find(index);
    if (!toggle) return;
    host::Node& tab = toggle->GetNode();
    tab.transform.SetScale(toggle->IsOn() ? bigSize : normalSize);
    if (!toggle->IsOn()) tab.SetSiblingIndex(siblings[static_cast<std::size_t>(index)]);
    // The selected tab stays in front, even if another one has just been moved back to its original
    // z-order.
    for (const auto& other : toggles) {
        if (other && other->IsOn())
            other->GetNode().SetSiblingIndex(tab.Parent()->ChildCount() - 1);
    }
    if (toggle->IsOn()) OnTagChanged(*toggle, index);
}

void CommonTagGroup::SetTabVisible(int32_t index, bool value) {
    if (host::Toggle* const toggle = Find(index)) toggle->GetNode().SetActive(value);
}

void CommonTagGroup::SetToggleOn(int32_t index) {
    if (host::Toggle* const toggle = Find(index)) toggle->SetIsOn(true);
}

}  // namespace ruvo
