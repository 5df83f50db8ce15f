#pragma once

#include "social/model/Mail.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Displays an invasion report in a `MailDetailHUD` popup.
class MailHUDInvasionContent : public host::Component {
public:
    void SetData(const Mail& mail);

private:
    host::Part<UIText> reportText{this, "UIText"};
    host::Part<host::Image> resultIcon{this, "Image"};
    host::Part<host::Image> trophyIcon{this, "TrophyGroup/imgTrophy"};
    host::Part<UIText> trophySignText{this, "TrophyGroup/txt"};
    host::Part<UIText> txtCount{this, "TrophyGroup/txtCount"};
};

/// The popup for invasion reports. For other mail, it displays only the title.
class MailDetailHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::MailDetailHUD;
    static constexpr DataKey<std::shared_ptr<Mail>> kMail{"kMail"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;
    void Show() override;

private:
    std::shared_ptr<Mail> mail;
    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};
    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Part<host::Node> content{this, "Bg/Content"};
    host::Part<MailHUDInvasionContent> invasionContent{this, "Bg/Content/InvasionContent"};
};

}  // namespace ruvo
