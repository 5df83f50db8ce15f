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

/// Shows one creature: in its scenery, with its values, its skills and the way to its next level.
/// `Def::PushCharacterInfoLayer` opens it. A preview has no level, but the creature comes nearer.
class GameCharacterInfoLayer : public UIBaseView {
public:
    static constexpr DataKey<std::shared_ptr<Ruvo>> SetDataSelectRuvo{"selectedruvo"};
    /// Its neighbours.
    static constexpr DataKey<RuvoList> SetDataSortedList{"sortedList"};
    static constexpr DataKey<bool> SetPreviewZoomable{"previewZoomable"};

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void SetData(const Dictionary& data) override;
    void Show() override;
    void OnViewDidHide() override;

    /// So many places further in the list; beyond its ends nothing happens.
    void ChangeCurrentRuvo(int offset);

private:
    enum class LevelUp { None, Awaited };

    void setContent();
    void ShowParts();
    /// Everything that follows from the experience, as it is now.
    void RefreshView();
    void RefreshLevelBtn();
    void RefreshLp();
    void RefreshPaging();
    /// A creature without life points explains the potions.
    void Teach() const;
    bool IsOwned() const;

    void OnClickLevelUp();
    void SendLevelUp();
    /// Lets the bar run when the creature has gained experience.
    void FollowExp();
    void OnExpBarUpdate(float fill);
    void OnExpBarEnd(bool isAnimationEnd);
    void LevelUpAttr();

    void ZoomRuvo();
    void RefreshZoomIcon();
    void OnZooming(float share);

    host::Part<GameCharacterName> name{this, "Top/Name"};
    host::Part<GameCharacterSkillContent> skills{this, "Bottom/SkillGroup/Skill"};
    host::Part<GameCharacterAttributeContent> attributes{this, "Middle/RuvoDetail"};
    host::Part<host::RectTransform> charPreview{this, "Middle/CharPreview"};
    host::Part<host::Image> previewGround{this, "Middle/CharPreview"};
    host::Part<host::Node> world{this, "Middle/CharPreview/World"};
    host::Part<RuvoWindow> window{this, "Middle/CharPreview/World/Stage"};
    /// Of eggs, and of creatures that have no body.
    host::Part<host::Node> portrait{this, "Middle/CharPreview/Preview"};
    host::Part<GameCharacterBigIcon> icon{this, "Middle/CharPreview/Preview/Icon"};
    host::Part<host::Node> card{this, "Middle/CharPreview/Card"};
    host::Part<host::Node> level{this, "Middle/CharPreview/Level"};
    host::Part<UIText> txtLv{this, "Middle/CharPreview/Level/txtLv"};
    host::Part<host::RectTransform> expPlace{this, "Middle/CharPreview/Exp"};
    host::Part<UIText> txtExp{this, "Middle/CharPreview/Exp/txtExp"};
    host::Part<host::RectTransform> barPlace{this, "Middle/CharPreview/Expbar"};
    host::Part<ExpBar> expBar{this, "Middle/CharPreview/Expbar"};
    host::Part<UIButton> btnLevelUp{this, "Middle/CharPreview/LevelUp/CommonButtonM"};
    host::Part<host::Particles> levelUpEffect{this, "Middle/LevelUpEffect"};
    host::Part<UIButton> btnLp{this, "Middle/LP"};
    host::Part<UIText> txtLp{this, "Middle/LP/txtCurrent"};
    host::Part<UIText> txtMaxLp{this, "Middle/LP/txtMax"};
    host::Part<UIButton> btnPrevious{this, "Middle/BtnPrevious"};
    host::Part<UIButton> btnNext{this, "Middle/BtnNext"};
    /// Explains the attributes and the signs of skills.
    host::Part<UIButton> btnInfo{this, "Middle/RuvoDetail/Basic/BtnInfo"};
    host::Part<UIButton> btnZoom{this, "BtnZoom"};
    host::Part<host::Image> imgZoom{this, "BtnZoom/Image"};
    host::Part<UIMoveInOut> zoomSlide{this, ""};

    std::shared_ptr<Ruvo> selectedRuvo;
    RuvoList sortRuvo;
    bool isZoomable = true;
    bool isZoomed = false;
    host::SpritePtr sprZoomIn, sprZoomOut;
    /// How far the window ends above the lower end of the page.
    float closedEdge = 0;
    /// How wide the bar is while the creature can level up.
    float besideButton = 0;
    LevelUp levelUp = LevelUp::None;
    int32_t levelUpCost = 0;
    /// Up to where the bar has run or is running.
    int32_t shownExp = 0;
    /// How long the level is that the text tells about.
    int32_t levelSpan = 0;

public:
    static constexpr auto fields = Fields(Field("sprZoomIn", &GameCharacterInfoLayer::sprZoomIn),
                                          Field("sprZoomOut", &GameCharacterInfoLayer::sprZoomOut));
};

}  // namespace ruvo
