#include "app/GameStartScene.h"

#include <cstdio>

#include "app/AppUpdateHUD.h"
#include "app/DownloadWithErrorPopup.h"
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
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/resources/AAssetBundleController.h"
#include "ui/resources/AAssetBundleDownloadManager.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

namespace {

std::filesystem::path FindDataFile(const std::string& name) {
    // Downloaded bundles have an asset list, which contains the paths of their files.
    const bool isOwn = MainApplication::Instance().useLocalData;
    return Service<host::Assets>().Find(
        isOwn ? name : AAssetBundleController::Instance().GetBundleAsset("staticdata", name));
}

std::string ReadDataFile(const std::string& name) {
    const auto file = FindDataFile(name);
    auto text = file.empty() ? std::nullopt : host::ReadFile(file);
    if (!text) throw std::runtime_error(name + " not found");
    return std::move(*text);
}

Json ParseDataFile(const std::string& name) {
    return ParseJson(ReadDataFile(name), name);
}

/// Returns the folder of the bundles that are shipped with the game.
std::filesystem::path GetBuiltInBundlesFolder() {
    return host::Application::Current().GetOptions().assetsFolder / "bundles";
}

/// Reads the downloaded texts. Texts that are missing on older servers are added from the game's
/// own files.
LangaugePack ReadLanguagePack(const std::string& name) {
    const std::string given = ReadDataFile(name);
    LangaugePack pack(ParseJson(given, name), name);
    const auto own = host::ReadFile(GetBuiltInBundlesFolder() / "staticdata" / name);
    if (own && *own != given) pack.AddLanguageData(LangaugePack(ParseJson(*own, name), name));
    return pack;
}

void LoadTables() {
    constexpr const char *data = "data.json~", *texts = "lang.json~", *ui = "UIExtraData.json~";
    struct LoadedDataFile {
        std::filesystem::path data;
    };
    // Does nothing if the tables are already loaded. A changed bundle would have a different path.
    auto& loaded = Service<LoadedDataFile>().data;
    if (!loaded.empty() && loaded == FindDataFile(data)) return;
    // If loading fails halfway, the next call must load everything again.
    loaded.clear();
    Service<StaticDataContainer>().Replace(ParseDataFile(data));
    Service<LangaugePack>().SetDownload(ReadLanguagePack(texts));
    Service<UIExtraData>().Load(ParseDataFile(ui));
    loaded = FindDataFile(data);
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
        ShowDownloadError(
            LanguageMgr::getText(failed.isStorageFull ? "error/storage" : "error/downloadFails"));
    });
    SoundManager::Instance().PlayBgm("Title_loop");
}

void GameStartScene::OnStarted() {
    AAssetBundleController::Instance().ClearAssetBundle();
    GetUIHolder().Push("GameStartUILayer", {}, UIManagerTransition::kAniNone);
    ui = dynamic_cast<GameStartUILayer*>(GetUIHolder().Current());
    if (!ui) throw std::logic_error("Can't open the title screen");
    Listen(ui->OnStartAnimationEnd, [this] { BeginLoading(); });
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
    DownloadWithErrorPopup(address, problem,
                           [self, read = std::move(read)](const DownloadOperation& done) {
                               if (!self) return;
                               Service<ServerFiles>()[done.Link()] = done.Response().data;
                               try {
                                   read(done.Response().data);
                               } catch (const std::exception& problem) {
                                   Log::Exception("Can't use the download " + done.Link(), problem);
                                   self->ShowError(LanguageMgr::getText("error/download"));
                               }
                           });
}

void GameStartScene::ShowError(const std::string& text) {
    ShowMessage("common/error", text, [self = host::Ref(this)] {
        if (self) self->RetryCurrentStep();
    });
}

void GameStartScene::RetryCurrentStep() {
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

void GameStartScene::BeginLoading() {
    if (!MainApplication::Instance().useLocalData) return DownloadVersion();
    for (const auto& bundle : std::filesystem::directory_iterator(GetBuiltInBundlesFolder())) {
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
    Fetch(address, [this](const std::string& file) { ProcessVersionFile(file); });
}

void GameStartScene::ProcessVersionFile(const std::string& file) {
    const AppConfig& config = MainApplication::Instance().appConfig.emplace(file);
    Log::Info("server status : " + config.ServerStatus());
    Service<TutorialMgr>().SetSkipTutorial(config.SkipTutorial());
    if (!Service<Settings>().chosenServer.empty()) {
        Service<ProfileManager>().SelectServer(config.AccountsId(), config.ServerId());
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
    if (currentStatus == Status::StaticData) return ApplyStaticData();
    if (currentStatus == Status::Assets) return CheckServerStatus();
}

void GameStartScene::ApplyStaticData() {
    try {
        LoadTables();
        auto& data = Service<CommonAppConfigData>();
        data.Load(ParseDataFile("AppConfigData.json~"));
        MainApplication::Instance().appConfig->SetServerDomain(data.ServerDomain(),
                                                               data.ServerPort());
    } catch (const std::exception& problem) {
        Log::Exception("Can't load the game data", problem);
        // Clears the cache, because retrying would otherwise read the damaged files again.
        AAssetBundleController::Instance().ClearAssetBundle();
        Service<host::DownloadCache>().Clear();
        return ShowError(LanguageMgr::getText("error/download"));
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
        // If there is only one bundle, shows its download progress, since the count would stay at
        // 0.
        ui->SetDownloadBarValue(all == 1 ? current
                                         : static_cast<float>(done) / static_cast<float>(all));
    }
}

void GameStartScene::CheckServerStatus() {
    const AppConfig& config = *MainApplication::Instance().appConfig;
    if (config.ServerStatus() == "alive") return SetStatus(Status::Finish);
    const std::string& reason = config.ServerStatausLog();
    ShowMessage("common/warning",
                LanguageMgr::getText(reason.empty() ? "common/maintenance" : reason),
                [] { host::Application::Current().Quit(); });
}

}  // namespace ruvo
