#pragma once

#include "app/GameStartUILayer.h"
#include "ui/resources/DownloadHandler.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The title scene. It gets everything that the game needs, step by step, and then lets the player
/// in.
class GameStartScene : public WufScene {
public:
    /// The step that it is at.
    enum class Status : int32_t { StaticData = 0, Version = 1, Assets = 2, Finish = 3 };

    void OnCreated() override;
    void OnStarted() override;

    Status CurrentStatus() const { return currentStatus; }

private:
    void SetStatus(Status status);
    void RefreshView();

    // The steps in their order; each leads to the next.
    void Begin();
    void DownloadVersion();
    void ReadVersion(const std::string& file);
    void DownloadStaticData();
    void UseStaticData();
    void DownloadAssets();
    void LetPlayerIn();

    /// Does the present step once more.
    void Repeat();
    /// Tells what is wrong; the popup's button repeats the step.
    void TellProblem(const std::string& text);
    void OnBundlesFinished();
    void OnProgress(std::string_view count, float current);
    /// Reads a file once it has arrived. The player is told when there is something wrong with it.
    void Fetch(const std::string& address, std::function<void(const std::string&)> read);

    host::Ref<GameStartUILayer> ui;
    Status currentStatus = Status::Version;
};

}  // namespace ruvo
