#pragma once

#include "app/Components.h"
#include "definitions/LanguageMgr.h"
#include "tests/host_ui/Fixture.h"
#include "tests/ui/GameData.h"

namespace ruvo {

inline void RemoveAllIcons() {
    Service<CCSpriteController>().removeCCTexture();
}

/// A fixture with the game's components, static data and English texts. Starts faster than
/// `GameWithData`, because it doesn't create the `MainApplication`.
struct WidgetFixture : host::UiTest {
    WidgetFixture() {
        RegisterComponents();
        LoadGameData();
        Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_EN);
    }
};

}  // namespace ruvo
