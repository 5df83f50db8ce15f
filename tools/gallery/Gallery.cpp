// Demonstrates the UI toolkit, and previews templates while they are being edited.

#include <unistd.h>

#include <CLI/CLI.hpp>
#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "app/Components.h"
#include "app/MainApplication.h"
#include "app/waiting/Components.h"
#include "base/CommandLine.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "battle/hud/waiting/BattleResultLayer.h"
#include "creatures/body/AnimatControl.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/Languages.h"
#include "definitions/def/Screens.h"
#include "host/Application.h"
#include "host/Random.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/device/Input.h"
#include "host/device/Screen.h"
#include "host/motion/Particles.h"
#include "host/objects/Templates.h"
#include "host/time/Tween.h"
#include "host/ui/Dropdown.h"
#include "host/ui/Finger.h"
#include "host/ui/InputField.h"
#include "host/ui/StartUi.h"
#include "host/ui/Tweens.h"
#include "host/window/Window.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Residents.h"
#include "tests/screens/PracticeGame.h"
#include "tests/ui/GameData.h"
#include "tools/gallery/BattleShow.h"
#include "tools/gallery/Tour.h"
#include "tools/gallery/Widgets.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

using Names = std::vector<std::string>;

struct Options {
    Names templates;
    std::string screen, page = "Texts";
    std::optional<int32_t> seed;
    std::string size;
    float notch = 0;
    std::string language, screenshotFile;
    std::vector<double> screenshotTimes{0.6};
    Names hiddenObjects, shownObjects, tappedObjects;
    Names portraits;
};

std::vector<Subscription>& Subscriptions() {
    return Service<std::vector<Subscription>>();
}

template <class T>
T& At(Node& node, std::string_view path) {
    Node* const found = node.Find(path);
    T* const component = found ? found->Get<T>() : nullptr;
    if (!component) throw std::runtime_error("Can't find " + std::string(path) + " in the gallery");
    return *component;
}

void OnClick(Node& page, std::string_view path, std::function<void()> action) {
    Subscriptions().push_back(At<Button>(page, path).Clicked.Subscribe(std::move(action)));
}

void InitControlsPage(Node& page) {
    auto& count = At<Text>(page, "Content/Count");
    OnClick(page, "Content/Buttons/Hatch", [&count, hatched = 0]() mutable {
        count.SetText(Format("{0} hatched so far.", ++hatched));
    });
    auto& strength = At<Image>(page, "Content/Strength/Fill");
    Subscriptions().push_back(
        At<Slider>(page, "Content/Volume").ValueChanged.Subscribe([&](float value) {
            strength.SetFillAmount(value);
        }));
}

Color GetEggColor(int number) {
    const char* const colors[] = {"#ffffff", "#ffd2dc", "#d8ffcf", "#fff0a0"};
    return *ParseColor(colors[number % std::size(colors)]);
}

void InitListsPage(Node& page) {
    Node& list = *page.Find("Friends/Content");
    const char* const names[] = {"Mochi", "Ngọc", "小明", "Hana", "Bolt", "さくら", "Luna"};
    for (int i = 0; i < list.ChildCount(); ++i) {
        At<Text>(list.Child(i), "Name").SetText(names[i % std::size(names)]);
        At<Image>(list.Child(i), "Strength/Fill").SetFillAmount(0.15f + 0.13f * (i * 3 % 7));
        At<Image>(list.Child(i), "Face").SetColor(GetEggColor(i));
    }
    Node& eggs = *page.Find("Eggs/View/Row");
    for (int i = 0; i < eggs.ChildCount(); ++i) {
        At<Image>(eggs.Child(i), "Egg").SetColor(GetEggColor(i + 2));
    }
}

void OpenPopup() {
    Node& popup = CreateFromTemplate("Gallery/Popup");
    auto& group = *popup.Get<CanvasGroup>();
    Node& box = *popup.Find("Box");
    group.SetAlpha(0);
    box.transform.SetScale(Vector3(0.7f));
    Play(FadeTo(group, 1, 0.15f));
    Play(ScaleTo(box, Vector3(1), 0.3f).Ease(Ease::OutBack));
    OnClick(popup, "Box/Yes", [&popup, &group] {
        Play(FadeTo(group, 0, 0.15f).Then([&popup] { popup.Destroy(); }));
    });
}

