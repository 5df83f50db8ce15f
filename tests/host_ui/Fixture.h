#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <glm/geometric.hpp>
#include <source_location>

#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/device/Screen.h"
#include "host/objects/Templates.h"
#include "host/ui/Canvases.h"
#include "host/ui/Finger.h"
#include "host/ui/StartUi.h"

namespace ruvo::host {

inline void ExpectNear(Vector2 value, Vector2 expected, float tolerance = 1e-3f,
                       std::source_location location = std::source_location::current()) {
    const testing::ScopedTrace caller(location.file_name(), static_cast<int>(location.line()), "");
    EXPECT_NEAR(value.x, expected.x, tolerance);
    EXPECT_NEAR(value.y, expected.y, tolerance);
}
inline void ExpectNear(Vector3 value, Vector3 expected, float tolerance = 0.01f,
                       std::source_location location = std::source_location::current()) {
    const testing::ScopedTrace caller(location.file_name(), static_cast<int>(location.line()), "");
    EXPECT_LT(glm::distance(value, expected), tolerance)
        << value.x << ' ' << value.y << ' ' << value.z << " instead of " << expected.x << ' '
        << expected.y << ' ' << expected.z;
}

/// A fixture with an application and an empty canvas. The screen measures 704 × 1254 pixels, so one
/// canvas unit equals one pixel.
struct UiTest : testing::Test {
    explicit UiTest(Application::Options options = {}) : app(std::move(options)) {
        StartUi();
        Service<Screen>().Resize({704, 1254});
    }

    /// Creates an object with the given components, centred in its parent by default.
    template <class... Components>
    Node& MakeNode(std::string name, Node* parent, Vector2 size, Vector2 position = Vector2(0)) {
        Node& node = CreateNode<RectTransform, Components...>(std::move(name), parent);
        RectTransform::Of(&node)->SetSizeDelta(size);
        RectTransform::Of(&node)->SetAnchoredPosition(position);
        return node;
    }
    /// Like `MakeNode`, but returns the object's rectangle.
    template <class... Components>
    RectTransform& MakeRect(std::string name, Node* parent, Vector2 size) {
        return *RectTransform::Of(&MakeNode<Components...>(std::move(name), parent, size));
    }

    static constexpr Vector2 screenCenter{352, 627};
    Application app;
    Node& canvas = CreateNode<Canvas>("Canvas");
};

/// A UI fixture for tests that create their own template files.
struct TemplateFiles : UiTest {
    explicit TemplateFiles(Application::Options options = {}) : UiTest(std::move(options)) {
        std::filesystem::remove_all(folder);
        Write("Pieces/Look.json", R"({"accent": "#ff0000", "gap": 7})");
    }
    ~TemplateFiles() override { std::filesystem::remove_all(folder); }

    void Write(const std::string& path, std::string_view text) {
        std::filesystem::create_directories((folder / path).parent_path());
        WriteFile(folder / path, text);
        Service<Assets>().Add(folder);
    }
    /// Makes a file look as if it had been changed a second later.
    void SimulateLaterChange(const std::string& path) const {
        const auto time = std::filesystem::last_write_time(folder / path);
        std::filesystem::last_write_time(folder / path, time + std::chrono::seconds(1));
    }
    Node& Load(std::string_view text) {
        Write("Test.json", text);
        Service<Templates>().ClearIfChanged();
        return CreateFromTemplate("Test", &canvas);
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("templates" + std::to_string(getpid()));
};

/// A `TemplateFiles` fixture without the game's own assets, which take a few milliseconds to list.
struct OwnTemplates : TemplateFiles {
    OwnTemplates() : TemplateFiles({.dataFolder = {}, .assetsFolder = "none"}) {}
};

}  // namespace ruvo::host
