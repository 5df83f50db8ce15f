#pragma once

#include "app/GameStartUILayer.h"
#include "ui/resources/DownloadHandler.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The title scene. It downloads the game's data, then lets the player sign in.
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

    // The startup steps in order. Each one starts the next.
    void BeginLoading();
    void DownloadVersion();
    void ProcessVersionFile(const std::string& file);
    void DownloadStaticData();
    void ApplyStaticData();
    void DownloadAssets();
    void CheckServerStatus();

    /// Restarts the current step.
    void RetryCurrentStep();
    /// Shows an error. The popup's button restarts the current step.
    void ShowError(const std::string& text);
    void OnBundlesFinished();
    void OnProgress(std::string_view count, float current);
    /// Downloads a file and passes it to `read`. If `read` throws, informs the player.
    void Fetch(const std::string& address, std::function<void(const std::string&)> read);

    host::Ref<GameStartUILayer> ui;
    Status currentStatus = Status::Version;
};

}  // namespace ruvo
