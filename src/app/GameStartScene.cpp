#include "app/GameStartScene.h"

#include <cstdio>

#include "app/AppUpdateHUD.h"
#include "app/DownloadForPlayer.h"
#include "app/MainApplication.h"
#include "app/ServerFiles.h"
#include "app/model/Settings.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/UIExtraData.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/model/PopupLink.h"
#include "ui/popups/HUDController.h"
#include "ui/resources/AAssetBundleController.h"
#include "ui/resources/AAssetBundleDownloadManager.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

namespace {

std::filesystem::path FindData(const std::string& name) {
    // Only downloads have a list that names their files.
    const bool isOwn = MainApplication::Instance().useLocalData;
    return Service<host::Assets>().Find(
        isOwn ? name : AAssetBundleController::Instance().GetBundleAsset("staticdata", name));
}

std::string ContentOf(const std::string& name) {
    const auto file = FindData(name);
    auto text = file.empty() ? std::nullopt : host::ReadFile(file);
    if (!text) throw std::runtime_error("There is no " + name + ".");
    return std::move(*text);
}

Json ReadData(const std::string& name) {
    return ParseJson(ContentOf(name), name);
}

/// The bundles that came with the program.
std::filesystem::path OwnBundles() {
    return host::Application::Current().GetOptions().assetsFolder / "bundles";
}

/// A friend's server may be older than the game, and lack some of its texts.
LangaugePack ReadTexts(const std::string& name) {
    const std::string given = ContentOf(name);
    LangaugePack pack(ParseJson(given, name), name);
    const auto own = host::ReadFile(OwnBundles() / "staticdata" / name);
    if (own && *own != given) pack.AddLanguageData(LangaugePack(ParseJson(*own, name), name));
    return pack;
}

void LoadTables() {
    constexpr const char *data = "data.json~", *texts = "lang.json~", *ui = "UIExtraData.json~";
    struct Loaded {
        std::filesystem::path data;
    };
    // Other contents of a bundle are another file.
    auto& loaded = Service<Loaded>().data;
    if (!loaded.empty() && loaded == FindData(data)) return;
    // What fails halfway counts as none.
    loaded.clear();
    Service<StaticDataContainer>().Replace(ReadData(data));
    Service<LangaugePack>().SetDownload(ReadTexts(texts));
    Service<UIExtraData>().Load(ReadData(ui));
    loaded = FindData(data);
}

}  // namespace

void GameStartScene::OnCreated() {
    WufScene::OnCreated();
    auto& bundles = AAssetBundleDownloadManager::Instance();
    Listen(bundles.OnAssetBundleDownloadProgessEvent,
           [this](std::string_view count, float current) { OnProgress(count, current); });
    Listen(bundles.OnAssetBundleDownloadFinishedEvent,
           [this](std::string_view) { OnBundlesFinished(); });
    Listen(bundles.OnAssetBundleDownloadFailedEvent, [](const auto& failed) {
        TellDownloadProblem(
            LanguageMgr::getText(failed.hasNoRoom ? "error/storage" : "error/downloadFails"));
    });
    SoundManager::Instance().PlayBgm("Title_loop");
}

void GameStartScene::OnStarted() {
    AAssetBundleController::Instance().ClearAssetBundle();
    GetUIHolder().Push("GameStartUILayer", {}, UIManagerTransition::kAniNone);
    ui = dynamic_cast<GameStartUILayer*>(GetUIHolder().Current());
    if (!ui) throw std::logic_error("The title has no screen.");
    Listen(ui->OnStartAnimationEnd, [this] { Begin(); });
}

void GameStartScene::SetStatus(Status status) {
    currentStatus = status;
    RefreshView();
}

void GameStartScene::RefreshView() {
    const bool isOver = currentStatus == Status::Finish;
    ui->ActiveCheckingTip(!isOver);
    ui->ActiveStartContent(isOver);
    ui->ActiveDownloadBar(!isOver);
    if (isOver) return;
    const bool isArt = currentStatus == Status::Assets;
    ui->SetCheckingTipContent(
        LanguageMgr::getText(isArt ? "common/downloading" : "common/connecting"));
}

void GameStartScene::Fetch(const std::string& address,
                           std::function<void(const std::string&)> read) {
    const host::Ref<GameStartScene> self = this;
    const std::string& server = Service<Settings>().chosenServer;
    const std::string problem =
        server.empty() ? "{0}" : Format(LanguageMgr::getText("error/chosenServer"), server);
    DownloadForPlayer(
        address, problem, [self, read = std::move(read)](const DownloadOperation& done) {
            if (!self) return;
            Service<ServerFiles>()[done.Link()] = done.Response().data;
            try {
                read(done.Response().data);
            } catch (const std::exception& problem) {
                Log::Exception("The download " + done.Link() + " cannot be used", problem);
                self->TellProblem(LanguageMgr::getText("error/download"));
            }
        });
}

