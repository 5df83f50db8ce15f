#pragma once

#include "host/ui/ScrollArea.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The help: a title and a page that scrolls. "kContentType" in its data chooses the topic.
class GameTipHUD : public HUD {
public:
    void OnCreated() override;
    void setData(const Dictionary& datas) override;
    void Show() override;

private:
    void RefreshContent();

    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Part<UIButton> btnCloseHUD{this, "Bg/BtnCloseHUD"};
    host::Part<host::ScrollArea> scrollRect{this, "Bg/Content/Mask/ScrollView"};
    GameTipContent contentType = GameTipContent::RuvoInfo;
    host::Ref<host::RectTransform> content;
};

}  // namespace ruvo
