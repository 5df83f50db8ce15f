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
    coat = &AllianceCoatObject::Create(*coatAnchor);
    Listen(backgroundButton->Clicked, [this] { StartEditMode(Def::CoatType::BG); });
    Listen(patternButton->Clicked, [this] { StartEditMode(Def::CoatType::Pattern); });
    Listen(btnIcon->Clicked, [this] { StartEditMode(Def::CoatType::Icon); });
    Listen(btnSave->Clicked, [this] { ReturnToPreviousScreen(currentIconData); });
    Listen(btnCustomClose->Clicked, [this] { ReturnToPreviousScreen(originalIconData); });
}

void AllianceCoatEditLayer::SetData(const Dictionary& data) {
    originalIconData = data.Get(kInitCoatData).value_or(CoatOfArms{});
    for (int32_t& number : originalIconData) number = std::max(number, 0);
    currentIconData = originalIconData;
    previousUi = data.Get(kPreviousUi).value_or(previousUi);
}

void AllianceCoatEditLayer::Show() {
    UIBaseView::Show();
    SetAllianceTitle("alliance/coat/title");
    coat->SetView(currentIconData, "");
}

void AllianceCoatEditLayer::StartEditMode(Def::CoatType mode) {
    const auto index = 2 * static_cast<std::size_t>(mode);
    auto* const popup = OpenPopup<AllianceCoatingHUD>(
        {{AllianceCoatingHUD::kLayer, mode},
         {AllianceCoatingHUD::kIconIndex, currentIconData[index]},
         {AllianceCoatingHUD::kColorIndex, currentIconData[index + 1]},
         {AllianceCoatingHUD::kBackgroundIconIndex, currentIconData[0]},
         {AllianceCoatingHUD::kBackgroundColorIndex, currentIconData[1]}});
    if (!popup) return;
    Listen(popup->OnCoatingSelect, [this, index](int32_t imageIndex, int32_t color) {
        currentIconData[index] = imageIndex;
        currentIconData[index + 1] = color;
        coat->SetView(currentIconData, "");
    });
}

void AllianceCoatEditLayer::ReturnToPreviousScreen(const CoatOfArms& badge) {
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