void GameStartScene::TellProblem(const std::string& text) {
    Tell("common/error", text, [self = host::Ref(this)] {
        if (self) self->Repeat();
    });
}

void GameStartScene::Repeat() {
    switch (currentStatus) {
        case Status::Version:
            return DownloadVersion();
        case Status::StaticData:
            return DownloadStaticData();
        case Status::Assets:
            return DownloadAssets();
        case Status::Finish:
            break;
    }
}

void GameStartScene::Begin() {
    if (!MainApplication::Instance().useLocalData) return DownloadVersion();
    for (const auto& bundle : std::filesystem::directory_iterator(OwnBundles())) {
        AAssetBundleController::Instance().addBundle(bundle.path().filename(), bundle.path());
    }
    LoadTables();
    GlobalAdsManager::Instance().Initialize();
    SetStatus(Status::Finish);
}

void GameStartScene::DownloadVersion() {
    const std::string& address = Service<Settings>().versionPath;
    Log::Info("DownloadVersion " + address);
    Service<ServerFiles>().clear();
    ui->SetDownloadBarValue(0);
    SetStatus(Status::Version);
    Fetch(address, [this](const std::string& file) { ReadVersion(file); });
}

void GameStartScene::ReadVersion(const std::string& file) {
    const AppConfig& config = MainApplication::Instance().appConfig.emplace(file);
    Log::Info("server status : " + config.ServerStatus());
    Service<TutorialMgr>().SetSkipTutorial(config.SkipTutorial());
    if (!Service<Settings>().chosenServer.empty()) {
        Service<ProfileManager>().Visit(config.AccountsId(), config.ServerId());
    }
    if (AppTools::CheckApplicationIsLatest(config.AppVersion())) return DownloadStaticData();
    OpenPopup<AppUpdateHUD>({}, LanguageMgr::getText("common/appupdate/title"),
                            LanguageMgr::getText("common/appupdate/disc"));
}

void GameStartScene::DownloadStaticData() {
    Log::Info("DownloadStaticData");
    SetStatus(Status::StaticData);
    const AppConfig& config = *MainApplication::Instance().appConfig;
    Fetch(config.DataVersion(), [base = config.DataUrl()](const std::string& list) {
        AAssetBundleController::Instance().loadAssetList(list, base);
    });
}

void GameStartScene::OnBundlesFinished() {
    if (currentStatus == Status::StaticData) return UseStaticData();
    if (currentStatus == Status::Assets) return LetPlayerIn();
}

void GameStartScene::UseStaticData() {
    try {
        LoadTables();
        auto& data = Service<CommonAppConfigData>();
        data.Load(ReadData("AppConfigData.json~"));
        MainApplication::Instance().appConfig->SetServerDomain(data.ServerDomain(),
                                                               data.ServerPort());
    } catch (const std::exception& problem) {
        Log::Exception("The game's data cannot be used", problem);
        // A damaged copy would be found again.
        AAssetBundleController::Instance().ClearAssetBundle();
        Service<host::DownloadCache>().Clear();
        return TellProblem(LanguageMgr::getText("error/download"));
    }
    GlobalAdsManager::Instance().Initialize();
    DownloadAssets();
}

void GameStartScene::DownloadAssets() {
    SetStatus(Status::Assets);
    const AppConfig& config = *MainApplication::Instance().appConfig;
    Fetch(config.AssetsVersion(), [base = config.AssetsURL()](const std::string& list) {
        AAssetBundleController::Instance().loadAssetList(list, base);
    });
}

void GameStartScene::OnProgress(std::string_view count, float current) {
    if (currentStatus != Status::Assets) return;
    int done = 0, all = 0;
    if (std::sscanf(std::string(count).c_str(), "(%d/%d)", &done, &all) == 2 && all > 0) {
        // A single bundle would leave the bar empty until it is there.
        ui->SetDownloadBarValue(all == 1 ? current
                                         : static_cast<float>(done) / static_cast<float>(all));
    }
}

void GameStartScene::LetPlayerIn() {
    const AppConfig& config = *MainApplication::Instance().appConfig;
    if (config.ServerStatus() == "alive") return SetStatus(Status::Finish);
    const std::string& reason = config.ServerStatausLog();
    Tell("common/warning", LanguageMgr::getText(reason.empty() ? "common/maintenance" : reason),
         [] { host::Application::Current().Quit(); });
}

}  // namespace ruvo
