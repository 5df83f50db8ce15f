#pragma once

#include "host/ui/ScrollArea.h"
#include "ui/popups/HUD.h"
#include "ui/popups/SharedPopups.h"

namespace ruvo {

/// The popup that displays in-game help.
class GameTipHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::kGameTipHUD;
    /// The `setData` key for the help topic to display.
    static constexpr DataKey<GameTipContent> kContentType{"kContentType"};

    void setData(const Dictionary& datas) override;
    void Show() override;

private:
    void RefreshContent();

    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Part<host::ScrollArea> scrollRect{this, "Bg/Content/Mask/ScrollView"};
    GameTipContent contentType = GameTipContent::RuvoInfo;
    host::Ref<host::RectTransform> content;
};

}  // namespace ruvo
