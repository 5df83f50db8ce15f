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

/// Loads the static data, texts and images from the sources of the downloadable bundles. In the
/// game, the title scene loads them from the downloads.
inline void LoadGameData() {
    const std::filesystem::path bundles = "assets/bundles";
    const auto read = [&](const std::string& name) {
        const auto file = bundles / "staticdata" / name;
        return ParseJson(host::ReadFile(file).value(), file.string());
    };
    LoadStaticData();
    Service<UIExtraData>().Load(read("UIExtraData.json~"));
    Service<LangaugePack>().AddLanguageData(LangaugePack(read("lang.json~"), "lang.json~"));
    const auto pictures = bundles / "packedtexture";
    Service<host::Assets>().Add(pictures);
    for (const auto& entry : std::filesystem::directory_iterator(pictures)) {
        Service<CCSpriteController>().addSprite(host::FindSprite(entry.path().stem().string()));
    }
}

/// Creates a creature with full life points.
inline std::shared_ptr<Ruvo> NewRuvo(const std::string& uid, int32_t species,
                                     RuvoStatus status = RuvoStatus::kLocateUnknown,
                                     int32_t exp = 0) {
    RuvoValues values;
    values.id = species;
    values.exp = exp;
    values.status = status;
    values.lifePoint = values.maxLifePoint = 5;
    values.skillIDs = Service<StaticDataContainer>().GetRuvoData()[species].skillList;
    return std::make_shared<Ruvo>(uid, values);
}

/// Signs in a player with a creature of each species.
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
    for (int32_t species = 1; species <= 12; ++species) {
        profile.ruvos.push_back(NewRuvo("r" + std::to_string(species), species,
                                        RuvoStatus::kLocateUnknown, 4000 / species));
    }
    Service<ProfileManager>().createMe(profile);
    return Me();
}

}  // namespace ruvo