void InitMotionPage(Node& page) {
    OnClick(page, "Stage/Egg", [&egg = *page.Find("Stage/Egg")] {
        StopTweens(egg);
        egg.transform.SetEulerAngles({});
        egg.transform.SetScale(Vector3(1));
        Play(RotateBy(egg, {0, 0, 14}, 0.08f), RotateBy(egg, {0, 0, -28}, 0.12f),
             RotateBy(egg, {0, 0, 14}, 0.08f), ScaleTo(egg, Vector3(1.25f), 0.15f),
             ScaleTo(egg, Vector3(1), 0.4f).Ease(Ease::OutBounce));
    });
    const std::pair<const char*, Ease> eases[] = {{"OutQuad", Ease::OutQuad},
                                                  {"OutBack", Ease::OutBack},
                                                  {"InOutQuad", Ease::InOutQuad},
                                                  {"OutBounce", Ease::OutBounce}};
    for (int i = 0; i < 4; ++i) {
        Node& row = *page.Find("Eases")->Find("Ease" + std::to_string(i));
        At<Text>(row, "Name").SetText(eases[i].first);
        auto& ball = At<RectTransform>(row, "Track/Ball");
        // Moves the ball by its anchors, so that it stays on the track when the window is resized.
        const auto moveTo = [&ball, ease = eases[i].second](float end) {
            const auto set = [&ball](float position) {
                ball.SetAnchors({position, 0.5f}, {position, 0.5f});
            };
            return Change(ball, [&ball] { return ball.AnchorMin().x; }, set, end, 1).Ease(ease);
        };
        PlayForever({moveTo(0.84f), Pause(ball, 0.5f), moveTo(0.08f), Pause(ball, 0.5f)});
    }
    OnClick(page, "Popup", OpenPopup);
}

struct FirstBattle {
    int32_t seed = 1;
};

/// The 3D objects behind a page.
struct Stage {
    Ref<Node> stageRoot;
};

/// Makes each button play an animation on all creatures.
void InitCreaturesPage(Node& page) {
    using enum Def::AnimatType;
    const std::pair<const char*, Def::AnimatType> clips[] = {
        {"Idle", Idle},       {"Walk", Move},      {"Ready", Ready},   {"Hop", Jump},
        {"Win", Win},         {"Hit", Hit},        {"Guard", Guard},   {"Sick", Sick},
        {"Attack", Attack01}, {"Rush", Attack02},  {"Cast", Attack03}, {"Throw", Attack04},
        {"Spin", Attack05},   {"Stomp", Attack06}, {"Faint", Dead}};
    for (const auto& [name, clip] : clips) {
        OnClick(page, "Clips/" + std::string(name), [clip] {
            for (Animator* animator : Service<Stage>().stageRoot->GetAllInChildren<Animator>()) {
                animator->GetNode().GetOrAdd<AnimatControl>().PlayAnimation(clip, true);
            }
        });
    }
}

/// Shows an endless fight between two teams.
void InitStagePage(Node&) {
    Node& world = *Service<Stage>().stageRoot;
    CreateFromTemplate("Prefab/BattleENV/battleenv_1", &world);
    const auto fighters = world.GetAllInChildren<Animator>();
    const auto count = static_cast<int32_t>(fighters.size());
    for (int32_t i = 0; i < count; ++i) {
        Node& node = fighters[static_cast<std::size_t>(i)]->GetNode();
        // The opponent in the same position.
        Node& target = fighters[static_cast<std::size_t>((i + count / 2) % count)]->GetNode();
        auto& control = node.GetOrAdd<AnimatControl>();
        control.SetAnimationMode(Def::AnimationMode::Battle);
        Subscriptions().push_back(node.GetOrAdd<AnimationEventReceiver>().OnAnimEvent.Subscribe(
            [&node, &target](const std::string& event) {
                if (event != "OnHit") return;
                target.Get<AnimatControl>()->PlayAnimation(Def::AnimatType::Hit, true);
                const Vector3 position = target.Find("LocatorBody")->transform.WorldPosition();
                Node& effect = CreateFromTemplate("Prefab/effect/hit_" +
                                                  node.Get<ModelRenderer>()->GetModel().Element());
                effect.transform.SetPosition(position);
                effect.Get<Particles>()->Play();
                Play(Pause(effect, 2).Then([&effect] { effect.Destroy(); }));
            }));
    }
    const auto attack = [fighters, count, turn = 0]() mutable {
        // The teams take turns.
        const int32_t next = turn % 2 * (count / 2) + turn / 2 % (count / 2);
        ++turn;
        fighters[static_cast<std::size_t>(next)]->GetNode().Get<AnimatControl>()->PlayAnimation(
            Def::AnimatType(1 + Service<Random>().Index(6)), true);
    };
    PlayForever({Pause(world, 0.2f).Then(attack), Pause(world, 1.4f)});
}

