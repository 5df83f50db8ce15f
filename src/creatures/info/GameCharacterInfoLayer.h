#pragma once

#include "creatures/GameCharacterBigIcon.h"
#include "creatures/GameCharacterName.h"
#include "creatures/GameCharacterSkillCell.h"
#include "creatures/RuvoAttributeBasicUI.h"
#include "creatures/info/RuvoWindow.h"
#include "host/motion/Particles.h"
#include "ui/effects/ExpBar.h"
#include "ui/effects/UIMoveInOut.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The detail screen for a creature, showing its model, attributes, skills and level. The level is
/// hidden in preview mode.
class GameCharacterInfoLayer : public UIBaseView {
public:
    static constexpr DataKey<std::shared_ptr<Ruvo>> SetDataSelectRuvo{"selectedruvo"};
    /// The `SetData` key for the creatures that the player can page through.
    static constexpr DataKey<RuvoList> SetDataSortedList{"sortedList"};
    static constexpr DataKey<bool> SetPreviewZoomable{"previewZoomable"};

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void OnViewDidHide() override;

    /// Shows the creature `offset` positions after the current one in the list. Does nothing if
    /// that position is out of range.
    void ChangeCurrentRuvo(int offset);

private:
    enum class LevelUp { None, Pending };

    void setContent();
    void UpdateVisibleParts();
    /// Updates the views that depend on the creature's experience.
    void RefreshView();
    void RefreshLevelUpButton();
    void RefreshLp();
    void RefreshPagingButtons();
    /// Starts the lesson about potions if the player's creature has no life points left.
    void StartPotionTutorial() const;
    bool IsCharacterOwned() const;

    void OnClickLevelUp();
    void SendLevelUpRequest();
    /// Animates the experience bar if the creature has gained experience.
    void AnimateExpGain();
    void OnExpBarUpdate(float fill);
    void OnExpBarEnd(bool isAnimationEnd);
    void LevelUpAttr();

    void ZoomRuvo();
    void RefreshZoomIcon();
    void OnZoomChanged(float zoom);

    host::Part<GameCharacterName> name{this, "Top/Name"};
    host::Part<GameCharacterSkillContent> skills{this, "Bottom/SkillGroup/Skill"};
    host::Part<GameCharacterAttributeContent> attributes{this, "Middle/RuvoDetail"};
    host::Part<host::RectTransform> charPreview{this, "Middle/CharPreview"};
    host::Part<host::Image> previewBackground{this, "Middle/CharPreview"};
    host::Part<host::Node> modelContainer{this, "Middle/CharPreview/World"};
    host::Part<RuvoWindow> ruvoWindow{this, "Middle/CharPreview/World/Stage"};
    /// The 2D portrait, shown for eggs and for creatures without a 3D model.
    host::Part<host::Node> portraitContainer{this, "Middle/CharPreview/Preview"};
    host::Part<GameCharacterBigIcon> icon{this, "Middle/CharPreview/Preview/Icon"};
    host::Part<host::Node> card{this, "Middle/CharPreview/Card"};
    host::Part<host::Node> level{this, "Middle/CharPreview/Level"};
    host::Part<UIText> txtLv{this, "Middle/CharPreview/Level/txtLv"};
    host::Part<host::RectTransform> expTextTransform{this, "Middle/CharPreview/Exp"};
    host::Part<UIText> txtExp{this, "Middle/CharPreview/Exp/txtExp"};
    host::Part<host::RectTransform> expBarTransform{this, "Middle/CharPreview/Expbar"};
    host::Part<ExpBar> expBar{this, "Middle/CharPreview/Expbar"};
    host::Part<UIButton> levelUpButton{this, "Middle/CharPreview/LevelUp/CommonButtonM"};
    host::Part<host::Particles> levelUpEffect{this, "Middle/LevelUpEffect"};
    host::Part<UIButton> lpButton{this, "Middle/LP"};
    host::Part<UIText> lpText{this, "Middle/LP/txtCurrent"};
    host::Part<UIText> maxLpText{this, "Middle/LP/txtMax"};
    host::Part<UIButton> previousButton{this, "Middle/BtnPrevious"};
    host::Part<UIButton> btnNext{this, "Middle/BtnNext"};
    /// The button that opens an explanation of the attributes and skill icons.
    host::Part<UIButton> btnInfo{this, "Middle/RuvoDetail/Basic/BtnInfo"};
    host::Part<UIButton> zoomButton{this, "BtnZoom"};
    host::Part<host::Image> zoomIcon{this, "BtnZoom/Image"};
    host::Part<UIMoveInOut> zoomAnimation{this, ""};

    std::shared_ptr<Ruvo> selectedRuvo;
    RuvoList sortRuvo;
    bool isZoomable = true;
    bool isZoomed = false;
    host::SpritePtr sprZoomIn, sprZoomOut;
    /// The creature preview's bottom offset when zoomed out.
    float zoomedOutBottomOffset = 0;
    /// The experience bar's width when the level-up button is visible next to it.
    float narrowExpBarWidth = 0;
    LevelUp levelUpState = LevelUp::None;
    int32_t levelUpCost = 0;
    /// The experience that the bar shows once its animation has finished.
    int32_t displayedExp = 0;
    /// The experience required to advance from the displayed level to the next.
    int32_t expToNextLevel = 0;

public:
    static constexpr auto fields = Fields(Field("sprZoomIn", &GameCharacterInfoLayer::sprZoomIn),
                                          Field("sprZoomOut", &GameCharacterInfoLayer::sprZoomOut));
};

}  // namespace ruvo
