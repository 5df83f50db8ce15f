#pragma once

#include "alliance/coat/AllianceCoatObject.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The coat of arms editor.
class AllianceCoatEditLayer : public UIBaseView {
public:
    /// The initial coat of arms.
    static constexpr DataKey<AllianceBadge> kInitCoatData{"kInitCoatData"};
    /// The name of the screen that receives the result.
    static constexpr DataKey<std::string> kPreviousUi{"kPreviousUi"};

    void OnCreated() override;
    void SetData(const Dictionary& data) override;
    void Show() override;

private:
    /// Opens the popup for choosing the image and colour of one part of the coat.
    void StartEditMode(Def::CoatType mode);
    void ReturnToPreviousPage(const AllianceBadge& badge);

    host::Part<host::RectTransform> logoLocator{this, "Content/AllianceLogoLocator"};
    host::Part<UIButton> btnStyle{this, "Content/Options/SelectionStyle"};
    host::Part<UIButton> btnPattern{this, "Content/Options/SelectionPattern"};
    host::Part<UIButton> btnIcon{this, "Content/Options/SelectionIcon"};
    host::Part<UIButton> btnSave{this, "Content/btnSave"};
    host::Part<UIButton> btnCustomClose{this, "BtnCustomClose"};
    host::Ref<AllianceCoatObject> coat;
    AllianceBadge currentIconData{}, originalIconData{};
    std::string previousUi;
};

}  // namespace ruvo
