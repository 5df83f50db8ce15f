#pragma once

#include "creatures/SkillSigns.h"
#include "host/render/Camera.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A tooltip for an object that the player touches.
class SkillDetailHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::GameSkillDetailHUD;
    enum class SkillDetailType : int32_t { none = 0, AllianceSkill = 1, RuvoSkill = 2 };

    void OnCreated() override;

    /// `screenPos` is the position that the tooltip points to, in pixels.
    void InitData(Vector2 screenPos, std::string_view s);
    /// Shows the description of a skill.
    void InitData(Vector2 screenPos, SkillDetailType type, int32_t id);

    void SetContent(std::string_view s);
    void SetContent(SkillDetailType type, int32_t skillId);

private:
    void SetContentPos();
    void RefreshContentSize();
    void PlayAnimation();

    host::Part<host::RectTransform> BG{this, "Bg"};
    host::Part<UIButton> btnBg{this, "Bg"};
    host::Part<host::RectTransform> pointer{this, "Bg/Pointer"};
    host::Part<host::RectTransform> content{this, "Bg/Image"};
    host::Part<UIText> txtContent{this, "Bg/Image/Disc"};
    host::Part<SkillSigns> skillIcons{this, "Bg/Image/Signs"};
    Vector2 screenPos{0};
};

namespace Def {

/// Shows a tooltip that points to a world position, as seen by `uiCamera`. If `uiCamera` is null,
/// `worldPos` is a screen position. Returns null and logs an error if the popup's template is
/// missing.
SkillDetailHUD* PushSkillDetailHud(const host::Camera* uiCamera, Vector3 worldPos,
                                   std::string_view s);
SkillDetailHUD* PushSkillDetailHud(const host::Camera* uiCamera, Vector3 worldPos,
                                   SkillDetailHUD::SkillDetailType type, int32_t id);
/// Shows a tooltip that points to a node on a canvas.
SkillDetailHUD* PushSkillDetailHud(const host::Node& touched, std::string_view s);
SkillDetailHUD* PushSkillDetailHud(const host::Node& touched, SkillDetailHUD::SkillDetailType type,
                                   int32_t id);

}  // namespace Def
}  // namespace ruvo
