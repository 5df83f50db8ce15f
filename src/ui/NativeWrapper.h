#pragma once

#include <memory>
#include <string>

#include "app/model/Settings.h"
#include "base/Services.h"

namespace ruvo {

/// Platform services, such as the clipboard and the share sheet.
class INativeWrapper {
public:
    virtual ~INativeWrapper() = default;
    virtual bool IsAppInstalled(const std::string& bundleID) = 0;
    /// Returns false if the app isn't installed.
    virtual bool OpenApp(const std::string& bundleID, const std::string& datas) = 0;
    virtual void CopyToClipBoard(const std::string& str) = 0;
    /// Opens the system's share sheet.
    virtual void OpenShareDialog(const std::string& title, const std::string& url) = 0;
    virtual void SendMailSupport(const std::string& to, const std::string& subject,
                                 const std::string& content) = 0;
};

/// The desktop implementation. Only the clipboard and email are supported.
class NativeWrapperEditor : public INativeWrapper {
public:
    bool IsAppInstalled(const std::string&) override { return true; }
    bool OpenApp(const std::string&, const std::string&) override { return true; }
    void CopyToClipBoard(const std::string& str) override;
    /// Copies the title and the URL to the clipboard instead, and notifies the player.
    void OpenShareDialog(const std::string& title, const std::string& url) override;
    /// Opens a draft in the default email client.
    void SendMailSupport(const std::string& to, const std::string& subject,
                         const std::string& content) override;
};

/// Owns the current platform's `INativeWrapper`. A singleton.
class NativeWrapper {
public:
    static INativeWrapper& Instance() { return *Service<NativeWrapper>().mWrapper; }
    /// Opens the previous game, from which players can transfer creatures. Returns false if it
    /// isn't installed.
    static bool AuthorizeFromGameOne(const std::string& data) {
        const std::string& game = Service<Settings>().gameOne;
        return Instance().IsAppInstalled(game) && Instance().OpenApp(game, data);
    }

private:
    std::unique_ptr<INativeWrapper> mWrapper = std::make_unique<NativeWrapperEditor>();
};

}  // namespace ruvo
