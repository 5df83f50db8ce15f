#include "alliance/joining/AllianceBrowserLayer.h"

#include "alliance/AlliancePage.h"
#include "alliance/joining/AllianceDetailSubLayer.h"
#include "definitions/def/Screens.h"

namespace ruvo {

void AllianceBrowserLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnRank->Clicked, [this] { ChangePage(UiStatus::Rank); });
    Listen(btnCreate->Clicked, [this] { ChangePage(UiStatus::Create); });
    Listen(btnClose->Clicked, [this] { ChangePage(UiStatus::List); });
    // The close button belongs to the details page, and is only visible there.
    Listen(subHolder->OnViewTransitionOutStartCallback,
           [this](UIHolder&, const UIBaseView*) { btnClose->GetNode().SetActive(false); });
    Listen(subHolder->OnViewTransitionCompleteCallback, [this](UIHolder&, const UIBaseView* page) {
        btnClose->GetNode().SetActive(page->GetNode().Name() == Def::AllianceDetailSubLayer);
    });
}

void AllianceBrowserLayer::OnEnabled() {
    ListenWhileEnabled(
        MyAlliance().OnAllianceStatusChanged, [this](AllianceStatus status, AllianceRole) {
            const bool hasApplied = status == AllianceStatus::kAllianceStatusEnrolled &&
                                    MyAlliance().AllianceRole() == AllianceRole::kAInReivew;
            if (hasApplied) ChangePage(UiStatus::Apply);
            if (status == AllianceStatus::kAllianceStatusRejected) ChangePage(UiStatus::List);
        });
}

void AllianceBrowserLayer::SetData(const Dictionary& data) {
    preferUiStatus = data.Get(kPreferUi);
}

void AllianceBrowserLayer::Show() {
    UIBaseView::Show();
    NestHolder(*subHolder, Holder());
    SetAllianceTitle("alliance/home/title");
    if (MyAlliance().AllianceRole() == AllianceRole::kAInReivew) {
        ChangePage(UiStatus::Apply);
    } else if (preferUiStatus == UiStatus::Create) {
        // Going back from the creation page should lead to the list.
        preferUiStatus.reset();
        ChangePage(UiStatus::Create);
    } else {
        ChangePage(UiStatus::List);
    }
}

void AllianceBrowserLayer::ChangePage(UiStatus page) {
    btnCreate->SetInteractable(MyAlliance().AllianceRole() != AllianceRole::kAInReivew);
    switch (page) {
        case UiStatus::Create:
            return Holder()->PushWhenIdle(Def::AllianceCreateGroupLayer);
        case UiStatus::Rank:
            Holder()->Push(Def::AllianceRankingLayer);
            return;
        case UiStatus::List:
            return subHolder->PushWhenIdle(Def::AllianceJoinGroupLayer);
        case UiStatus::Apply:
            return subHolder->PushWhenIdle(
                Def::AllianceDetailSubLayer,
                {{AllianceDetailSubLayer::kCanEdit, false},
                 {AllianceDetailSubLayer::kAllianceData, MyAlliance().CurrentAlliance()}});
    }
}

}  // namespace ruvo
