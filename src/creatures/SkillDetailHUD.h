#pragma once

#include "creatures/SkillSigns.h"
#include "host/render/Camera.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A tooltip that describes a skill, an item or another object.
class SkillDetailHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::GameSkillDetailHUD;
    enum class SkillDetailType : int32_t { none = 0, AllianceSkill = 1, RuvoSkill = 2 };

    void OnCreated() override;

    /// Shows `text` and points the tooltip at `screenPos` (in pixels).
    void InitData(Vector2 screenPos, std::string_view text);
    /// Shows a skill's description and points the tooltip at `screenPos` (in pixels).
    void InitData(Vector2 screenPos, SkillDetailType type, int32_t id);

    void SetContent(std::string_view text);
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

/// Opens a tooltip that points at `worldPos`. If `uiCamera` is null, `worldPos` is a screen
/// position in pixels. Returns null and logs an error if the tooltip template is missing.
SkillDetailHUD* PushSkillDetailHud(const host::Camera* uiCamera, Vector3 worldPos,
                                   std::string_view text);
SkillDetailHUD* PushSkillDetailHud(const host::Camera* uiCamera, Vector3 worldPos,
                                   SkillDetailHUD::SkillDetailType type, int32_t id);
/// Opens a tooltip that points at a UI element.
SkillDetailHUD* PushSkillDetailHud(const host::Node& target, std::string_view text);
SkillDetailHUD* PushSkillDetailHud(const host::Node& target, SkillDetailHUD::SkillDetailType type,
                                   int32_t id);

}  // namespace Def
}  // namespace ruvo
