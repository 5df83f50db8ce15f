#pragma once

#include <array>
#include <vector>

#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Displays a team member's attributes and skills.
class TeamEditMemberDetail : public host::Component {
public:
    void OnCreated() override;

    /// Shows a creature's attributes and skills, or an empty slot if `ruvo` is null.
    void SetData(const Ruvo* ruvo);

private:
    struct Value {
        host::Part<UIText> text;
        Def::RuvoAttributeType type;
    };

    void SetAttributeGroup(const Ruvo& ruvo);
    void SetSkillGroup(const Ruvo* ruvo);
    void ShowSkillDetailHUD(std::size_t btnIdx) const;

    host::Part<host::Node> attributeGroup{this, "AttributeGroup"};
    host::Part<host::Node> skillGroupRect{this, "SkillGroup"};
    host::Part<host::Node> imgUnknown{this, "ImgUnknown"};
    std::array<Value, 5> values{
        {{{this, "AttributeGroup/hp/Bg/TxtValue"}, Def::RuvoAttributeType::HP},
         {{this, "AttributeGroup/atk/Bg/TxtValue"}, Def::RuvoAttributeType::AD},
         {{this, "AttributeGroup/def/Bg/TxtValue"}, Def::RuvoAttributeType::PR},
         {{this, "AttributeGroup/matk/Bg/TxtValue"}, Def::RuvoAttributeType::AP},
         {{this, "AttributeGroup/mdef/Bg/TxtValue"}, Def::RuvoAttributeType::MR}}};
    std::vector<host::Ref<host::Image>> skillGroup;
    std::vector<host::Ref<UIButton>> skillGroupBtn;
    std::vector<int32_t> ruvoSkillList;
};

}  // namespace ruvo
