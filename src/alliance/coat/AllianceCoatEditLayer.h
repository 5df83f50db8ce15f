#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The screen for editing an alliance's coat of arms.
class AllianceCoatEditLayer : public UIBaseView {
public:
    /// Key for the coat of arms to edit.
    static constexpr DataKey<CoatOfArms> kInitCoatData{"kInitCoatData"};
    /// Key for the name of the screen to return to. Only `AllianceDetailInputSubLayer` and
    /// `AllianceInfoLayer` receive the edited coat of arms.
    static constexpr DataKey<std::string> kPreviousUi{"kPreviousUi"};

    void OnCreated() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    /// Opens the popup for selecting the image and colour of a coat of arms layer.
    void StartEditMode(Def::CoatType mode);
    void ReturnToPreviousScreen(const CoatOfArms& badge);

    host::Part<host::RectTransform> coatAnchor{this, "Content/AllianceLogoLocator"};
    host::Part<UIButton> backgroundButton{this, "Content/Options/SelectionStyle"};
    host::Part<UIButton> patternButton{this, "Content/Options/SelectionPattern"};
    host::Part<UIButton> btnIcon{this, "Content/Options/SelectionIcon"};
    host::Part<UIButton> btnSave{this, "Content/btnSave"};
    host::Part<UIButton> btnCustomClose{this, "BtnCustomClose"};
    host::Ref<AllianceCoatObject> coat;
    CoatOfArms currentIconData{}, originalIconData{};
    std::string previousUi;
};

}  // namespace ruvo
