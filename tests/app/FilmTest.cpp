#include <gmock/gmock.h>

#include "host/device/Screen.h"
#include "host/render/VideoDecoder.h"
#include "host/ui/VideoPlayer.h"
#include "tests/screens/AtHome.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

constexpr auto ownFilm = "assets/builtin/Films/Intro.ivf";
const std::string screen = "UIHolder/UiGameStartVideo/";

struct IntroVideo : AtHome {
    /// Truncates the intro video to its first `length` bytes.
    void CutFilm(std::size_t length) {
        Write("Films/Intro.ivf", host::ReadFile(ownFilm).value().substr(0, length));
    }
    /// Returns the combined size of the intro video's file header and its first `pictures` frames.
    static std::size_t LengthOf(int pictures) {
        const std::string film = host::ReadFile(ownFilm).value();
        std::size_t end = 32;
        for (int i = 0; i < pictures; ++i) {
            std::size_t size = 0;
            for (int byte = 3; byte >= 0; --byte) {
                size = size << 8 | static_cast<unsigned char>(film.at(end + std::size_t(byte)));
            }
            end += 12 + size;
        }
        return end;
    }
    void Watch() {
        SceneManager::Instance().replaceScene("GameStartVideo");
        RunUntil([] {
            const auto& scenes = SceneManager::Instance();
            return !scenes.IsLoading() && scenes.getCurrentSceneName() == "GameStartVideo";
        });
        app.RunFor(0.2);
    }
    void ExpectHome() {
        RunUntil([] {
            const auto& scenes = SceneManager::Instance();
            return !scenes.IsLoading() && scenes.getCurrentSceneName() == "Home";
        });
        EXPECT_LT(Size().x, Size().y);
    }
    static Vector2 Size() { return Service<host::Screen>().Size(); }
    static bool IsShown(const std::string& path) {
        return Service<host::Scenes>().FindNodeByPath(screen + path) != nullptr;
    }
};

TEST_F(IntroVideo, VideoPlaysInLandscapeAndIsSkippable) {
    Enter();
    Watch();
    EXPECT_GT(Size().x, Size().y);
    EXPECT_FALSE(IsShown("LoadingLogo"));
    const auto& picture = *Service<host::Scenes>().FindComponent<host::VideoPlayer>();
    EXPECT_TRUE(picture.IsPlaying());
    EXPECT_NEAR(host::RectTransform::Of(&picture.GetNode())->Height(), 1254, 2);
    SaveScreenshot("Film");
    const auto& group =
        *Service<host::Scenes>().FindNodeByPath(screen + "Skip")->Get<host::CanvasGroup>();
    const Vector2 button = host::Finger::GetCenter(screen + "Skip/btnSkip");
    // The first tap anywhere only reveals the button, which disappears again after a while.
    finger.Tap(button);
    app.RunFor(0.3);
    EXPECT_EQ(group.Alpha(), 1);
    SaveScreenshot("Skip");
    app.RunFor(3.3);
    EXPECT_EQ(group.Alpha(), 0);
    finger.Tap(button);
    app.RunFor(0.3);
    EXPECT_TRUE(picture.IsPlaying());
    finger.Tap(button);
    ExpectHome();
}

TEST_F(IntroVideo, HomeOpensAfterTheLastFrame) {
    CutFilm(LengthOf(12));
    Enter();
    Watch();
    ExpectHome();
}

TEST_F(IntroVideo, DamagedVideoCanBeSkipped) {
    CutFilm(LengthOf(1) + 20);
    Enter();
    Watch();
    app.RunFor(1);
    EXPECT_FALSE(Service<host::Scenes>().FindComponent<host::VideoPlayer>()->IsPlaying());
    const Vector2 button = host::Finger::GetCenter(screen + "Skip/btnSkip");
    finger.Tap(button);
    app.RunFor(0.3);
    finger.Tap(button);
    ExpectHome();
}

TEST_F(IntroVideo, InvalidVideoFilesAreRejected) {
    const std::string film = host::ReadFile(ownFilm).value().substr(0, LengthOf(1));
    /// Returns the number of frames that can be decoded.
    const auto watch = [&](const std::string& bytes) {
        Write("Test.ivf", bytes);
        host::VideoDecoder opened(folder / "Test.ivf");
        int pictures = 0;
        while (opened.DecodeNextFrame()) ++pictures;
        return pictures;
    };
    EXPECT_EQ(watch(film), 1);
    const auto with = [&](std::size_t place, char value) {
        std::string changed = film;
        changed.at(place) = value;
        return changed;
    };
    // An empty file, truncated files, trailing bytes, and an invalid format, codec, video size and
    // frame length.
    const std::string broken[] = {"",           film.substr(0, 32), film.substr(0, 40),
                                  film + "x",   with(0, 'X'),       with(11, '8'),
                                  with(13, 99), with(12, 1),        with(35, 127)};
    for (const std::string& bytes : broken) {
        EXPECT_THROW(watch(bytes), std::runtime_error) << bytes.size();
    }
}

}  // namespace
}  // namespace ruvo
