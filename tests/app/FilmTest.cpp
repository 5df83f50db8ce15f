#include <gmock/gmock.h>

#include <cstring>

#include "host/device/Screen.h"
#include "host/render/VideoDecoder.h"
#include "host/ui/VideoPlayer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {
namespace {

constexpr auto introVideoPath = "assets/builtin/Films/Intro.ivf";

struct IntroVideo : GameWithServer {
    /// Overrides the intro video with a file that contains only its first `length` bytes.
    void TruncateVideo(std::size_t length) {
        Write("Films/Intro.ivf", host::ReadFile(introVideoPath).value().substr(0, length));
    }
    /// Returns the size in bytes of the intro video's header and its first `frameCount` frames.
    static std::size_t GetSizeWithFrames(int frameCount) {
        constexpr std::size_t frameHeaderSize = 12;
        const std::string videoBytes = host::ReadFile(introVideoPath).value();
        std::size_t end = fileHeaderSize;
        for (int i = 0; i < frameCount; ++i) {
            // Each frame starts with its length.
            uint32_t frameSize = 0;
            std::memcpy(&frameSize, &videoBytes.at(end), sizeof(frameSize));
            end += frameHeaderSize + frameSize;
        }
        return end;
    }

    void StartVideo() {
        StartGame();
        SceneManager::Instance().replaceScene("GameStartVideo");
        WaitForScene("GameStartVideo");
        app.RunFor(0.2);
    }
    /// Taps the place of the skip button, which is invisible at first.
    void TapSkipButton() {
        finger.Tap("UIHolder/UiGameStartVideo/Skip/btnSkip");
        app.RunFor(0.3);
    }
    void ExpectHome() {
        WaitForScene("Home");
        EXPECT_LT(ScreenSize().x, ScreenSize().y) << "the screen is in portrait again";
    }
    void WaitForScene(std::string_view name) {
        RunUntil([&] {
            const auto& scenes = SceneManager::Instance();
            return !scenes.IsLoading() && scenes.getCurrentSceneName() == name;
        });
    }
    static const host::VideoPlayer& GetVideoPlayer() {
        return *Service<host::Scenes>().FindComponent<host::VideoPlayer>();
    }
    static float GetSkipButtonAlpha() {
        return Service<host::Scenes>()
            .FindNodeByPath("UIHolder/UiGameStartVideo/Skip")
            ->Get<host::CanvasGroup>()
            ->Alpha();
    }
    static Vector2 ScreenSize() { return Service<host::Screen>().Size(); }

    static constexpr std::size_t fileHeaderSize = 32;
};

TEST_F(IntroVideo, PlaysInLandscapeUntilSkipped) {
    StartVideo();
    EXPECT_TRUE(GetVideoPlayer().IsPlaying());
    EXPECT_FALSE(ObjectExists("UIHolder/UiGameStartVideo/LoadingLogo"));
    EXPECT_GT(ScreenSize().x, ScreenSize().y);
    constexpr float canvasHeight = 1254;
    EXPECT_NEAR(host::RectTransform::Of(&GetVideoPlayer().GetNode())->Height(), canvasHeight, 2);

    // The first tap only reveals the skip button, which disappears again after a while.
    TapSkipButton();
    EXPECT_EQ(GetSkipButtonAlpha(), 1);
    constexpr double visibleSeconds = 3.3;
    app.RunFor(visibleSeconds);
    EXPECT_EQ(GetSkipButtonAlpha(), 0);

    TapSkipButton();
    EXPECT_TRUE(GetVideoPlayer().IsPlaying());
    TapSkipButton();
    ExpectHome();
}

TEST_F(IntroVideo, HomeOpensAfterLastFrame) {
    constexpr int frameCount = 12;
    TruncateVideo(GetSizeWithFrames(frameCount));
    StartVideo();
    ExpectHome();
}

TEST_F(IntroVideo, CorruptVideoCanBeSkipped) {
    constexpr std::size_t partOfSecondFrame = 20;
    TruncateVideo(GetSizeWithFrames(1) + partOfSecondFrame);
    StartVideo();
    RunUntil([] { return !GetVideoPlayer().IsPlaying(); });
    EXPECT_EQ(SceneManager::Instance().getCurrentSceneName(), "GameStartVideo");

    TapSkipButton();
    TapSkipButton();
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
    const std::pair<const char*, std::string> invalidFiles[] = {
        {"empty file", ""},
        {"no frames", videoBytes.substr(0, fileHeaderSize)},
        {"truncated frame", videoBytes.substr(0, fileHeaderSize + 8)},
        {"trailing byte", videoBytes + "x"},
        {"unknown format", replaceByte(0, 'X')},
        {"unknown codec", replaceByte(11, '8')},
        {"excessive width", replaceByte(13, 99)},
        {"different width than the frame", replaceByte(12, 1)},
        {"frame longer than the file", replaceByte(35, 127)}};
    for (const auto& [fault, bytes] : invalidFiles) {
        EXPECT_THROW(countFrames(bytes), std::runtime_error) << fault;
    }
}

}  // namespace
}  // namespace ruvo
