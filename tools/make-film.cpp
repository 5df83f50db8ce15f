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
class Recorder {
public:
    Recorder() {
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
    ~Recorder() {
        vpx_img_free(&image);
        vpx_codec_destroy(&codec);
    }
    Recorder(const Recorder&) = delete;
    Recorder& operator=(const Recorder&) = delete;

    void Add(const Pixels& frame) {
        Convert(frame);
        Check(vpx_codec_encode(&codec, &image, count++, 1, 0, VPX_DL_GOOD_QUALITY));
        TakePackets();
    }

    void Save(const std::filesystem::path& file) {
        do {
            Check(vpx_codec_encode(&codec, nullptr, count, 1, 0, VPX_DL_GOOD_QUALITY));
        } while (TakePackets());
        std::string head = "DKIF";
        const auto put = [&head](uint64_t value, int bytes) { Put(head, value, bytes); };
        put(0, 2);
        put(32, 2);
        head += "VP90";
        put(width, 2);
        put(height, 2);
        put(rate, 4);
        put(1, 4);
        put(static_cast<uint64_t>(count), 4);
        put(0, 4);
        WriteFile(file, head + packets);
    }

private:
    void Check(vpx_codec_err_t error) const {
        if (error) throw std::runtime_error(vpx_codec_err_to_string(error));
    }

    static void Put(std::string& text, uint64_t value, int bytes) {
        for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i & 255);
    }

    void Convert(const Pixels& frame) {
        const auto part = [](uint32_t color, int index) {
            return static_cast<int>(color >> 8 * index & 255);
        };
        for (int y = 0; y < height; ++y) {
            const uint32_t* const row = frame.Row(y);
            for (int x = 0; x < width; ++x) {
                const int r = part(row[x], 0), g = part(row[x], 1), b = part(row[x], 2);
                const auto put = [&](int plane, int shift, int value) {
                    image.planes[plane][(y >> shift) * image.stride[plane] + (x >> shift)] =
                        static_cast<uint8_t>(value);
                };
                put(VPX_PLANE_Y, 0, ((66 * r + 129 * g + 25 * b + 128) >> 8) + 16);
                if (x % 2 || y % 2) continue;
                put(VPX_PLANE_U, 1, ((-38 * r - 74 * g + 112 * b + 128) >> 8) + 128);
                put(VPX_PLANE_V, 1, ((112 * r - 94 * g - 18 * b + 128) >> 8) + 128);
            }
        }
    }

    bool TakePackets() {
        bool any = false;
        vpx_codec_iter_t next = nullptr;
        while (const vpx_codec_cx_pkt_t* const packet = vpx_codec_get_cx_data(&codec, &next)) {
            if (packet->kind != VPX_CODEC_CX_FRAME_PKT) continue;
            any = true;
            Put(packets, packet->data.frame.sz, 4);
            Put(packets, static_cast<uint64_t>(packet->data.frame.pts), 8);
            packets.append(static_cast<const char*>(packet->data.frame.buf), packet->data.frame.sz);
        }
        return any;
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

Node& CreateCamera(Vector3 place, Vector3 angles, float fieldOfView) {
    Node& eye = CreateNode<Camera>("Eye");
    eye.transform.SetPosition(place);
    eye.transform.SetEulerAngles(angles);
    auto& camera = *eye.Get<Camera>();
    camera.fieldOfView = fieldOfView;
    camera.nearest = 1;
    camera.hasSky = true;
    return eye;
}

void MoveCamera(Node& eye, Vector3 place, float seconds) {
    Play(MoveTo(eye, place, seconds).Ease(Ease::InOutQuad));
}

void Walk(Node& creature, Vector3 place, float seconds) {
    auto& control = creature.GetOrAdd<AnimatControl>();
    control.PlayAnimation(Def::AnimatType::Move, true);
    Play(MoveTo(creature, place, seconds).Ease(Ease::Linear).Then([&creature, &control] {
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
    for (Node* const one : {&left, &right}) one->transform.SetEulerAngles({});
    Walk(left, {-0.7f, 0, -1.6f}, 4.3f);
    Walk(right, {0.7f, 0, -2}, 4.3f);
}

void ShowEgg() {
    CreateFromTemplate("Worlds/Hatch");
}

/// Shows the creatures of the title screen.
void ShowTitleCreatures() {
    CreateFromTemplate("Prefab/BattleENV/battleenv_1");
    Node& world = CreateFromTemplate("Worlds/Title");
    At(world, "Eye").SetActive(false);
    MoveCamera(CreateCamera({-9, 2, 0}, {5, 90, 0}, 30), {-11.5f, 2.9f, 0}, 4);
}

void ShowBattle() {
    Node& page = CreateNode<Canvas>("Page");
    page.Add<CanvasGroup>().SetAlpha(0);
    CreateNode("Battle").Add<BattleShow>().Begin(RandomBattle(3), page);
}

struct Shot {
    void (*prepare)();
    /// The delay before recording and the duration of the recording, in seconds.
    double before, seconds;
};

constexpr Shot shots[] = {
    {ShowTown, 0.1, 6}, {ShowEgg, 0.8, 3.4}, {ShowTitleCreatures, 0.3, 4}, {ShowBattle, 7, 7}};

void Record(const std::filesystem::path& file, const std::string& pictures) {
    Application application;
    StartUi();
    RegisterComponents();
    MainApplication::Instance();
    LoadGameData();
    Window window({.width = width, .height = height, .fullDetail = true});
    window.SetKeepsFrames(true);
    Recorder recorder;
    int count = 0;
    for (const Shot& shot : shots) {
        Scene& scene = Service<Scenes>().Active();
        while (scene.RootCount() > 0) scene.Root(0).DestroyImmediate();
        shot.prepare();
        window.SetDrawingEnabled(false);
        application.RunFor(shot.before);
        window.SetDrawingEnabled(true);
        // Each shot fades in from a bright colour, and back out to it.
        Node& veil = CreateNode<Canvas>("Veil");
        veil.Get<Canvas>()->SetSortingOrder(1000);
        auto& light = *CreateNode<Image>("Light", &veil).Get<Image>();
        light.SetColor({1, 0.97f, 0.9f, 1});
        RectTransform::Of(&light.GetNode())->SetSize(Vector2(4000));
        const auto fadeTo = [&light](float alpha) {
            return ColorTo(light, {1, 0.97f, 0.9f, alpha}, 0.4f);
        };
        Play(fadeTo(0), Pause(light, static_cast<float>(shot.seconds) - 0.85f), fadeTo(1));
        for (int i = 0; i < shot.seconds * rate; ++i) {
            application.AdvanceFrame(frameDuration);
            recorder.Add(window.LastFrame());
            if (!pictures.empty() && count % rate == rate / 2) {
                SaveImage(window.LastFrame(), std::filesystem::path(pictures) /
                                                  (std::to_string(count / rate) + ".png"));
            }
            ++count;
        }
    }
    recorder.Save(file);
}

}  // namespace

int main(int count, char** arguments) {
    std::string film, pictures;
    CommandLine line("make_film", "Records the game's intro video.");
    line.add_option("FILM", film, "Output file: assets/builtin/Films/Intro.ivf")->required();
    line.add_option("FOLDER", pictures, "Folder for a PNG image of each second");
    return line.Run(count, arguments, [&] {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        Record(film, pictures);
    });
}
