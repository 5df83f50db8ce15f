#include "home/HomeSubButtonPanel.h"

#include <algorithm>

#include "base/Services.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/UIExtraData.h"
#include "host/time/Tween.h"

namespace ruvo {

void HomeSubButtonPanel::OnCreated() {
    buttons->SetSortingOrder(btnGroupOrderTop);
    SetOpenProgress(0);
    btns = buttons->GetNode().GetAllInChildren<UIButton>();
    for (UIButton* const button : btns) {
        Listen(button->Clicked, [this] { ActiveTeamPanel(currentLocation, false); });
        if (const host::Node* const plate = button->GetNode().Find("TextBg")) {
            plate->Get<host::Image>()->SetColor({0, 0, 0, 1});
        }
    }
    buttons->GetNode().SetActive(false);
}

void HomeSubButtonPanel::OnDisabled() {
    // Closes the submenu, so that it isn't open when the player returns.
    host::StopTweens(*this);
    isAnimating = false;
    SetOpenProgress(0);
    buttons->GetNode().SetActive(false);
    if (blocker) blocker->SetActive(false);
}

void HomeSubButtonPanel::ActiveTeamPanel(SubBtnType location, bool active) {
    if (isAnimating || active == IsActive() || !GetNode().IsActiveInHierarchy()) return;
    isAnimating = true;
    currentLocation = location;
    buttons->SetOverridesSorting(false);
    imgLocatorBg->SetActive(false);
    if (active) {
        locator->SetAnchoredPosition(
            rectLocation[static_cast<std::size_t>(location)]->AnchoredPosition());
        ShowButtons();
        buttons->GetNode().SetActive(true);
    } else if (blocker) {
        blocker->SetActive(false);
    }
    host::Play(host::Change(
                   *this, [this] { return openProgress; },
                   [this](float progress) { SetOpenProgress(progress); }, active ? 1.0f : 0.0f,
                   0.2f)
                   .Then([this, active] {
                       isAnimating = false;
                       buttons->SetOverridesSorting(active);
                       buttons->GetNode().SetActive(active);
                   }));
    if (active) {
        ShowBlocker();
    } else {
        NotificationHelper::Instance().notice(NotificationDef::kEventOnUISelectedChanged);
    }
}

void HomeSubButtonPanel::ShowButtons() {
    const HomeSubPanelData& data = Service<UIExtraData>().GetHomeSubPanelData();
    const std::vector<std::string>* const groups[] = {&data.castleBtns, &data.battleBtns,
                                                      &data.breedingBtns, &data.tradeBtns};
    const auto& names = *groups[static_cast<std::size_t>(currentLocation)];
    for (const UIButton* const button : btns) {
        host::Node& node = button->GetNode();
        node.SetActive(std::ranges::find(names, node.Name()) != names.end());
    }
}

void HomeSubButtonPanel::ShowBlocker() {
    if (!blocker) {
        host::Node* root = &GetNode();
        while (host::RectTransform::Of(root->Parent())) root = root->Parent();
        blocker = &host::CreateNode<host::Canvas, host::Image, host::Button>("Blocker", root);
        blocker->Get<host::Image>()->SetColor({0, 0, 0, 0});
        auto& canvas = *blocker->Get<host::Canvas>();
        canvas.SetOverridesSorting(true);
        canvas.SetSortingOrder(blockerOrder);
        auto& rect = *host::RectTransform::Of(blocker.Get());
        rect.SetAnchors({0, 0}, {1, 1});
        rect.SetOffsets({0, 0}, {0, 0});
        Listen(blocker->Get<host::Button>()->Clicked,
               [this] { ActiveTeamPanel(currentLocation, false); });
    }
    blocker->SetSiblingIndex(blocker->Parent()->ChildCount() - 1);
    blocker->SetActive(true);
}

void HomeSubButtonPanel::SetOpenProgress(float progress) {
    const float growth = progress - std::exchange(openProgress, progress);
    constexpr float open = 0.8f;
    container->GetNode().transform.SetScale(Vector3(open * progress));
    if (imgBotBg) {
        host::RectTransform& background = imgBotBg->GetRectTransform();
        background.SetSizeDelta(background.SizeDelta() +
                                Vector2(0, growth * backgroundHeightDelta));
    }
    using enum SubBtnType;
    if (currentLocation == Castle || currentLocation == Battle) {
        container->SetAnchoredPosition({100 * progress, 0});
    } else {
        container->SetAnchoredPosition({0, 0});
    }
}

}  // namespace ruvo
