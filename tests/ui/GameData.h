#pragma once

#include <filesystem>

#include "base/Json.h"
#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "definitions/LangaugePack.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/UIExtraData.h"
#include "definitions/rows/Creatures.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/render/Sprite.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "tests/StaticData.h"

namespace ruvo {

/// Loads static data, texts and images from the source folders of the bundles. The game itself
/// downloads them on the title screen.
inline void LoadGameData() {
    const auto readTable = [](const std::string& name) {
        const std::string file = "assets/bundles/staticdata/" + name;
        return ParseJson(host::ReadFile(file).value(), file);
    };
    LoadStaticData();
    // Parsed only once, like the static data.
    static const Json uiData = readTable("UIExtraData.json~");
    static const LangaugePack texts(readTable("lang.json~"), "lang.json~");
    Service<UIExtraData>().Load(uiData);
    Service<LangaugePack>().AddLanguageData(texts);
    const std::filesystem::path imageFolder = "assets/bundles/packedtexture";
    Service<host::Assets>().Add(imageFolder);
    for (const auto& entry : std::filesystem::directory_iterator(imageFolder)) {
        Service<CCSpriteController>().addSprite(host::FindSprite(entry.path().stem().string()));
    }
}

/// Creates a creature with full life points.
inline std::shared_ptr<Ruvo> CreateRuvo(const std::string& uid, int32_t speciesId,
                                        RuvoStatus status = RuvoStatus::kLocateUnknown,
                                        int32_t exp = 0) {
    RuvoValues values;
    values.id = speciesId;
    values.exp = exp;
    values.status = status;
    values.lifePoint = values.maxLifePoint = 5;
    values.skillIds = Service<StaticDataContainer>().GetRuvoData()[speciesId].skillList;
    return std::make_shared<Ruvo>(uid, values);
}

/// Signs in a player with a creature of each of the first twelve species.
inline Player& SignIn() {
    NetProfile profile;
    profile.uuid = "4T9K2M";
    profile.alias = "Mochi";
    profile.money = 12480;
    profile.tutorialStep = 1000;
    profile.gems = 30;
    profile.aggressionCount = 2;
    profile.ruvoCapacity = 60;
    profile.coupleRuvoCapacity = 5;
    for (int32_t speciesId = 1; speciesId <= 12; ++speciesId) {
        profile.ruvos.push_back(CreateRuvo("r" + std::to_string(speciesId), speciesId,
                                           RuvoStatus::kLocateUnknown, 4000 / speciesId));
    }
    Service<ProfileManager>().createMe(profile);
    return Me();
}

}  // namespace ruvo
