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
    const bool isLocal = MainApplication::Instance().useLocalData;
    return Service<host::Assets>().Find(
        isLocal ? name : AAssetBundleController::Instance().GetBundleAsset("staticdata", name));
}

std::string ReadDataFile(const std::string& name) {
    const auto path = FindDataFile(name);
    auto text = path.empty() ? std::nullopt : host::ReadFile(path);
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

/// Reads the downloaded texts. Adds texts that older servers don't provide from the game's built-in
/// files.
LangaugePack ReadLanguagePack(const std::string& name) {
    const std::string downloadedText = ReadDataFile(name);
    LangaugePack pack(ParseJson(downloadedText, name), name);
    const auto builtInText = host::ReadFile(GetBuiltInBundlesFolder() / "staticdata" / name);
    if (builtInText && *builtInText != downloadedText)
        pack.AddLanguageData(LangaugePack(ParseJson(*builtInText, name), name));
    return pack;
}

void LoadTables() {
    constexpr const char *data = "data.json~", *textsFile = "lang.json~", *ui = "UIExtraData.json~";
    struct LoadedDataFile {
        std::filesystem::path data;
    };
    // Does nothing if the tables are already loaded. A changed bundle would have a different path.
    auto& loadedPath = Service<LoadedDataFile>().data;
    if (!loadedPath.empty() && loadedPath == FindDataFile(data)) return;
    // If loading fails halfway, the next call must load everything again.
    loadedPath.clear();
    Service<StaticDataContainer>().Replace(ParseDataFile(data));
    Service<LangaugePack>().SetDownloadedTexts(ReadLanguagePack(textsFile));
    Service<UIExtraData>().Load(ParseDataFile(ui));
    loadedPath = FindDataFile(data);
}

}  // namespace

void GameStartScene::OnCreated() {
    WufScene::OnCreated();
    auto& bundles = AAssetBundleDownloadManager::Instance();
    Listen(bundles.OnAssetBundleDownloadProgessEvent,
           [this](std::string_view count, float current) { OnProgress(count, current); });
    Listen(bundles.OnAssetBundleDownloadFinishedEvent,
           [this](std::string_view) { OnBundlesDownloaded(); });
    Listen(bundles.OnAssetBundleDownloadFailedEvent, [](const auto& failure) {
        ShowDownloadError(LanguageMgr::getText(failure.hasStorageError ? "error/storage"
                                                                       : "error/downloadFails"));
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
    const bool isReady = currentStatus == Status::Finish;
    ui->ActiveCheckingTip(!isReady);
    ui->ActiveStartContent(isReady);
    ui->ActiveDownloadBar(!isReady);
    if (isReady) return;
    const bool isDownloadingAssets = currentStatus == Status::Assets;
    ui->SetCheckingTipContent(
        LanguageMgr::getText(isDownloadingAssets ? "common/downloading" : "common/connecting"));
}

void GameStartScene::DownloadFile(const std::string& url,
                                  std::function<void(const std::string&)> onDownloaded) {
    const host::Ref<GameStartScene> self = this;
    const std::string& serverName = Service<Settings>().selectedServer;
    const std::string errorText =
        serverName.empty() ? "{0}" : Format(LanguageMgr::getText("error/chosenServer"), serverName);
    DownloadWithErrorPopup(
        url, errorText, [self, read = std::move(onDownloaded)](const DownloadOperation& operation) {
            if (!self) return;
            Service<ServerFiles>()[operation.Url()] = operation.Response().data;
            try {
                read(operation.Response().data);
            } catch (const std::exception& error) {
                Log::Exception("Can't use the download " + operation.Url(), error);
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
            return DownloadVersionFile();
        case Status::StaticData:
            return DownloadStaticData();
        case Status::Assets:
            return DownloadAssets();
        case Status::Finish:
            break;
    }
}

void GameStartScene::BeginLoading() {
    if (!MainApplication::Instance().useLocalData) return DownloadVersionFile();
    for (const auto& bundle : std::filesystem::directory_iterator(GetBuiltInBundlesFolder())) {
        AAssetBundleController::Instance().addBundle(bundle.path().filename(), bundle.path());
    }
    LoadTables();
    GlobalAdsManager::Instance().Initialize();
    SetStatus(Status::Finish);
}

void GameStartScene::DownloadVersionFile() {
    const std::string& url = Service<Settings>().versionUrl;
    Log::Info("DownloadVersion " + url);
    Service<ServerFiles>().clear();
    ui->SetDownloadBarValue(0);
    SetStatus(Status::Version);
    DownloadFile(url, [this](const std::string& content) { ProcessVersionFile(content); });
}

void GameStartScene::ProcessVersionFile(const std::string& content) {
    const AppConfig& config = MainApplication::Instance().appConfig.emplace(content);
    Log::Info("server status : " + config.ServerStatus());
    Service<TutorialMgr>().SetSkipTutorial(config.SkipTutorial());
    if (!Service<Settings>().selectedServer.empty()) {
        Service<ProfileManager>().SelectServer(config.AccountDatabaseId(), config.ServerId());
    }
    if (AppTools::CheckApplicationIsLatest(config.AppVersion())) return DownloadStaticData();
    OpenPopup<AppUpdateHUD>({}, LanguageMgr::getText("common/appupdate/title"),
                            LanguageMgr::getText("common/appupdate/disc"));
}

void GameStartScene::DownloadStaticData() {
    Log::Info("DownloadStaticData");
    SetStatus(Status::StaticData);
    const AppConfig& config = *MainApplication::Instance().appConfig;
    DownloadFile(config.DataVersion(), [base = config.DataUrl()](const std::string& list) {
        AAssetBundleController::Instance().loadAssetList(list, base);
    });
}

void GameStartScene::OnBundlesDownloaded() {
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
    } catch (const std::exception& error) {
        Log::Exception("Can't load the game data", error);
        // Clears the cache, because retrying would otherwise read the corrupt files again.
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
    DownloadFile(config.AssetsVersion(), [base = config.AssetsURL()](const std::string& list) {
        AAssetBundleController::Instance().loadAssetList(list, base);
    });
}

void GameStartScene::OnProgress(std::string_view count, float current) {
    if (currentStatus != Status::Assets) return;
    int finishedCount = 0, totalCount = 0;
    if (std::sscanf(std::string(count).c_str(), "(%d/%d)", &finishedCount, &totalCount) == 2 &&
        totalCount > 0) {
        // If there is only one bundle, shows its download progress, since the count would stay at
        // 0.
        ui->SetDownloadBarValue(totalCount == 1 ? current
                                                : static_cast<float>(finishedCount) /
                                                      static_cast<float>(totalCount));
    }
}

void GameStartScene::CheckServerStatus() {
    const AppConfig& config = *MainApplication::Instance().appConfig;
    if (config.ServerStatus() == "alive") return SetStatus(Status::Finish);
    const std::string& reasonKey = config.ServerStatausLog();
    ShowMessage("common/warning",
                LanguageMgr::getText(reasonKey.empty() ? "common/maintenance" : reasonKey),
                [] { host::Application::Current().Quit(); });
}

}  // namespace ruvo
