#pragma once

#include "app/GameStartUILayer.h"
#include "ui/resources/DownloadHandler.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The title scene. Downloads the game data, then lets the player sign in.
class GameStartScene : public WufScene {
public:
    /// The startup steps.
    enum class Status : int32_t { StaticData = 0, Version = 1, Assets = 2, Finish = 3 };

    void OnCreated() override;
    void OnStarted() override;

    Status CurrentStatus() const { return currentStatus; }

private:
    void SetStatus(Status status);
    void RefreshView();

    // The startup steps in order. Each step starts the next one.
    void BeginLoading();
    void DownloadVersionFile();
    void ProcessVersionFile(const std::string& content);
    void DownloadStaticData();
    void ApplyStaticData();
    void DownloadAssets();
    void CheckServerStatus();

    /// Restarts the current startup step.
    void RetryCurrentStep();
    /// Shows an error popup whose button restarts the current startup step.
    void ShowError(const std::string& text);
    void OnBundlesDownloaded();
    void OnProgress(std::string_view count, float current);
    /// Downloads a file and passes its content to `onDownloaded`. Shows an error popup if the
    /// download fails or `onDownloaded` throws an exception.
    void DownloadFile(const std::string& url, std::function<void(const std::string&)> onDownloaded);

    host::Ref<GameStartUILayer> ui;
    Status currentStatus = Status::Version;
};

}  // namespace ruvo
