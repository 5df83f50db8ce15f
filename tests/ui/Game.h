#pragma once

#include "app/Components.h"
#include "app/MainApplication.h"
#include "definitions/LanguageMgr.h"
#include "host/objects/Scenes.h"
#include "tests/host_ui/Fixture.h"
#include "tests/ui/GameData.h"

namespace ruvo {

/// The game's interface with its fonts and texts, and templates of the test's own.
struct Game : host::TemplateFiles {
    explicit Game(host::Application::Options options = {}) : TemplateFiles(std::move(options)) {
        RegisterComponents();
        // The look of the game, not that of the test.
        std::filesystem::remove_all(folder / "Pieces");
        Service<host::Assets>().Add("assets/builtin");
        MainApplication::Instance();
    }

    /// All objects of the scene, and those that survive it.
    static int LiveNodes() {
        const auto count = [](const auto& self, const host::Node& node) -> int {
            int sum = 1;
            for (int i = 0; i < node.ChildCount(); ++i) sum += self(self, node.Child(i));
            return sum;
        };
        const auto& scenes = Service<host::Scenes>();
        int sum = 0;
        for (const host::Scene* const scene : {&scenes.Active(), scenes.Find("Kept")}) {
            for (int i = 0; i < scene->RootCount(); ++i) sum += count(count, scene->Root(i));
        }
        return sum;
    }
};

/// The same with the designers' data, in English.
struct GameWithData : Game {
    GameWithData() {
        LoadGameData();
        Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_EN);
    }
};

}  // namespace ruvo
