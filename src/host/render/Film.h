#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "host/render/Texture.h"

namespace ruvo::host {

/// Reads the pictures of a film in their order. Films are VP9 in IVF files, and silent;
/// `tools/make-film.cpp` makes them.
class Film {
public:
    /// Fails with the reason when the file is missing or no film.
    explicit Film(const std::filesystem::path& file);
    ~Film();
    Film(const Film&) = delete;
    Film& operator=(const Film&) = delete;

    int Width() const { return width; }
    int Height() const { return height; }
    /// Pictures in a second.
    double Rate() const { return rate; }

    /// Goes on by one picture. False after the last one; fails when the file is damaged.
    bool Advance();
    /// The one that it has reached.
    Pixels Picture() const;

private:
    struct Decoder;

    std::string data;
    std::string_view rest;
    int width, height;
    double rate;
    std::unique_ptr<Decoder> decoder;
};

}  // namespace ruvo::host
