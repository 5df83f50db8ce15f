#include "alliance/coat/AllianceCoatEditLayer.h"

#include <algorithm>

#include "alliance/AlliancePage.h"
#include "alliance/coat/AllianceCoatingHUD.h"
#include "alliance/joining/AllianceDetailInputSubLayer.h"
#include "alliance/joining/AllianceInfoLayer.h"
#include "definitions/def/Screens.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

void AllianceCoatEditLayer::OnCreated() {
    UIBaseView::OnCreated();
    coat = &AllianceCoatObject::Create(*logoLocator);
    Listen(btnStyle->Clicked, [this] { StartEditMode(Def::CoatType::BG); });
    Listen(btnPattern->Clicked, [this] { StartEditMode(Def::CoatType::Pattern); });
    Listen(btnIcon->Clicked, [this] { StartEditMode(Def::CoatType::Icon); });
    Listen(btnSave->Clicked, [this] { ReturnToPreviousPage(currentIconData); });
    Listen(btnCustomClose->Clicked, [this] { ReturnToPreviousPage(originalIconData); });
}

void AllianceCoatEditLayer::SetData(const Dictionary& data) {
    originalIconData = data.Get(kInitCoatData).value_or(AllianceBadge{});
    for (int32_t& number : originalIconData) number = std::max(number, 0);
    currentIconData = originalIconData;
    previousUi = data.Get(kPreviousUi).value_or(previousUi);
}

void AllianceCoatEditLayer::Show() {
    UIBaseView::Show();
    ShowAllianceTitle("alliance/coat/title");
    coat->SetView(currentIconData, "");
}

void AllianceCoatEditLayer::StartEditMode(Def::CoatType mode) {
    const auto index = 2 * static_cast<std::size_t>(mode);
    auto* const hud =
        OpenPopup<AllianceCoatingHUD>({{AllianceCoatingHUD::kMode, mode},
                                       {AllianceCoatingHUD::kIconIndex, currentIconData[index]},
                                       {AllianceCoatingHUD::kColor, currentIconData[index + 1]},
                                       {AllianceCoatingHUD::kBgId, currentIconData[0]},
                                       {AllianceCoatingHUD::kBgColor, currentIconData[1]}});
    if (!hud) return;
    Listen(hud->OnCoatingSelect, [this, index](int32_t choice, int32_t color) {
        currentIconData[index] = choice;
        currentIconData[index + 1] = color;
        coat->SetView(currentIconData, "");
    });
}

void AllianceCoatEditLayer::ReturnToPreviousPage(const AllianceBadge& badge) {
    if (previousUi == Def::AllianceDetailInputSubLayer) {
        Holder()->Push(previousUi, {{AllianceDetailInputSubLayer::kEditedCoat, badge}});
    } else if (previousUi == Def::AllianceInfoLayer) {
        Holder()->Push(previousUi, {{AllianceInfoLayer::kAppliedCoat, badge},
                                    {AllianceInfoLayer::kSubUI, Def::AllianceDetailInputSubLayer}});
    } else {
        Holder()->Back();
    }
}

}  // namespace ruvo
