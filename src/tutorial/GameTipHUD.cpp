#include "tutorial/GameTipHUD.h"

#include "base/Services.h"
#include "host/objects/Templates.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

struct TipTopic {
    std::string_view titleKey, page;
};

TipTopic GetTopic(GameTipContent type) {
    switch (type) {
        case GameTipContent::Breeding:
            return {"couple/title", "Prefab/Cell/TipBreeding"};
        case GameTipContent::Market:
            return {"trade/title", "Prefab/Cell/TipMarket"};
        case GameTipContent::Clan:
            return {"home/alliance/title", "Prefab/Cell/TipClan"};
        case GameTipContent::Invasion:
            return {"pvp/aggression/title", "Prefab/Cell/TipInvasion"};
        case GameTipContent::RealTimePVP:
            return {"pvp/realtime/title", "Prefab/Cell/TipRealtime"};
        case GameTipContent::Hatch:
            return {"hatch/title", "Prefab/Cell/TipBreeding"};
        case GameTipContent::RuvoInfo:
            break;
    }
    return {"charInfo/title", "Prefab/Cell/TipRuvoInfo"};
}

}  // namespace

void Def::PushTipPopup(GameTipContent type) {
    OpenPopup<GameTipHUD>({{GameTipHUD::kContentType, type}});
}

void GameTipHUD::setData(const Dictionary& datas) {
    contentType = datas.Get(kContentType).value_or(contentType);
}

void GameTipHUD::Show() {
    HUD::Show();
    RefreshContent();
}

void GameTipHUD::RefreshContent() {
    if (content) content->GetNode().Destroy();
    const TipTopic topic = GetTopic(contentType);
    txtTitle->SetTextKey(std::string(topic.titleKey));
    content =
        host::RectTransform::Of(&host::CreateFromTemplate(topic.page, &scrollRect->GetNode()));
    scrollRect->SetContent(content.Get());
}

}  // namespace ruvo
