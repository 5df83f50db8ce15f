#pragma once

#include <array>

#include "ui/popups/HUD.h"

namespace ruvo {

/// A help popup that explains creature attributes and skill icons.
class AttributeInfoHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::AttributeInfoHUD;

    void OnCreated() override;

private:
    struct Description {
        host::Part<UIText> text;
        std::string_view textKey;
    };
    struct IconSprite {
        host::Part<host::Image> icon;
        std::string_view sprite;
    };

    std::array<Description, 12> descriptions{{
        {{this, "Bg/GameObject/HP/disc"}, "attribute/infoPopup/HP"},
        {{this, "Bg/GameObject/AD/disc"}, "attribute/infoPopup/ATK"},
        {{this, "Bg/GameObject/AP/disc"}, "attribute/infoPopup/MATK"},
        {{this, "Bg/GameObject/DEF/disc"}, "attribute/infoPopup/DEF"},
        {{this, "Bg/GameObject/MDEF/disc"}, "attribute/infoPopup/MDEF"},
        {{this, "Bg/GameObject/Single/disc"}, "attribute/infoPopup/Single"},
        {{this, "Bg/GameObject/Multi/disc"}, "attribute/infoPopup/Multi"},
        {{this, "Bg/GameObject/SkillMATK/disc"}, "attribute/infoPopup/SkillMATK"},
        {{this, "Bg/GameObject/SkillATK/disc"}, "attribute/infoPopup/SkillATK"},
        {{this, "Bg/GameObject/Poison/disc"}, "attribute/infoPopup/Poison"},
        {{this, "Bg/GameObject/Dizzy/disc"}, "attribute/infoPopup/Dizzy"},
        {{this, "Bg/GameObject/Confusion/disc"}, "attribute/infoPopup/Confusion"},
    }};
    std::array<IconSprite, 7> icons{{
        {{this, "Bg/GameObject/Single/Icon"}, "UI_Info_Icon_SAtk"},
        {{this, "Bg/GameObject/Multi/Icon"}, "UI_Info_Icon_GAtk"},
        {{this, "Bg/GameObject/SkillMATK/Icon"}, "UI_Info_Icon_AP"},
        {{this, "Bg/GameObject/SkillATK/Icon"}, "UI_Info_Icon_AD"},
        {{this, "Bg/GameObject/Poison/Icon"}, "UI_Battle_Icon_Buff_Poison"},
        {{this, "Bg/GameObject/Dizzy/Icon"}, "UI_Battle_Icon_Buff_Dizzy"},
        {{this, "Bg/GameObject/Confusion/Icon"}, "UI_Battle_Icon_Buff_Choas"},
    }};
};

}  // namespace ruvo
