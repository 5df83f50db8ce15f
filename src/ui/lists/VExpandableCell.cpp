#include "ui/lists/VExpandableCell.h"

#include "host/ui/LayoutGroup.h"
#include "host/ui/Selectable.h"
#include "host/ui/Tweens.h"

namespace ruvo {

void VExpandableCell::OnStarted() {
    auto* const button = GetNode().Get<host::Button>();
    if (!button) return;
    Listen(button->Clicked, [this] {
        if (controller) controller->OnClickExpandable(*this, GetIndex(), -1);
    });
}

void VExpandableCell::reset() {
    subContent->GetNode().SetActive(false);
    GridViewItem::reset();
}

float VExpandableCell::ExpandHeight() const {
    const auto* const element = subContent->GetNode().Get<host::LayoutElement>();
    const float height = element ? element->PreferredHeight() : -1;
    return height >= 0 ? height : subContent->Height();
}

host::Tween VExpandableCell::Resize(float height) const {
    StopTweens(*subContent);
    constexpr float seconds = 0.3f;
    return ResizeTo(*subContent, {subContent->SizeDelta().x, height}, seconds).InRealTime();
}

void VExpandableCell::Open() {
    subContent->GetNode().SetActive(true);
    Play(Resize(ExpandHeight()).OnStart([this] { OnContentOpenStart(); }).Then([this] {
        OnContentOpenComplete();
    }));
}

void VExpandableCell::Close() {
    Play(Resize(0).OnStart([this] { OnContentCloseStart(); }).Then([this] {
        OnContentCloseComplete();
    }));
}

void VExpandableCell::OnContentOpenCompleteCallback() {
    if (controller) controller->OnContentOpenCompleteCallback();
}

void VExpandableCell::OnContentCloseCompleteCallback() {
    subContent->GetNode().SetActive(false);
    if (controller) controller->OnContentCloseCompleteCallback();
}

}  // namespace ruvo
