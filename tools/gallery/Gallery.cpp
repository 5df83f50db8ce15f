// Shows what the interface toolkit can do, and any template while it is being written.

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
#include "host/ui/Interface.h"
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
    std::string language, picture;
    std::vector<double> after{0.6};
    Names hidden, shown, taps;
    Names portraits;
};

std::vector<Subscription>& Kept() {
    return Service<std::vector<Subscription>>();
}

template <class T>
T& At(Node& node, std::string_view path) {
    Node* const found = node.Find(path);
    T* const part = found ? found->Get<T>() : nullptr;
    if (!part) throw std::runtime_error("The gallery lacks " + std::string(path) + ".");
    return *part;
}

void OnClick(Node& page, std::string_view path, std::function<void()> action) {
    Kept().push_back(At<Button>(page, path).Clicked.Subscribe(std::move(action)));
}

void StartControls(Node& page) {
    auto& count = At<Text>(page, "Content/Count");
    OnClick(page, "Content/Buttons/Hatch", [&count, hatched = 0]() mutable {
        count.SetText(Format("{0} hatched so far.", ++hatched));
    });
    auto& strength = At<Image>(page, "Content/Strength/Fill");
    Kept().push_back(At<Slider>(page, "Content/Volume").ValueChanged.Subscribe([&](float value) {
        strength.SetFillAmount(value);
    }));
}

Color EggColor(int number) {
    const char* const colors[] = {"#ffffff", "#ffd2dc", "#d8ffcf", "#fff0a0"};
    return *ParseColor(colors[number % std::size(colors)]);
}

