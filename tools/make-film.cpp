// Renders the game's trailer: `make_film assets/builtin/Films/Intro.ivf`.

#include <vpx/vp8cx.h>
#include <vpx/vpx_encoder.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <stdexcept>
#include <string>

#include "app/Components.h"
#include "app/MainApplication.h"
#include "base/CommandLine.h"
#include "creatures/body/AnimatControl.h"
#include "host/device/Files.h"
#include "host/motion/WorldTweens.h"
#include "host/objects/Scenes.h"
#include "host/objects/Templates.h"
#include "host/render/Camera.h"
#include "host/ui/StartUi.h"
#include "host/ui/Tweens.h"
#include "host/window/Window.h"
#include "tests/ui/GameData.h"
#include "tools/gallery/BattleShow.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

constexpr int width = 960, height = 540, rate = 24;
constexpr double frameDuration = 1.0 / rate;

/// A VP9 encoder that writes IVF files.
class VideoEncoder {
public:
    VideoEncoder() {
        vpx_codec_enc_cfg_t config;
        Check(vpx_codec_enc_config_default(vpx_codec_vp9_cx(), &config, 0));
        config.g_w = width;
        config.g_h = height;
        config.g_timebase = {1, rate};
        config.g_threads = 4;
        config.rc_end_usage = VPX_Q;
        Check(vpx_codec_enc_init(&codec, vpx_codec_vp9_cx(), &config, 0));
        Check(vpx_codec_control(&codec, VP8E_SET_CPUUSED, 2));
        Check(vpx_codec_control(&codec, VP8E_SET_CQ_LEVEL, 46));
        if (!vpx_img_alloc(&image, VPX_IMG_FMT_I420, width, height, 1)) Check(VPX_CODEC_MEM_ERROR);
    }
    ~VideoEncoder() {
        vpx_img_free(&image);
        vpx_codec_destroy(&codec);
    }
    VideoEncoder(const VideoEncoder&) = delete;
    VideoEncoder& operator=(const VideoEncoder&) = delete;

    void AddFrame(const Bitmap& frame) {
        Convert(frame);
        Check(vpx_codec_encode(&codec, &image, count++, 1, 0, VPX_DL_GOOD_QUALITY));
        TakePackets();
    }

    void Save(const std::filesystem::path& file) {
        do {
            Check(vpx_codec_encode(&codec, nullptr, count, 1, 0, VPX_DL_GOOD_QUALITY));
        } while (TakePackets());
        std::string header = "DKIF";
        const auto appendInteger = [&header](uint64_t value, int bytes) {
            AppendInteger(header, value, bytes);
        };
        appendInteger(0, 2);
        appendInteger(32, 2);
        header += "VP90";
        appendInteger(width, 2);
        appendInteger(height, 2);
        appendInteger(rate, 4);
        appendInteger(1, 4);
        appendInteger(static_cast<uint64_t>(count), 4);
        appendInteger(0, 4);
        WriteFile(file, header + packets);
    }

private:
    void Check(vpx_codec_err_t error) const {
        if (error) throw std::runtime_error(vpx_codec_err_to_string(error));
    }

    static void AppendInteger(std::string& text, uint64_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i & 255);
    }

    void Convert(const Bitmap& frame) {
        const auto getChannel = [](uint32_t color, int index) {
            return static_cast<int>(color >> 8 * index & 255);
        };
        for (int y = 0; y < height; ++y) {
            const uint32_t* const row = frame.Row(y);
            for (int x = 0; x < width; ++x) {
                const int r = getChannel(row[x], 0), g = getChannel(row[x], 1),
                          b = getChannel(row[x], 2);
                const auto setPixel = [&](int plane, int shift, int value) {
                    image.planes[plane][(y >> shift) * image.stride[plane] + (x >> shift)] =
                        static_cast<uint8_t>(value);
                };
                setPixel(VPX_PLANE_Y, 0, ((66 * r + 129 * g + 25 * b + 128) >> 8) + 16);
                if (x % 2 || y % 2) continue;
                setPixel(VPX_PLANE_U, 1, ((-38 * r - 74 * g + 112 * b + 128) >> 8) + 128);
                setPixel(VPX_PLANE_V, 1, ((112 * r - 94 * g - 18 * b + 128) >> 8) + 128);
            }
        }
    }

    bool TakePackets() {
        bool hasPackets = false;
        vpx_codec_iter_t next = nullptr;
        while (const vpx_codec_cx_pkt_t* const packet = vpx_codec_get_cx_data(&codec, &next)) {
            if (packet->kind != VPX_CODEC_CX_FRAME_PKT) continue;
            hasPackets = true;
            AppendInteger(packets, packet->data.frame.sz, 4);
            AppendInteger(packets, static_cast<uint64_t>(packet->data.frame.pts), 8);
            packets.append(static_cast<const char*>(packet->data.frame.buf), packet->data.frame.sz);
        }
        return hasPackets;
    }

    vpx_codec_ctx_t codec{};
    vpx_image_t image{};
    int64_t count = 0;
    std::string packets;
};

Node& At(Node& node, std::string_view path) {
    Node* const found = node.Find(path);
    if (!found) throw std::runtime_error("Can't find " + std::string(path) + " in the scene");
    return *found;
}

