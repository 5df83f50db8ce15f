#pragma once

#include <deque>
#include <filesystem>
#include <memory>
#include <optional>

#include "core/SingletonBehaviour.h"
#include "host/device/Download.h"

namespace ruvo {

struct DownloadOperationResponse {
    /// From 0 to 1.
    float progress = 0;
    std::string data;
    /// Why the last attempt failed.
    std::string error;
    /// It has arrived, but the device has no room for it.
    bool hasNoRoom = false;
    /// The file of a downloaded bundle; empty for other downloads.
    std::filesystem::path bundle;
};

/// One download, and who hears of it.
class DownloadOperation {
public:
    using Listener = std::function<void(DownloadOperation&)>;

    /// What has no version is a short text, such as a list. From version 1 on it is a bundle that
    /// stays on the device, and is downloaded only once; version 0 is downloaded each time.
    DownloadOperation(std::string url, Listener onComplete, Listener onFail, Listener onProgress,
                      std::optional<int32_t> version = {});

    const std::string& Link() const { return link; }
    const DownloadOperationResponse& Response() const { return response; }
    /// How many attempts have failed.
    int32_t RetryCount() const { return retryCount; }

private:
    friend class DownloadHandler;

    std::string link;
    std::optional<int32_t> version;
    int32_t retryCount = 0;
    /// Since when it may be tried again, in real time.
    double dueTime = 0;
    DownloadOperationResponse response;
    Listener onCompleteEvent, onFailEvent, onProgressEvent;
};

/// Downloads up to three files at a time, the first asked for first. What fails is tried again,
/// with growing pauses.
class DownloadHandler : public SingletonBehaviour<DownloadHandler> {
public:
    void OnInstanceCreated() override { GetNode().SurviveSceneChanges(); }
    void OnFrame() override;

    /// It begins in one of the next frames.
    void Get(DownloadOperation operation);
    /// What has failed need not wait for its next turn.
    void TryAgainNow();
    bool IsDownloading() const { return downloadingCount > 0; }

private:
    using Task = std::shared_ptr<DownloadOperation>;

    host::Routine Run(Task task);
    host::Routine Fetch(DownloadOperation& operation);

    std::deque<Task> waitingQueue;
    int downloadingCount = 0;
};

}  // namespace ruvo