void StartLists(Node& page) {
    Node& list = *page.Find("Friends/Content");
    const char* const names[] = {"Mochi", "Ngọc", "小明", "Hana", "Bolt", "さくら", "Luna"};
    for (int i = 0; i < list.ChildCount(); ++i) {
        At<Text>(list.Child(i), "Name").SetText(names[i % std::size(names)]);
        At<Image>(list.Child(i), "Strength/Fill").SetFillAmount(0.15f + 0.13f * (i * 3 % 7));
        At<Image>(list.Child(i), "Face").SetColor(EggColor(i));
    }
    Node& eggs = *page.Find("Eggs/View/Row");
    for (int i = 0; i < eggs.ChildCount(); ++i) {
        At<Image>(eggs.Child(i), "Egg").SetColor(EggColor(i + 2));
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

void StartMotion(Node& page) {
    OnClick(page, "Stage/Egg", [&egg = *page.Find("Stage/Egg")] {
        StopTweens(egg);
        egg.transform.SetEulerAngles({});
        egg.transform.SetScale(Vector3(1));
        Play(TurnBy(egg, {0, 0, 14}, 0.08f), TurnBy(egg, {0, 0, -28}, 0.12f),
             TurnBy(egg, {0, 0, 14}, 0.08f), ScaleTo(egg, Vector3(1.25f), 0.15f),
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
        // By shares of the track, so that a resized window changes nothing.
        const auto moveTo = [&ball, ease = eases[i].second](float end) {
            const auto set = [&ball](float share) {
                ball.SetAnchors({share, 0.5f}, {share, 0.5f});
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

/// What a page shows behind the interface.
struct Stage {
    Ref<Node> world;
};

/// The creatures do what a button says.
void StartCreatures(Node& page) {
    using enum Def::AnimatType;
    const std::pair<const char*, Def::AnimatType> clips[] = {
        {"Idle", Idle},       {"Walk", Move},      {"Ready", Ready},   {"Hop", Jump},
        {"Win", Win},         {"Hit", Hit},        {"Guard", Guard},   {"Sick", Sick},
        {"Attack", Attack01}, {"Rush", Attack02},  {"Cast", Attack03}, {"Throw", Attack04},
        {"Spin", Attack05},   {"Stomp", Attack06}, {"Faint", Dead}};
    for (const auto& [name, clip] : clips) {
        OnClick(page, "Clips/" + std::string(name), [clip] {
            for (Animator* animator : Service<Stage>().world->GetAllBelow<Animator>()) {
                animator->GetNode().GetOrAdd<AnimatControl>().PlayAnimation(clip, true);
            }
        });
    }
}

/// Two sides that take turns at each other, for as long as one looks.
void StartStage(Node&) {
    Node& world = *Service<Stage>().world;
    CreateFromTemplate("Prefab/BattleENV/battleenv_1", &world);
    const auto fighters = world.GetAllBelow<Animator>();
    const auto count = static_cast<int32_t>(fighters.size());
    for (Animator* fighter : fighters) {
        Node& node = fighter->GetNode();
        auto& control = node.GetOrAdd<AnimatControl>();
        control.SetAnimationMode(Def::AnimationMode::Battle);
        Kept().push_back(node.GetOrAdd<AnimationEventReceiver>().OnAnimEvent.Subscribe(
            [fighters, &node, count](const std::string& event) {
                if (event != "OnHit") return;
                // Whoever stands on the other side.
                Node& target =
                    fighters[static_cast<std::size_t>((node.SiblingIndex() + count / 2) % count)]
                        ->GetNode();
                target.Get<AnimatControl>()->PlayAnimation(Def::AnimatType::Hit, true);
                const Vector3 place = target.Find("LocatorBody")->transform.WorldPosition();
                Node& effect = CreateFromTemplate("Prefab/effect/hit_" +
                                                  node.Get<ModelRenderer>()->GetModel().Element());
                effect.transform.SetPosition(place);
                effect.Get<Particles>()->Play();
                Play(Pause(effect, 2).Then([&effect] { effect.Destroy(); }));
            }));
    }
    const auto attack = [fighters, count, turn = 0]() mutable {
        // The sides take turns.
        const int32_t next = turn % 2 * (count / 2) + turn / 2 % (count / 2);
        ++turn;
        fighters[static_cast<std::size_t>(next)]->GetNode().Get<AnimatControl>()->PlayAnimation(
            Def::AnimatType(1 + Service<Random>().Index(6)), true);
    };
    PlayForever({Pause(world, 0.2f).Then(attack), Pause(world, 1.4f)});
}

void ShowPage(Node& gallery, const std::string& name) {
    const std::map<std::string, void (*)(Node&)> starts = {
        {"Controls", StartControls},   {"Lists", StartLists}, {"Motion", StartMotion},
        {"Creatures", StartCreatures}, {"Stage", StartStage}, {"Widgets", StartWidgets}};
    auto& world = Service<Stage>().world;
    if (world) world->DestroyImmediate();
    const std::string stage = "World/" + name;
    if (Service<Templates>().Exists(stage)) world = &CreateFromTemplate(stage);
    gallery.Find("Background")->SetActive(!world);
    Node& pages = *gallery.Find("Screen/Pages");
    while (pages.ChildCount() > 0) pages.Child(0).DestroyImmediate();
    Node& page = CreateFromTemplate("Gallery/" + name, &pages);
    if (const auto start = starts.find(name); start != starts.end()) start->second(page);
}

/// In a wide window the gallery keeps the shape of a phone.
void KeepNarrow(Node& gallery) {
    constexpr float mostWidth = 704;
    const float spare = std::max(RectTransform::Of(&gallery)->Width() - mostWidth, 0.0f) / 2;
    At<RectTransform>(gallery, "Screen").SetOffsets({spare, 0}, {-spare, 0});
}

/// Clears the window and shows something else, or what is wrong with it; tells whether all is well.
bool Show(const std::function<void()>& content) {
    const auto clear = [&scene = Service<Scenes>().Active()] {
        Kept().clear();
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

/// What is drawn once before black and once before white, with the alpha that the two tell.
Pixels CutOut(const Pixels& beforeBlack, const Pixels& beforeWhite) {
    Pixels cut(beforeBlack.width, beforeBlack.height);
    for (std::size_t i = 0; i < cut.data.size(); ++i) {
        const auto part = [i](const Pixels& from, int shift) {
            return static_cast<int>(from.data[i] >> shift & 0xff);
        };
        const int alpha = 255 - std::clamp(part(beforeWhite, 8) - part(beforeBlack, 8), 0, 255);
        uint32_t pixel = static_cast<uint32_t>(alpha) << 24;
        for (const int shift : {0, 8, 16}) {
            const int color = std::min(part(beforeBlack, shift) * 255 / std::max(alpha, 1), 255);
            pixel |= static_cast<uint32_t>(color) << shift;
        }
        cut.data[i] = pixel;
    }
    return cut;
}

/// The pictures of creatures, where the game finds them by the names of their models: the face, and
/// all of it.
void DrawPortraits(Application& application, const Names& wanted) {
    const auto drawAll = [&](int size, std::string_view file, const auto& frame) {
        Window window({.width = size, .height = size, .thorough = true});
        window.KeepPictures(true);
        Node& eye = CreateNode<Camera>("Eye");
        eye.transform.SetPosition({0, 0, -8});
        auto& camera = *eye.Get<Camera>();
        camera.nearest = 2;
        for (std::string name : wanted) {
            Node& creature = CreateNode<ModelRenderer>(name);
            auto& renderer = *creature.Get<ModelRenderer>();
            renderer.SetModel(FindModel("Creatures/" + name));
            creature.transform.SetEulerAngles({0, 160, 0});
            creature.transform.SetScale(Vector3(1 / renderer.GetModel().Size()));
            const auto draw = [&] {
                const auto before = [&](Color background) {
                    camera.background = background;
                    application.Frame();
                    return window.Picture();
                };
                const Pixels beforeBlack = before({0, 0, 0, 1});
                return CutOut(beforeBlack, before(white));
            };
            frame(creature, camera, draw);
            name[0] = static_cast<char>(std::tolower(name[0]));
            SavePicture(draw(), Format(file, name));
            creature.DestroyImmediate();
        }
        eye.DestroyImmediate();
    };
    // The face fills the picture, with a little of what stands on the head.
    drawAll(192, "assets/bundles/packedtexture/battle_charicon_{0}.png",
            [](Node& creature, Camera& camera, const auto&) {
                const Vector3 face =
                    creature.Get<ModelRenderer>()->GetModel().Joints()[Joint::Eyes];
                creature.transform.SetPosition({0, -face.y - 0.09f, 0});
                camera.fieldOfView = 7.2f;
            });
    // It is seen from far, and then as near as its picture allows.
    drawAll(420, "assets/builtin/Prefab/character/{0}/{0}_big_icon.png",
            [](Node& creature, Camera& camera, const auto& draw) {
                creature.transform.SetPosition({0, -0.5f, 0});
                camera.fieldOfView = 20;
                const Pixels seen = draw();
                int left = seen.width, right = 0, top = seen.height, bottom = 0;
                for (int i = 0; i < seen.width * seen.height; ++i) {
                    if (seen.data[static_cast<std::size_t>(i)] >> 24 == 0) continue;
                    left = std::min(left, i % seen.width), right = std::max(right, i % seen.width);
                    top = std::min(top, i / seen.width), bottom = std::max(bottom, i / seen.width);
                }
                const float unit =
                    16 * std::tan(glm::radians(10.0f)) / static_cast<float>(seen.width);
                const auto middle = static_cast<float>(seen.width) / 2;
                const float side =
                    static_cast<float>(std::max(right - left, bottom - top)) * unit / 0.88f;
                creature.transform.SetPosition(
                    {(middle - static_cast<float>(left + right) / 2) * unit,
                     (static_cast<float>(bottom) - middle) * unit - 0.5f - side * 0.44f, 0});
                camera.fieldOfView = 2 * glm::degrees(std::atan(side / 16));
            });
}

/// The same after this frame, for those who are a part of what is cleared.
void ShowNext(std::function<void()> content) {
    MainApplication::Instance().Start([](std::function<void()> next) -> Routine {
        co_await NextFrame();
        Show(next);
    }(std::move(content)));
}

void ShowGallery(const std::string& first);

void ShowGame() {
    ShowTour([] { ShowNext([] { ShowGallery("Texts"); }); });
}

/// One battle after the other.
void ShowBattle(int32_t seed) {
    Node& page = CreateNode<Canvas>("Canvas");
    auto& show = CreateNode("Battle").Add<BattleShow>();
    show.Begin(RandomBattle(seed, 30, 1 + seed % 4), page);
    OnClick(page, "BattleHUD/SettingGroup/btnSetting",
            [] { ShowNext([] { ShowGallery("Texts"); }); });
    show.Start([](BattleShow& shown, int32_t next) -> Routine {
        co_await Until([&shown] { return shown.IsOver(); });
        co_await Seconds(3);
        ShowNext([next] { ShowBattle(next); });
    }(show, seed + 1));
}

void ShowGallery(const std::string& first) {
    if (first == "Game") return ShowGame();
    if (first == "Battle") return ShowBattle(Service<FirstBattle>().seed);
    Node& gallery = CreateFromTemplate("Gallery");
    KeepNarrow(gallery);
    Kept().push_back(Service<Screen>().Resized.Subscribe([&gallery] { KeepNarrow(gallery); }));
    for (Toggle* tab : gallery.Find("Screen/Tabs")->GetAllBelow<Toggle>()) {
        const std::string& name = tab->GetNode().Name();
        Kept().push_back(tab->ValueChanged.Subscribe([&gallery, name](bool isOn) {
            if (isOn && (name == "Game" || name == "Battle")) {
                return ShowNext([name] { ShowGallery(name); });
            }
            if (isOn) ShowPage(gallery, name);
        }));
        tab->SetIsOn(name == first);
    }
    if (gallery.Find("Screen/Pages")->ChildCount() == 0) ShowPage(gallery, first);
}

void ShowTemplates(const Names& paths) {
    // Some show what the player has.
    RuvoManager& own = SignIn().Ruvos();
    for (int32_t species = 1; species <= 8; ++species) {
        own.updateRuvos(
            {NewRuvo("egg" + std::to_string(species), species, RuvoStatus::kLocateEgg)});
    }
    Node& canvas = CreateNode<Canvas>("Canvas");
    Node& background = CreateNode<Image>("Background", &canvas);
    background.Get<Image>()->SetColor({0.8f, 0.85f, 0.9f, 1});
    RectTransform::Of(&background)->SetSize(Vector2(3000));
    for (const std::string& path : paths) {
        const Node& shown = CreateFromTemplate(path, &canvas);
        for (Particles* particles : shown.GetAllBelow<Particles>()) particles->Play();
    }
}

/// Switches parts off and on. Their paths begin below the objects at the top.
void SwitchParts(const Options& options) {
    const Scene& scene = Service<Scenes>().Active();
    for (const auto& [names, active] :
         {std::pair(&options.hidden, false), std::pair(&options.shown, true)}) {
        for (const std::string& name : *names) {
            Node* found = nullptr;
            for (int i = 0; i < scene.RootCount() && !found; ++i) found = scene.Root(i).Find(name);
            if (!found) throw std::runtime_error("There is no " + name + ".");
            found->SetActive(active);
        }
    }
}

/// One for each moment; the second one's name ends in "-2".
void TakePictures(Application& application, Window& window, const Options& options) {
    std::filesystem::path file = options.picture;
    const std::string name = file.stem().string(), ending = file.extension().string();
    double passed = 0;
    int count = 0;
    for (const double moment : options.after) {
        window.SetDrawing(false);
        application.PlayFor(moment - std::exchange(passed, moment));
        if (++count == 1) {
            for (const std::string& tapped : options.taps) {
                Finger().Tap(tapped);
                application.PlayFor(0.5);
            }
        }
        window.SetDrawing(true);
        window.KeepPictures(true);
        application.Frame();
        if (count > 1) file.replace_filename(name + "-" + std::to_string(count) + ending);
        SavePicture(window.Picture(), file);
    }
}

/// What other screens hand over to this one.
Dictionary DataOf(std::string_view screen) {
    if (screen != Def::BattleResultLayer) return DataFor(screen);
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

/// A real screen, with a practice server that lasts as long as it.
int ShowScreen(Application& application, Window& window, const Options& options) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("screen" + std::to_string(getpid()));
    const std::shared_ptr<void> tidiness(nullptr,
                                         [&](void*) { std::filesystem::remove_all(folder); });
    // The way there is nobody's to see.
    window.SetDrawing(false);
    PracticeGame game(application, folder);
    practice::MoveInResidents(folder);
    game.Enter([&](practice::Account& account) {
        HasPlayedForWeeks(account);
        HasCompany(account, folder);
    });
    window.SetDrawing(true);
    // Some screens stand before a blurred picture of the town.
    application.Frame();
    window.SetDrawing(false);
    if (options.screen != "Home") game.Open(options.screen, DataOf(options.screen));
    window.SetDrawing(true);
    SwitchParts(options);
    if (!options.picture.empty()) {
        TakePictures(application, window, options);
    } else {
        window.Run();
    }
    return 0;
}

int Run(const Options& options) {
    Window::Options window{.title = "Ruvo gallery"};
    window.thorough = !options.picture.empty();
    if (!options.size.empty()) window.SetSize(options.size);

    Application application;
    StartInterface();
    RegisterComponents();
    RegisterWaitingComponents();
    MainApplication::Instance();
    LoadGameData();
    for (const auto type : LanguageMgr::All()) {
        if (LanguageMgr::getSuffixByLang(type) == options.language) {
            Service<LanguageMgr>().setLanguage(type);
        }
    }
    constexpr const char* own = "tools/gallery/assets";
    Service<Assets>().Add(own);
    if (!options.portraits.empty()) {
        DrawPortraits(application, options.portraits);
        return 0;
    }
    Window shown(window);
    if (options.notch > 0) {
        Service<Screen>().SetInsets({0, options.notch, 0, options.notch / 2});
    }
    if (!options.screen.empty()) return ShowScreen(application, shown, options);
    if (options.seed) Service<FirstBattle>().seed = *options.seed;
    const auto content = [&] {
        options.templates.empty() ? ShowGallery(options.page) : ShowTemplates(options.templates);
    };
    const bool isWell = Show(content);
    SwitchParts(options);
    if (!options.picture.empty()) {
        TakePictures(application, shown, options);
        return isWell ? 0 : 1;
    }
    const auto following = application.During(FramePhase::Input, [&, frames = 0]() mutable {
        if (++frames % 30 != 0 || !Service<Templates>().ForgetChanged()) return;
        // There may be new files, too.
        for (const char* const place : {"assets/builtin", "assets/waiting", own}) {
            Service<Assets>().Add(place);
        }
        Show(content);
    });
    shown.Run();
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    CommandLine line("gallery",
                     "Shows what the interface toolkit can do, and any template or screen.");
    const auto names = [&](const char* option, Names& value, const char* description) {
        line.add_option(option, value, description)->type_name("PATH,PATH")->delimiter(',');
    };
    names("--template", options.templates,
          "show these templates over each other, such as Pieces/button, and\nfollow changes of "
          "their files");
    line.add_option(
            "--screen", options.screen,
            "a screen of the game, such as ShopLayer or Home, with a player who\nhas everything")
        ->type_name("NAME");
    line.add_option(
            "--page", options.page,
            "begin with Texts, Controls, Lists, Motion, Creatures, Widgets,\nStage, Battle or Game")
        ->type_name("NAME");
    line.add_option("--seed", options.seed, "which battle is shown")->type_name("N");
    line.add_option("--size", options.size, "the window's size")->type_name("540x960");
    line.add_option(
            "--notch", options.notch,
            "the pixels that a notch covers at the top; half as many are lost\nat the bottom")
        ->type_name("N");
    std::vector<std::string> codes;
    for (const auto& [code, font] : languages) codes.emplace_back(code);
    line.add_option("--language", options.language, "the language")
        ->check(CLI::IsMember(codes))
        ->type_name("");
    line.add_option("--picture", options.picture, "save a picture as PNG and end")
        ->type_name("FILE");
    line.add_option(
            "--after", options.after,
            "the seconds that pass before the picture is taken (0.6); 2,4.5\ntakes two pictures")
        ->type_name("SECONDS")
        ->delimiter(',');
    names("--hide", options.hidden, "switch objects off");
    names("--show", options.shown, "switch objects on");
    names("--tap", options.taps, "touch these objects before the picture is taken");
    line.add_option(
            "--portraits", options.portraits,
            "draw the pictures of these creatures, such as Cindle, into the assets\nand end")
        ->type_name("NAME,NAME")
        ->delimiter(',');
    return line.Run(count, arguments, [&] { return Run(options); });
}