Node& CreateCamera(Vector3 position, Vector3 rotation, float fieldOfView) {
    Node& cameraNode = CreateNode<Camera>("Eye");
    cameraNode.transform.SetPosition(position);
    cameraNode.transform.SetEulerAngles(rotation);
    auto& camera = *cameraNode.Get<Camera>();
    camera.fieldOfView = fieldOfView;
    camera.nearPlane = 1;
    camera.drawsSky = true;
    return cameraNode;
}

void MoveCamera(Node& cameraNode, Vector3 position, float seconds) {
    Play(MoveTo(cameraNode, position, seconds).Ease(Ease::InOutQuad));
}

void Walk(Node& creature, Vector3 position, float seconds) {
    auto& control = creature.GetOrAdd<AnimatControl>();
    control.PlayAnimation(Def::AnimatType::Move, true);
    Play(MoveTo(creature, position, seconds).Ease(Ease::Linear).Then([&creature, &control] {
        Play(RotateBy(creature, {0, 180, 0}, 0.4f));
        control.PlayAnimation(Def::AnimatType::Win, true);
    }));
}

/// Shows the town, where two creatures walk towards the castle.
void ShowTown() {
    Node& town = CreateFromTemplate("ReplaceEnv/Home");
    At(town, "Eye").SetActive(false);
    MoveCamera(CreateCamera({2.5f, 9, -17}, {22, -6, 0}, 34), {0.6f, 4.2f, -11}, 5.5f);
    Node& left = At(town, "Creatures/Cindle");
    Node& right = At(town, "Creatures/Dribblet");
    left.transform.SetPosition({-0.6f, 0, -5});
    right.transform.SetPosition({0.6f, 0, -5.6f});
    for (Node* const creature : {&left, &right}) creature->transform.SetEulerAngles({});
    Walk(left, {-0.7f, 0, -1.6f}, 4.3f);
    Walk(right, {0.7f, 0, -2}, 4.3f);
}

void ShowEgg() {
    CreateFromTemplate("Worlds/Hatch");
}

/// Shows the title screen's creatures.
void ShowTitleCreatures() {
    CreateFromTemplate("Prefab/BattleENV/battleenv_1");
    Node& world = CreateFromTemplate("Worlds/Title");
    At(world, "Eye").SetActive(false);
    MoveCamera(CreateCamera({-9, 2, 0}, {5, 90, 0}, 30), {-11.5f, 2.9f, 0}, 4);
}

void ShowBattle() {
    Node& page = CreateNode<Canvas>("Page");
    page.Add<CanvasGroup>().SetAlpha(0);
    CreateNode("Battle").Add<BattleShow>().StartBattle(MakeRandomBattle(3), page);
}

struct Shot {
    void (*showScene)();
    /// The delay before recording and the duration of the recording, in seconds.
    double delay, seconds;
};

constexpr Shot shots[] = {
    {ShowTown, 0.1, 6}, {ShowEgg, 0.8, 3.4}, {ShowTitleCreatures, 0.3, 4}, {ShowBattle, 7, 7}};

void RecordTrailer(const std::filesystem::path& file, const std::string& imageFolder) {
    Application application;
    StartUi();
    RegisterComponents();
    MainApplication::Instance();
    LoadGameData();
    Window window({.width = width, .height = height, .forceFullDetail = true});
    window.SetFrameCaptureEnabled(true);
    VideoEncoder encoder;
    int count = 0;
    for (const Shot& shot : shots) {
        Scene& scene = Service<Scenes>().Active();
        while (scene.RootCount() > 0) scene.Root(0).DestroyImmediate();
        shot.showScene();
        window.SetDrawingEnabled(false);
        application.RunFor(shot.delay);
        window.SetDrawingEnabled(true);
        // Each shot fades in from a bright colour, and back out to it.
        Node& overlay = CreateNode<Canvas>("Veil");
        overlay.Get<Canvas>()->SetSortingOrder(1000);
        auto& fadeImage = *CreateNode<Image>("Light", &overlay).Get<Image>();
        fadeImage.SetColor({1, 0.97f, 0.9f, 1});
        RectTransform::Of(&fadeImage.GetNode())->SetSize(Vector2(4000));
        const auto fadeTo = [&fadeImage](float alpha) {
            return ColorTo(fadeImage, {1, 0.97f, 0.9f, alpha}, 0.4f);
        };
        Play(fadeTo(0), Pause(fadeImage, static_cast<float>(shot.seconds) - 0.85f), fadeTo(1));
        for (int i = 0; i < shot.seconds * rate; ++i) {
            application.AdvanceFrame(frameDuration);
            encoder.AddFrame(window.LastFrame());
            if (!imageFolder.empty() && count % rate == rate / 2) {
                SaveImage(window.LastFrame(), std::filesystem::path(imageFolder) /
                                                  (std::to_string(count / rate) + ".png"));
            }
            ++count;
        }
    }
    encoder.Save(file);
}

}  // namespace

int main(int count, char** arguments) {
    std::string videoFile, imageFolder;
    CommandLine line("make_film", "Records the game's intro video.");
    line.add_option("FILM", videoFile, "Output file: assets/builtin/Films/Intro.ivf")->required();
    line.add_option("FOLDER", imageFolder, "Folder for a PNG image of each second");
    return line.Run(count, arguments, [&] {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        RecordTrailer(videoFile, imageFolder);
    });
}
