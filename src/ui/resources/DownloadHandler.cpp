#include "ui/resources/DownloadHandler.h"

#include <algorithm>
#include <cmath>

#include "host/device/Bundle.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

constexpr int maxDownloadCount = 3;
constexpr double maxRetryDelay = 30;
constexpr std::size_t maxTextSize = std::size_t{16} << 20;

/// Calls a listener and logs its exceptions, so that they affect neither the queue nor other
/// downloads.
void NotifyListener(const DownloadOperation::Listener& listener, DownloadOperation& operation) {
    try {
        listener(operation);
    } catch (...) {
        Log::CurrentException("A listener of the download " + operation.Url() + " failed");
    }
}

}  // namespace

DownloadOperation::DownloadOperation(std::string url, Listener onComplete, Listener onFail,
                                     Listener onProgress, std::optional<int32_t> version)
    : link(std::move(url)),
      version(version),
      onCompleteEvent(std::move(onComplete)),
      onFailEvent(std::move(onFail)),
      onProgressEvent(std::move(onProgress)) {
    if (!onCompleteEvent || !onFailEvent || !onProgressEvent) {
        throw std::invalid_argument("A download needs three listeners");
    }
}

void DownloadHandler::QueueDownload(DownloadOperation operation) {
    waitingQueue.push_back(std::make_shared<DownloadOperation>(std::move(operation)));
}

void DownloadHandler::RetryFailedDownloads() {
    for (const Task& task : waitingQueue) task->nextAttemptTime = 0;
}

void DownloadHandler::OnFrame() {
    if (activeDownloadCount >= maxDownloadCount) return;
    const double now = Service<host::Clock>().RealTime();
    const auto next = std::ranges::find_if(
        waitingQueue, [&](const Task& task) { return task->nextAttemptTime <= now; });
    if (next == waitingQueue.end()) return;
    Task task = std::move(*next);
    waitingQueue.erase(next);
    ++activeDownloadCount;
    Start(Run(std::move(task)));
}

host::Coroutine DownloadHandler::Run(Task task) {
    DownloadOperation& operation = *task;
    try {
        co_await Fetch(operation);
    } catch (const std::exception& error) {
        operation.response.error = error.what();
    }
    --activeDownloadCount;
    if (operation.response.error.empty()) {
        operation.retryCount = 0;
        NotifyListener(operation.onCompleteEvent, operation);
        co_return;
    }
    Log::Warning(Format("[DownloadHandler] OnDownloadTaskFail/ {0} : {1}", operation.link,
                        operation.response.error));
    const double pause = std::min(std::exp2(operation.retryCount++), maxRetryDelay);
    operation.nextAttemptTime = Service<host::Clock>().RealTime() + pause;
    NotifyListener(operation.onFailEvent, operation);
    waitingQueue.push_back(std::move(task));
}

host::Coroutine DownloadHandler::Fetch(DownloadOperation& operation) {
    auto& response = operation.response;
    response = {};
    auto& cache = Service<host::DownloadCache>();
    const int32_t version = operation.version.value_or(0);
    const bool usesCache = version >= 1;
    const auto check = [&] {
        try {
            if (!response.bundle.empty()) host::ListBundleFiles(response.bundle);
        } catch (...) {
            cache.Remove(operation.link);
            throw;
        }
    };
    if (usesCache) response.bundle = cache.Find(operation.link, version);
    check();
    if (!response.bundle.empty()) co_return;

    // Written on the download's thread, and only read here once the download has finished.
    std::string data;
    std::filesystem::path bundle;
    bool isStored = true;
    const auto store = [&](std::string bytes) {
        const bool isBundle = host::IsBundle(bytes);
        if (usesCache && !isBundle) throw std::runtime_error("The file isn't a bundle");
        isStored = !isBundle;
        if (isBundle) bundle = cache.Store(operation.link, version, bytes);
        isStored = true;
        if (!usesCache) data = std::move(bytes);
    };
    const host::Download download(operation.link, store,
                                  operation.version ? host::Download::defaultMaxSize : maxTextSize);
    while (!download.IsFinished()) {
        response.progress = download.Progress();
        NotifyListener(operation.onProgressEvent, operation);
        co_await host::NextFrame();
    }
    response.error = download.Error();
    response.hasStorageError = !isStored;
    response.data = std::move(data);
    response.bundle = std::move(bundle);
    check();
}

}  // namespace ruvo