void ShowPage(Node& gallery, const std::string& name) {
    const std::map<std::string, void (*)(Node&)> initFunctions = {
        {"Controls", InitControlsPage},   {"Lists", InitListsPage}, {"Motion", InitMotionPage},
        {"Creatures", InitCreaturesPage}, {"Stage", InitStagePage}, {"Widgets", InitWidgetsPage}};
    auto& world = Service<Stage>().stageRoot;
    if (world) world->DestroyImmediate();
    const std::string stage = "World/" + name;
    if (Service<Templates>().Exists(stage)) world = &CreateFromTemplate(stage);
    gallery.Find("Background")->SetActive(!world);
    Node& pages = *gallery.Find("Screen/Pages");
    while (pages.ChildCount() > 0) pages.Child(0).DestroyImmediate();
    Node& page = CreateFromTemplate("Gallery/" + name, &pages);
    if (const auto start = initFunctions.find(name); start != initFunctions.end())
        start->second(page);
}

/// Limits the gallery to the width of a phone.
void LimitWidth(Node& gallery) {
    constexpr float maxWidth = 704;
    const float margin = std::max(RectTransform::Of(&gallery)->Width() - maxWidth, 0.0f) / 2;
    At<RectTransform>(gallery, "Screen").SetOffsets({margin, 0}, {-margin, 0});
}

/// Replaces the window's content. If that fails, shows the error and returns false.
bool Show(const std::function<void()>& content) {
    const auto clear = [&scene = Service<Scenes>().Active()] {
        Subscriptions().clear();
        while (scene.RootCount() > 0) scene.Root(0).DestroyImmediate();
    };
    clear();
    try {
        content();
        return true;
    } catch (const std::exception& error) {
        Log::Error(error.what());
        clear();
        Node& message = CreateNode<Text>("Message", &CreateNode<Canvas>("Canvas"));
        RectTransform::Of(&message)->SetSize({640, 600});
        message.Get<Text>()->SetText(error.what());
        message.Get<Text>()->SetColor(*ParseColor("#ffd9d9"));
        return false;
    }
}

/// Reconstructs an image's alpha channel from two renderings, one on black and one on white.
Bitmap RecoverAlpha(const Bitmap& onBlack, const Bitmap& onWhite) {
    Bitmap result(onBlack.width, onBlack.height);
    for (std::size_t i = 0; i < result.data.size(); ++i) {
        const auto getChannel = [i](const Bitmap& from, int shift) {
            return static_cast<int>(from.data[i] >> shift & 0xff);
        };
        const int alpha = 255 - std::clamp(getChannel(onWhite, 8) - getChannel(onBlack, 8), 0, 255);
        uint32_t pixel = static_cast<uint32_t>(alpha) << 24;
        for (const int shift : {0, 8, 16}) {
            const int color = std::min(getChannel(onBlack, shift) * 255 / std::max(alpha, 1), 255);
            pixel |= static_cast<uint32_t>(color) << shift;
        }
        result.data[i] = pixel;
    }
    return result;
}

