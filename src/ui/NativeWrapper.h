#pragma once

#include <memory>
#include <string>

#include "app/model/Settings.h"
#include "base/Services.h"

namespace ruvo {

/// Interface for platform-specific services, such as the clipboard and the share sheet.
class INativeWrapper {
public:
    virtual ~INativeWrapper() = default;
    virtual bool IsAppInstalled(const std::string& bundleID) = 0;
    /// Launches another app and passes `datas` to it. Returns false if the app isn't installed.
    virtual bool OpenApp(const std::string& bundleID, const std::string& datas) = 0;
    virtual void CopyToClipBoard(const std::string& text) = 0;
    /// Opens the system share sheet.
    virtual void OpenShareDialog(const std::string& title, const std::string& url) = 0;
    virtual void SendMailSupport(const std::string& recipient, const std::string& subject,
                                 const std::string& content) = 0;
};

/// The desktop implementation of `INativeWrapper`, which supports only the clipboard and email.
/// `IsAppInstalled` and `OpenApp` always return true, but do nothing.
class NativeWrapperEditor : public INativeWrapper {
public:
    bool IsAppInstalled(const std::string&) override { return true; }
    bool OpenApp(const std::string&, const std::string&) override { return true; }
    void CopyToClipBoard(const std::string& text) override;
    /// Copies the title and URL to the clipboard and notifies the player, because desktop systems
    /// have no share sheet.
    void OpenShareDialog(const std::string& title, const std::string& url) override;
    /// Opens an email draft in the default email client.
    void SendMailSupport(const std::string& recipient, const std::string& subject,
                         const std::string& content) override;
};

/// A singleton that owns the `INativeWrapper` implementation for the current platform.
class NativeWrapper {
public:
    static INativeWrapper& Instance() { return *Service<NativeWrapper>().mWrapper; }
    /// Launches the previous game so that players can transfer creatures from it. Returns false if
    /// the game isn't installed.
    static bool AuthorizeFromGameOne(const std::string& data) {
        const std::string& bundleId = Service<Settings>().previousGamePackage;
        return Instance().IsAppInstalled(bundleId) && Instance().OpenApp(bundleId, data);
    }

private:
    std::unique_ptr<INativeWrapper> mWrapper = std::make_unique<NativeWrapperEditor>();
};

}  // namespace ruvo
