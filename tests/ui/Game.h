#pragma once

#include "app/Components.h"
#include "app/MainApplication.h"
#include "definitions/LanguageMgr.h"
#include "host/objects/Scenes.h"
#include "tests/host_ui/Fixture.h"
#include "tests/ui/GameData.h"

namespace ruvo {

/// A fixture with the game's components and assets. Tests can add their own templates.
struct Game : host::TemplateFiles {
    explicit Game(host::Application::Options options = {}) : TemplateFiles(std::move(options)) {
        RegisterComponents();
        // Removes the look file that `TemplateFiles` creates, so that the game's own is used.
        std::filesystem::remove_all(folder / "Pieces");
        Service<host::Assets>().Add("assets/builtin");
        MainApplication::Instance();
    }

    /// Returns the number of nodes in the active scene, including those that persist across scenes.
    static int CountNodes() {
        const auto& scenes = Service<host::Scenes>();
        int count = 0;
        for (const host::Scene* const scene : {&scenes.Active(), scenes.Find("Kept")}) {
            for (int i = 0; i < scene->RootCount(); ++i) count += CountNodes(scene->Root(i));
        }
        return count;
    }

private:
    static int CountNodes(const host::Node& node) {
        int count = 1;
        for (int i = 0; i < node.ChildCount(); ++i) count += CountNodes(node.Child(i));
        return count;
    }
};

/// A `Game` with the game's static data and texts, in English.
struct GameWithData : Game {
    GameWithData() {
        LoadGameData();
        Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_EN);
    }
};

}  // namespace ruvo