/// Renders two portraits of each creature, one of the face and one of the whole body, and saves
/// them in the game's assets.
void DrawPortraits(Application& application, const Names& modelNames) {
    const auto drawAll = [&](int size, std::string_view file, const auto& frameCamera) {
        Window window({.width = size, .height = size, .forceFullDetail = true});
        window.SetFrameCaptureEnabled(true);
        Node& cameraNode = CreateNode<Camera>("Eye");
        cameraNode.transform.SetPosition({0, 0, -8});
        auto& camera = *cameraNode.Get<Camera>();
        camera.nearPlane = 2;
        for (std::string name : modelNames) {
            Node& creature = CreateNode<ModelRenderer>(name);
            auto& renderer = *creature.Get<ModelRenderer>();
            renderer.SetModel(LoadModel("Creatures/" + name));
            creature.transform.SetEulerAngles({0, 160, 0});
            creature.transform.SetScale(Vector3(1 / renderer.GetModel().Scale()));
            const auto draw = [&] {
                const auto drawOn = [&](Color background) {
                    camera.background = background;
                    application.AdvanceFrame();
                    return window.LastFrame();
                };
                const Bitmap onBlack = drawOn({0, 0, 0, 1});
                return RecoverAlpha(onBlack, drawOn(white));
            };
            frameCamera(creature, camera, draw);
            name[0] = static_cast<char>(std::tolower(name[0]));
            SaveImage(draw(), Format(file, name));
            creature.DestroyImmediate();
        }
        cameraNode.DestroyImmediate();
    };
    // The face fills the image. Most of what is above it is cut off.
    drawAll(192, "assets/bundles/packedtexture/battle_charicon_{0}.png",
            [](Node& creature, Camera& camera, const auto&) {
                const Vector3 face =
                    creature.Get<ModelRenderer>()->GetModel().JointPivots()[Joint::Eyes];
                creature.transform.SetPosition({0, -face.y - 0.09f, 0});
                camera.fieldOfView = 7.2f;
            });
    // First renders the creature from a distance, to measure how large it can be in the image.
    drawAll(420, "assets/builtin/Prefab/character/{0}/{0}_big_icon.png",
            [](Node& creature, Camera& camera, const auto& draw) {
                creature.transform.SetPosition({0, -0.5f, 0});
                camera.fieldOfView = 20;
                const Bitmap rendered = draw();
                int left = rendered.width, right = 0, top = rendered.height, bottom = 0;
                for (int i = 0; i < rendered.width * rendered.height; ++i) {
                    if (rendered.data[static_cast<std::size_t>(i)] >> 24 == 0) continue;
                    left = std::min(left, i % rendered.width),
                    right = std::max(right, i % rendered.width);
                    top = std::min(top, i / rendered.width),
                    bottom = std::max(bottom, i / rendered.width);
                }
                const float unit =
                    16 * std::tan(glm::radians(10.0f)) / static_cast<float>(rendered.width);
                const auto center = static_cast<float>(rendered.width) / 2;
                const float side =
                    static_cast<float>(std::max(right - left, bottom - top)) * unit / 0.88f;
                creature.transform.SetPosition(
                    {(center - static_cast<float>(left + right) / 2) * unit,
                     (static_cast<float>(bottom) - center) * unit - 0.5f - side * 0.44f, 0});
                camera.fieldOfView = 2 * glm::degrees(std::atan(side / 16));
            });
}

/// Replaces the window's content on the next frame. Required if the caller is part of the current
/// content.
void ShowOnNextFrame(std::function<void()> content) {
    MainApplication::Instance().Start([](std::function<void()> next) -> Coroutine {
        co_await NextFrame();
        Show(next);
    }(std::move(content)));
}

void ShowGallery(const std::string& first);

void ShowGame() {
    ShowTour([] { ShowOnNextFrame([] { ShowGallery("Texts"); }); });
}

/// Shows an endless sequence of random battles.
void ShowBattle(int32_t seed) {
    Node& page = CreateNode<Canvas>("Canvas");
    auto& show = CreateNode("Battle").Add<BattleShow>();
    show.StartBattle(MakeRandomBattle(seed, 30, 1 + seed % 4), page);
    OnClick(page, "BattleHUD/SettingGroup/btnSetting",
            [] { ShowOnNextFrame([] { ShowGallery("Texts"); }); });
    show.Start([](BattleShow& battleShow, int32_t next) -> Coroutine {
        co_await Until([&battleShow] { return battleShow.IsOver(); });
        co_await Seconds(3);
        ShowOnNextFrame([next] { ShowBattle(next); });
    }(show, seed + 1));
}

void ShowGallery(const std::string& first) {
    if (first == "Game") return ShowGame();
    if (first == "Battle") return ShowBattle(Service<FirstBattle>().seed);
    Node& gallery = CreateFromTemplate("Gallery");
    LimitWidth(gallery);
    Subscriptions().push_back(
        Service<Screen>().Resized.Subscribe([&gallery] { LimitWidth(gallery); }));
    for (Toggle* tab : gallery.Find("Screen/Tabs")->GetAllInChildren<Toggle>()) {
        const std::string& name = tab->GetNode().Name();
        Subscriptions().push_back(tab->ValueChanged.Subscribe([&gallery, name](bool isOn) {
            if (isOn && (name == "Game" || name == "Battle")) {
                return ShowOnNextFrame([name] { ShowGallery(name); });
            }
            if (isOn) ShowPage(gallery, name);
        }));
        tab->SetIsOn(name == first);
    }
    if (gallery.Find("Screen/Pages")->ChildCount() == 0) ShowPage(gallery, first);
}

