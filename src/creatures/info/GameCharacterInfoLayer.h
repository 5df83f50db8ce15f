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

/// A creature's detail screen, with its model, attributes, skills and level. Opened by
/// `Def::PushCharacterInfoLayer`. In preview mode, the level is hidden, and players can zoom in on
/// the creature.
class GameCharacterInfoLayer : public UIBaseView {
public:
    static constexpr DataKey<std::shared_ptr<Ruvo>> SetDataSelectRuvo{"selectedruvo"};
    /// The creatures that the player can page through.
    static constexpr DataKey<RuvoList> SetDataSortedList{"sortedList"};
    static constexpr DataKey<bool> SetPreviewZoomable{"previewZoomable"};

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void OnViewDidHide() override;

    /// Pages through the list by `offset` creatures. Does nothing beyond either end.
    void ChangeCurrentRuvo(int offset);

private:
    enum class LevelUp { None, Pending };

    void setContent();
    void UpdateVisibleParts();
    /// Updates everything that depends on experience.
    void RefreshView();
    void RefreshLevelBtn();
    void RefreshLp();
    void RefreshPaging();
    /// Starts the potion tutorial if the creature has no life points.
    void StartPotionTutorial() const;
    bool IsOwned() const;

    void OnClickLevelUp();
    void SendLevelUp();
    /// Animates the bar if the creature has gained experience.
    void AnimateExpGain();
    void OnExpBarUpdate(float fill);
    void OnExpBarEnd(bool isAnimationEnd);
    void LevelUpAttr();

    void ZoomRuvo();
    void RefreshZoomIcon();
    void OnZooming(float zoom);

    host::Part<GameCharacterName> name{this, "Top/Name"};
    host::Part<GameCharacterSkillContent> skills{this, "Bottom/SkillGroup/Skill"};
    host::Part<GameCharacterAttributeContent> attributes{this, "Middle/RuvoDetail"};
    host::Part<host::RectTransform> charPreview{this, "Middle/CharPreview"};
    host::Part<host::Image> previewBackground{this, "Middle/CharPreview"};
    host::Part<host::Node> world{this, "Middle/CharPreview/World"};
    host::Part<RuvoWindow> window{this, "Middle/CharPreview/World/Stage"};
    /// The portrait for eggs and for creatures without a 3D model.
    host::Part<host::Node> portrait{this, "Middle/CharPreview/Preview"};
    host::Part<GameCharacterBigIcon> icon{this, "Middle/CharPreview/Preview/Icon"};
    host::Part<host::Node> card{this, "Middle/CharPreview/Card"};
    host::Part<host::Node> level{this, "Middle/CharPreview/Level"};
    host::Part<UIText> txtLv{this, "Middle/CharPreview/Level/txtLv"};
    host::Part<host::RectTransform> expTransform{this, "Middle/CharPreview/Exp"};
    host::Part<UIText> txtExp{this, "Middle/CharPreview/Exp/txtExp"};
    host::Part<host::RectTransform> expBarTransform{this, "Middle/CharPreview/Expbar"};
    host::Part<ExpBar> expBar{this, "Middle/CharPreview/Expbar"};
    host::Part<UIButton> btnLevelUp{this, "Middle/CharPreview/LevelUp/CommonButtonM"};
    host::Part<host::Particles> levelUpEffect{this, "Middle/LevelUpEffect"};
    host::Part<UIButton> btnLp{this, "Middle/LP"};
    host::Part<UIText> txtLp{this, "Middle/LP/txtCurrent"};
    host::Part<UIText> txtMaxLp{this, "Middle/LP/txtMax"};
    host::Part<UIButton> btnPrevious{this, "Middle/BtnPrevious"};
    host::Part<UIButton> btnNext{this, "Middle/BtnNext"};
    /// Opens an explanation of the attributes and skill icons.
    host::Part<UIButton> btnInfo{this, "Middle/RuvoDetail/Basic/BtnInfo"};
    host::Part<UIButton> btnZoom{this, "BtnZoom"};
    host::Part<host::Image> imgZoom{this, "BtnZoom/Image"};
    host::Part<UIMoveInOut> zoomSlide{this, ""};

    std::shared_ptr<Ruvo> selectedRuvo;
    RuvoList sortRuvo;
    bool isZoomable = true;
    bool isZoomed = false;
    host::SpritePtr sprZoomIn, sprZoomOut;
    /// The distance between the bottom edges of the window and the page when zoomed out.
    float zoomedOutBottom = 0;
    /// The width of the experience bar when the level-up button is next to it.
    float narrowBarWidth = 0;
    LevelUp levelUp = LevelUp::None;
    int32_t levelUpCost = 0;
    /// The experience that the bar displays, or will display at the end of its animation.
    int32_t displayedExp = 0;
    /// The experience required to advance from the displayed level to the next.
    int32_t expToNextLevel = 0;

public:
    static constexpr auto fields = Fields(Field("sprZoomIn", &GameCharacterInfoLayer::sprZoomIn),
                                          Field("sprZoomOut", &GameCharacterInfoLayer::sprZoomOut));
};

}  // namespace ruvo
