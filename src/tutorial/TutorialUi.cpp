#include "tutorial/TutorialUi.h"

#include "definitions/rows/Social.h"
#include "tutorial/TutorialGate.h"

namespace ruvo {

void TutorialUi::OnCreated() {
    constexpr std::array<std::string_view, 6> names = {"TextBubble", "ButtonTap", "Drag",
                                                       "TapHold",    "Image",     "Button3D"};
    // Looks up the hand now, because its path changes when a view becomes its parent.
    hand.Get();
    for (std::size_t i = 0; i < names.size(); ++i) {
        subUi[i] = GetNode().Find(names[i])->Get<TutorialSubUiBase>();
        subUi[i]->SetUiCanvas(*this);
    }
    HideUi();
}

AbstractTutorialMgr& TutorialUi::GetCurrentMgr() const {
    return gate->GetTutorial();
}

host::Node* TutorialUi::GetCurrentTargetObject() const {
    return gate->GetCurrentTargetObject();
}

void TutorialUi::ShowStep(const TutorialData& step) {
    HideUi();
    subUi.at(static_cast<std::size_t>(step.type))->Show(step, *hand);
}

void TutorialUi::HideUi() {
    for (TutorialSubUiBase* const ui : subUi) ui->Hide();
}

void TutorialUi::SetBehindPopups(bool value) {
    constexpr int32_t topSortingOrder = 20000;
    const int32_t order = value ? defaultSortingOrder : topSortingOrder;
    if (canvas->SortingOrder() == order) return;
    canvas->SetSortingLayer(value ? "Default" : "HUD");
    canvas->SetSortingOrder(order);
    group->SetAlpha(value ? 0 : 1);
}

}  // namespace ruvo
