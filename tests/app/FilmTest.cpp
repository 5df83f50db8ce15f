#include <gmock/gmock.h>

#include "host/device/Screen.h"
#include "host/render/VideoDecoder.h"
#include "host/ui/VideoPlayer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

constexpr auto introVideoPath = "assets/builtin/Films/Intro.ivf";
const std::string screen = "UIHolder/UiGameStartVideo/";

struct IntroVideo : GameWithServer {
    /// Truncates the intro video to its first `length` bytes.
    void TruncateVideo(std::size_t length) {
        Write("Films/Intro.ivf", host::ReadFile(introVideoPath).value().substr(0, length));
    }
    /// Returns the size in bytes of the intro video's header and its first `frameCount` frames.
    static std::size_t GetSizeWithFrames(int frameCount) {
        const std::string videoBytes = host::ReadFile(introVideoPath).value();
        std::size_t end = 32;
        for (int i = 0; i < frameCount; ++i) {
            std::size_t size = 0;
            for (int byte = 3; byte >= 0; --byte) {
                size =
                    size << 8 | static_cast<unsigned char>(videoBytes.at(end + std::size_t(byte)));
            }
            end += 12 + size;
        }
        return end;
    }
    void OpenVideoScene() {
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
        EXPECT_LT(ScreenSize().x, ScreenSize().y);
    }
    static Vector2 ScreenSize() { return Service<host::Screen>().Size(); }
    static bool IsVisible(const std::string& path) {
        return Service<host::Scenes>().FindNodeByPath(screen + path) != nullptr;
    }
};

TEST_F(IntroVideo, PlaysInLandscapeAndCanBeSkipped) {
    StartGame();
    OpenVideoScene();
    EXPECT_GT(ScreenSize().x, ScreenSize().y);
    EXPECT_FALSE(IsVisible("LoadingLogo"));
    const auto& videoPlayer = *Service<host::Scenes>().FindComponent<host::VideoPlayer>();
    EXPECT_TRUE(videoPlayer.IsPlaying());
    EXPECT_NEAR(host::RectTransform::Of(&videoPlayer.GetNode())->Height(), 1254, 2);
    SaveScreenshot("Film");
    const auto& group =
        *Service<host::Scenes>().FindNodeByPath(screen + "Skip")->Get<host::CanvasGroup>();
    const Vector2 skipButtonPosition = host::Finger::GetCenter(screen + "Skip/btnSkip");
    // The first tap anywhere only reveals the button, which disappears again after a while.
    finger.Tap(skipButtonPosition);
    app.RunFor(0.3);
    EXPECT_EQ(group.Alpha(), 1);
    SaveScreenshot("Skip");
    app.RunFor(3.3);
    EXPECT_EQ(group.Alpha(), 0);
    finger.Tap(skipButtonPosition);
    app.RunFor(0.3);
    EXPECT_TRUE(videoPlayer.IsPlaying());
    finger.Tap(skipButtonPosition);
    ExpectHome();
}

TEST_F(IntroVideo, HomeOpensAfterLastFrame) {
    TruncateVideo(GetSizeWithFrames(12));
    StartGame();
    OpenVideoScene();
    ExpectHome();
}

TEST_F(IntroVideo, CorruptVideoCanBeSkipped) {
    TruncateVideo(GetSizeWithFrames(1) + 20);
    StartGame();
    OpenVideoScene();
    app.RunFor(1);
    EXPECT_FALSE(Service<host::Scenes>().FindComponent<host::VideoPlayer>()->IsPlaying());
    const Vector2 skipButtonPosition = host::Finger::GetCenter(screen + "Skip/btnSkip");
    finger.Tap(skipButtonPosition);
    app.RunFor(0.3);
    finger.Tap(skipButtonPosition);
    ExpectHome();
}

TEST_F(IntroVideo, InvalidVideoFilesAreRejected) {
    const std::string videoBytes =
        host::ReadFile(introVideoPath).value().substr(0, GetSizeWithFrames(1));
    /// Returns the number of frames that can be decoded.
    const auto countFrames = [&](const std::string& bytes) {
        Write("Test.ivf", bytes);
        host::VideoDecoder decoder(folder / "Test.ivf");
        int frameCount = 0;
        while (decoder.DecodeNextFrame()) ++frameCount;
        return frameCount;
    };
    EXPECT_EQ(countFrames(videoBytes), 1);
    const auto replaceByte = [&](std::size_t place, char value) {
        std::string changed = videoBytes;
        changed.at(place) = value;
        return changed;
    };
    // An empty file, truncated files, trailing bytes, and an invalid format, codec, video size and
    // frame length.
    const std::string invalidFiles[] = {"",
                                        videoBytes.substr(0, 32),
                                        videoBytes.substr(0, 40),
                                        videoBytes + "x",
                                        replaceByte(0, 'X'),
                                        replaceByte(11, '8'),
                                        replaceByte(13, 99),
                                        replaceByte(12, 1),
                                        replaceByte(35, 127)};
    for (const std::string& bytes : invalidFiles) {
        EXPECT_THROW(countFrames(bytes), std::runtime_error) << bytes.size();
    }
}

}  // namespace
}  // namespace ruvo
