#include "app/MainApplication.h"

#include "base/Json.h"
#include "connection/model/StartModels.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/popups/ModelPopups.h"

namespace ruvo {

namespace {

/// The texts that are needed before anything is downloaded.
void LoadLanguagePack() {
    constexpr std::string_view name = "preloadLang.json~";
    const auto text = host::ReadFile(Service<host::Assets>().Find(name));
    if (!text) return Log::Error("There is no " + std::string(name));
    Service<LangaugePack>().AddLanguageData(LangaugePack(ParseJson(*text, name), name));
}

void MapFonts() {
    constexpr std::pair<std::string_view, std::string_view> fonts[] = {
        {"en", "Round"}, {"jp", "Round"}, {"sc", "Round SC"}, {"tc", "Round TC"}, {"vi", "Round"}};
    for (const auto& [language, font] : fonts) {
        Service<LanguageMgr>().initFontMapping(
            language, host::FindFont(std::string(font) + " Title"), host::FindFont(font));
    }
}

}  // namespace

void MainApplication::OnInstanceCreated() {
    GetNode().SurviveSceneChanges();
    LoadLanguagePack();
    MapFonts();
    ConnectModelsToPopups();
    StartModels();
    GetNode().Add<TutorialGate>().Follow(Service<TutorialMgr>());
}

}  // namespace ruvo
