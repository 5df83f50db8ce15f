#pragma once

#include <memory>
#include <string>

#include "host/render/Film.h"
#include "host/ui/Image.h"

namespace ruvo::host {

/// Shows a film, as large as it fits into the rectangle above this one.
class VideoPlayer final : public Component {
public:
    using Requires = std::tuple<RawImage>;

    void OnFrame() override;

    /// Opens the film of an asset, such as "Films/Intro.ivf". `Prepared` or `Failed` tells when
    /// that is done; the first picture is shown then.
    void Prepare(std::string path);
    /// Does nothing before the film is prepared.
    void Play() { isPlaying = film != nullptr; }
    /// It cannot go on after this.
    void Stop();
    bool IsPlaying() const { return isPlaying; }

    Event<> Prepared;
    Event<const std::string&> Failed;
    /// The last picture has had its time.
    Event<> Ended;

private:
    void Open(const std::string& path);
    void Advance();
    void Show();

    std::string wanted;
    std::unique_ptr<Film> film;
    bool isPlaying = false;
    /// Seconds for which the present picture has been seen.
    double seen = 0;

public:
    static constexpr auto fields = Fields();
};

}  // namespace ruvo::host