void ShowTemplates(const Names& paths) {
    // Some templates show the player's creatures.
    RuvoManager& ruvos = SignIn().Ruvos();
    for (int32_t species = 1; species <= 8; ++species) {
        ruvos.updateRuvos(
            {CreateRuvo("egg" + std::to_string(species), species, RuvoStatus::kLocateEgg)});
    }
    Node& canvas = CreateNode<Canvas>("Canvas");
    Node& background = CreateNode<Image>("Background", &canvas);
    background.Get<Image>()->SetColor({0.8f, 0.85f, 0.9f, 1});
    RectTransform::Of(&background)->SetSize(Vector2(3000));
    for (const std::string& path : paths) {
        const Node& node = CreateFromTemplate(path, &canvas);
        for (Particles* particles : node.GetAllInChildren<Particles>()) particles->Play();
    }
}

/// Activates or deactivates the objects named by the options. Their paths are relative to the root
/// objects.
void SetObjectsActive(const Options& options) {
    const Scene& scene = Service<Scenes>().Active();
    for (const auto& [names, active] :
         {std::pair(&options.hiddenObjects, false), std::pair(&options.shownObjects, true)}) {
        for (const std::string& name : *names) {
            Node* found = nullptr;
            for (int i = 0; i < scene.RootCount() && !found; ++i) found = scene.Root(i).Find(name);
            if (!found) throw std::runtime_error("Can't find the object " + name);
            found->SetActive(active);
        }
    }
}

/// Saves a screenshot at each of the specified times. From the second one on, the file names end
/// with a number, such as "-2".
void SaveImages(Application& application, Window& window, const Options& options) {
    std::filesystem::path file = options.screenshotFile;
    const std::string name = file.stem().string(), extension = file.extension().string();
    double elapsed = 0;
    int count = 0;
    for (const double time : options.screenshotTimes) {
        window.SetDrawingEnabled(false);
        application.RunFor(time - std::exchange(elapsed, time));
        if (++count == 1) {
            for (const std::string& path : options.tappedObjects) {
                Finger().Tap(path);
                application.RunFor(0.5);
            }
        }
        window.SetDrawingEnabled(true);
        window.SetFrameCaptureEnabled(true);
        application.AdvanceFrame();
        if (count > 1) file.replace_filename(name + "-" + std::to_string(count) + extension);
        SaveImage(window.LastFrame(), file);
    }
}

/// Returns the data that the game passes to a screen when opening it.
Dictionary GetScreenData(std::string_view screen) {
    if (screen != Def::BattleResultLayer) return DefaultScreenData(screen);
    BattleResultData result;
    result.isWin = true;
    result.deltaCoin = 340;
    result.deltaExp = 20;
    for (const std::string& uid : Me().Teams().GetTeam(0)->GetMembers()) {
        result.ruvoExp.push_back({uid, 120});
    }
    return {{BattleResultLayer::kRewardData, result},
            {BattleResultLayer::kGameBattleMode, Def::GameBattleMode::PVE}};
}

/// Shows a screen of the real game, connected to a temporary practice server.
int ShowScreen(Application& application, Window& window, const Options& options) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("screen" + std::to_string(getpid()));
    const std::shared_ptr<void> folderCleanup(nullptr,
                                              [&](void*) { std::filesystem::remove_all(folder); });
    // Draws nothing until the town is open.
    window.SetDrawingEnabled(false);
    PracticeGame game(application, folder);
    practice::UpdateNpcAccounts(folder);
    game.StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        AddFriendsAndAlliance(account, folder);
    });
    window.SetDrawingEnabled(true);
    // Some screens show a blurred image of the town behind them, so it has to be drawn once.
    application.AdvanceFrame();
    window.SetDrawingEnabled(false);
    if (options.screen != "Home") game.Open(options.screen, GetScreenData(options.screen));
    window.SetDrawingEnabled(true);
    SetObjectsActive(options);
    if (!options.screenshotFile.empty()) {
        SaveImages(application, window, options);
    } else {
        window.Run();
    }
    return 0;
}

