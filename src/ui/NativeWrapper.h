#pragma once

#include <memory>
#include <string>

#include "app/model/Settings.h"
#include "base/Services.h"

namespace ruvo {

/// What the device's system does for the game.
class INativeWrapper {
public:
    virtual ~INativeWrapper() = default;
    virtual bool IsAppInstalled(const std::string& bundleID) = 0;
    /// False when there is no such app.
    virtual bool OpenApp(const std::string& bundleID, const std::string& datas) = 0;
    virtual void CopyToClipBoard(const std::string& str) = 0;
    /// Lets the player choose with which app to share a text.
    virtual void OpenShareDialog(const std::string& title, const std::string& url) = 0;
    virtual void SendMailSupport(const std::string& to, const std::string& subject,
                                 const std::string& content) = 0;
};

/// On a computer there are the clipboard and the program for mails.
class NativeWrapperEditor : public INativeWrapper {
public:
    bool IsAppInstalled(const std::string&) override { return true; }
    bool OpenApp(const std::string&, const std::string&) override { return true; }
    void CopyToClipBoard(const std::string& str) override;
    /// Copies both, and says so.
    void OpenShareDialog(const std::string& title, const std::string& url) override;
    /// Begins a mail in the system's program for mails.
    void SendMailSupport(const std::string& to, const std::string& subject,
                         const std::string& content) override;
};

/// The one door to the device's system.
class NativeWrapper {
public:
    static INativeWrapper& Instance() { return *Service<NativeWrapper>().mWrapper; }
    /// Opens the earlier game, so that it hands over creatures. False when it is not there.
    static bool AuthorizeFromGameOne(const std::string& data) {
        const std::string& game = Service<Settings>().gameOne;
        return Instance().IsAppInstalled(game) && Instance().OpenApp(game, data);
    }

private:
    std::unique_ptr<INativeWrapper> mWrapper = std::make_unique<NativeWrapperEditor>();
};

}  // namespace ruvo
