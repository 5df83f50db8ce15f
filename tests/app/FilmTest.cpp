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
        SceneManager::Instance().replaceScene("GameStartVideo");
        WaitForScene("GameStartVideo");
        app.RunFor(0.2);
    }
    /// Taps the place of the skip button, which is invisible at first.
    void TapSkipButton() {
        finger.Tap("UIHolder/UiGameStartVideo/Skip/btnSkip");
        app.RunFor(0.3);
    }
    /// Taps the skip button twice, because the first tap only reveals it.
    void SkipVideo() {
        TapSkipButton();
        TapSkipButton();
    }
    void WaitUntilVideoStops() {
        RunUntil([] { return !GetVideoPlayer().IsPlaying(); });
    }
    void ExpectHome() {
        WaitForScene("Home");
        EXPECT_LT(ScreenSize().x, ScreenSize().y) << "the screen should be in portrait again";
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

TEST_F(IntroVideo, ReplacesLoadingLogo) {
    StartVideo();
    EXPECT_TRUE(GetVideoPlayer().IsPlaying());
    EXPECT_FALSE(ObjectExists("UIHolder/UiGameStartVideo/LoadingLogo"));
}

TEST_F(IntroVideo, FillsLandscapeScreen) {
    StartVideo();
    EXPECT_GT(ScreenSize().x, ScreenSize().y);
    constexpr float canvasHeight = 1254;
    EXPECT_NEAR(host::RectTransform::Of(&GetVideoPlayer().GetNode())->Height(), canvasHeight, 2);
}

TEST_F(IntroVideo, FirstTapRevealsSkipButtonBriefly) {
    StartVideo();
    TapSkipButton();
    EXPECT_TRUE(GetVideoPlayer().IsPlaying());
    EXPECT_EQ(GetSkipButtonAlpha(), 1);
    constexpr double visibleSeconds = 3.3;
    app.RunFor(visibleSeconds);
    EXPECT_EQ(GetSkipButtonAlpha(), 0);
}

TEST_F(IntroVideo, SecondTapOpensHome) {
    StartGame();
    StartVideo();
    SkipVideo();
    ExpectHome();
}

TEST_F(IntroVideo, HomeOpensAfterLastFrame) {
    constexpr int frameCount = 12;
    TruncateVideo(GetSizeWithFrames(frameCount));
    StartGame();
    StartVideo();
    ExpectHome();
}

TEST_F(IntroVideo, CorruptVideoCanBeSkipped) {
    constexpr std::size_t partOfSecondFrame = 20;
    TruncateVideo(GetSizeWithFrames(1) + partOfSecondFrame);
    StartGame();
    StartVideo();
    WaitUntilVideoStops();
    EXPECT_EQ(SceneManager::Instance().getCurrentSceneName(), "GameStartVideo");
    SkipVideo();
    ExpectHome();
}

/// A fixture with a valid video file of one frame, parts of which can be replaced.
struct VideoFile : IntroVideo {
    std::string Replace(std::size_t offset, std::string_view newBytes) const {
        return std::string(validFile).replace(offset, newBytes.size(), newBytes);
    }
    /// Decodes a file and returns the number of its frames.
    int CountFrames(const std::string& bytes) {
        Write("Test.ivf", bytes);
        host::VideoDecoder decoder(folder / "Test.ivf");
        int frameCount = 0;
        while (decoder.DecodeNextFrame()) ++frameCount;
        return frameCount;
    }

    static constexpr std::size_t formatOffset = 0, codecOffset = 8, widthOffset = 12,
                                 frameSizeOffset = fileHeaderSize;
    const std::string validFile =
        host::ReadFile(introVideoPath).value().substr(0, GetSizeWithFrames(1));
};

TEST_F(VideoFile, IsRejectedIfInvalid) {
    ASSERT_EQ(CountFrames(validFile), 1);
    const std::pair<const char*, std::string> invalidFiles[] = {
        {"empty file", ""},
        {"no frames", validFile.substr(0, fileHeaderSize)},
        {"truncated frame header", validFile.substr(0, fileHeaderSize + 8)},
        {"trailing byte", validFile + "x"},
        {"unknown format", Replace(formatOffset, "X")},
        {"unknown codec", Replace(codecOffset, "VP88")},
        {"excessive width", Replace(widthOffset, "\xFF\x7F")},
        {"different width than the frame", Replace(widthOffset, "\x01")},
        {"frame longer than the file", Replace(frameSizeOffset, "\xFF\xFF\xFF\x7F")}};
    for (const auto& [fault, bytes] : invalidFiles) {
        EXPECT_THROW(CountFrames(bytes), std::runtime_error) << fault;
    }
}

}  // namespace
}  // namespace ruvo