int Run(const Options& options) {
    Window::Options windowOptions{.title = "Ruvo gallery"};
    windowOptions.forceFullDetail = !options.screenshotFile.empty();
    if (!options.size.empty()) windowOptions.SetSize(options.size);

    Application application;
    StartUi();
    RegisterComponents();
    RegisterWaitingComponents();
    MainApplication::Instance();
    LoadGameData();
    for (const auto type : LanguageMgr::GetAllLanguages()) {
        if (LanguageMgr::getSuffixByLang(type) == options.language) {
            Service<LanguageMgr>().setLanguage(type);
        }
    }
    constexpr const char* galleryAssets = "tools/gallery/assets";
    Service<Assets>().Add(galleryAssets);
    if (!options.portraits.empty()) {
        DrawPortraits(application, options.portraits);
        return 0;
    }
    Window window(windowOptions);
    if (options.notch > 0) {
        Service<Screen>().SetSafeAreaInsets({0, options.notch, 0, options.notch / 2});
    }
    if (!options.screen.empty()) return ShowScreen(application, window, options);
    if (options.seed) Service<FirstBattle>().seed = *options.seed;
    const auto content = [&] {
        options.templates.empty() ? ShowGallery(options.page) : ShowTemplates(options.templates);
        SetObjectsActive(options);
    };
    const bool isSuccess = Show(content);
    if (!options.screenshotFile.empty()) {
        SaveImages(application, window, options);
        return isSuccess ? 0 : 1;
    }
    const auto reloadSubscription =
        application.Subscribe(FramePhase::Input, [&, frames = 0]() mutable {
            if (++frames % 30 != 0 || !Service<Templates>().ClearIfChanged()) return;
            // There may be new files, too.
            for (const char* const folder : {"assets/builtin", "assets/waiting", galleryAssets}) {
                Service<Assets>().Add(folder);
            }
            Show(content);
        });
    window.Run();
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    CommandLine line("gallery", "Previews the interface toolkit, templates and screens.");
    const auto names = [&](const char* option, Names& value, const char* description) {
        line.add_option(option, value, description)->type_name("PATH,PATH")->delimiter(',');
    };
    names("--template", options.templates,
          "Show these templates on top of each other, for example\nPieces/button. Reloads them "
          "when their files change.");
    line.add_option("--screen", options.screen,
                    "Show a screen of the game, such as ShopLayer or Home, with a\nsample player "
                    "who owns a bit of everything")
        ->type_name("NAME");
    line.add_option("--page", options.page,
                    "Start on this page: Texts, Controls, Lists, Motion, Creatures,\nWidgets, "
                    "Stage, Battle or Game")
        ->type_name("NAME");
    line.add_option("--seed", options.seed, "Seed of the battle")->type_name("N");
    line.add_option("--size", options.size, "Size of the window, for example 540x960")
        ->type_name("WIDTHxHEIGHT");
    line.add_option("--notch", options.notch,
                    "Simulate a notch of this height at the top, and a margin of\nhalf that height "
                    "at the bottom")
        ->type_name("PIXELS");
    std::vector<std::string> codes;
    for (const auto& [code, font] : languages) codes.emplace_back(code);
    line.add_option("--language", options.language, "Language of the texts")
        ->check(CLI::IsMember(codes))
        ->type_name("CODE");
    line.add_option("--picture", options.screenshotFile, "Save a screenshot as PNG and exit")
        ->type_name("FILE");
    line.add_option("--after", options.screenshotTimes,
                    "Time before the screenshot (default: 0.6). With several times,\nsuch as "
                    "2,4.5, saves a screenshot at each.")
        ->type_name("SECONDS")
        ->delimiter(',');
    names("--hide", options.hiddenObjects, "Hide these objects");
    names("--show", options.shownObjects, "Show these objects");
    names("--tap", options.tappedObjects, "Tap these objects before the screenshot");
    line.add_option("--portraits", options.portraits,
                    "Render the portraits of these creatures, for example Cindle,\nsave them in "
                    "the assets, and exit")
        ->type_name("NAME,NAME")
        ->delimiter(',');
    return line.Run(count, arguments, [&] { return Run(options); });
}
