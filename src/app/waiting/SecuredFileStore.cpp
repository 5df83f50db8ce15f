#include "app/waiting/SecuredFileStore.h"

#include <openssl/evp.h>
#include <zlib.h>

#include <array>
#include <charconv>
#include <memory>

#include "app/model/Settings.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/Services.h"
#include "host/device/Files.h"
#include "host/device/SecretStore.h"

namespace ruvo {

namespace {

namespace fs = std::filesystem;

struct EncryptionSetting {
    bool isOn = true;
};

const unsigned char* AsBytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* AsBytes(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}

std::array<unsigned char, 8> ParseSalt() {
    const std::string& digits = Service<Settings>().fileStoreSalt;
    std::array<unsigned char, 8> salt{};
    if (digits.size() != 2 * salt.size())
        throw MalformedDataError("fileStoreSalt must have 16 hexadecimal digits");
    for (std::size_t i = 0; i < salt.size(); ++i) {
        const char* const pair = digits.data() + 2 * i;
        if (std::from_chars(pair, pair + 2, salt[i], 16).ptr != pair + 2) {
            throw MalformedDataError("fileStoreSalt must have 16 hexadecimal digits");
        }
    }
    return salt;
}

enum class Direction : int { Decrypt = 0, Encrypt = 1 };

/// Encrypts or decrypts data with AES-256 in CBC mode. The key and the initialisation vector are
/// derived from the device's ID.
std::string ApplyCipher(std::string_view input, Direction direction) {
    constexpr int iterations = 1000, keyLength = 32, ivLength = 16;
    const std::string deviceId = host::DeviceId();
    const auto salt = ParseSalt();
    std::array<unsigned char, keyLength + ivLength> keyAndIv{};
    PKCS5_PBKDF2_HMAC_SHA1(deviceId.data(), static_cast<int>(deviceId.size()), salt.data(),
                           static_cast<int>(salt.size()), iterations,
                           static_cast<int>(keyAndIv.size()), keyAndIv.data());

    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(
        EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    std::string output(input.size() + ivLength, '\0');
    int length = 0, finalLength = 0;
    if (!EVP_CipherInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, keyAndIv.data(),
                           keyAndIv.data() + keyLength, static_cast<int>(direction)) ||
        !EVP_CipherUpdate(cipher.get(), AsBytes(output), &length, AsBytes(input),
                          static_cast<int>(input.size())) ||
        !EVP_CipherFinal_ex(cipher.get(), AsBytes(output) + length, &finalLength)) {
        throw MalformedDataError("The file is damaged or belongs to another device");
    }
    output.resize(static_cast<std::size_t>(length + finalLength));
    return output;
}

std::string Compress(std::string_view input) {
    constexpr int level = 8;
    uLongf length = compressBound(input.size());
    std::string output(length, '\0');
    if (compress2(AsBytes(output), &length, AsBytes(input), input.size(), level) != Z_OK) {
        throw std::runtime_error("Can't compress the data");
    }
    output.resize(length);
    return output;
}

std::string Decompress(std::string_view input) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw std::runtime_error("Can't initialise zlib");
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> streamGuard(&stream, inflateEnd);
    stream.next_in = const_cast<unsigned char*>(AsBytes(input));
    stream.avail_in = static_cast<uInt>(input.size());
    std::string output;
    int result = Z_OK;
    while (result == Z_OK) {
        unsigned char buffer[4096];
        stream.next_out = buffer;
        stream.avail_out = sizeof buffer;
        result = inflate(&stream, Z_NO_FLUSH);
        output.append(buffer, buffer + sizeof buffer - stream.avail_out);
    }
    if (result != Z_STREAM_END) throw MalformedDataError("The compressed data is damaged");
    return output;
}

fs::path GetBackupPath(fs::path path) {
    return path += ".bak";
}

/// Copies the file instead of renaming it, so that a readable version exists at all times.
void CreateBackupFile(const fs::path& path) {
    try {
        if (const auto content = host::ReadFile(path))
            host::WriteFile(GetBackupPath(path), *content);
    } catch (const std::exception& problem) {
        Log::Error(std::string("Failed to create backup file: ") + problem.what());
    }
}

}  // namespace

bool SecuredFileStore::IsEnabled() {
    return Service<EncryptionSetting>().isOn;
}

void SecuredFileStore::SetEnabled(bool value) {
    Service<EncryptionSetting>().isOn = value;
}

void SecuredFileStore::EncryptToFile(const fs::path& path, std::string_view plainContent,
                                     bool createBackup) {
    if (path.empty()) return;
    if (createBackup) CreateBackupFile(path);
    if (!IsEnabled()) return host::WriteFile(path, plainContent);
    host::WriteFile(path, ApplyCipher(Compress(plainContent), Direction::Encrypt));
}

std::string SecuredFileStore::DecryptFromFile(const fs::path& path) {
    const auto content = path.empty() ? std::nullopt : host::ReadFile(path);
    if (!content) return "";
    return IsEnabled() ? Decompress(ApplyCipher(*content, Direction::Decrypt)) : *content;
}

std::string SecuredFileStore::DecryptFromFileAsString(const fs::path& path) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    std::string text = DecryptFromFile(path);
    if (text.starts_with(byteOrderMark)) text.erase(0, byteOrderMark.size());
    return text;
}

void SecuredFileStore::RestoreBackupFile(const fs::path& path) {
    const fs::path backup = GetBackupPath(path);
    if (fs::exists(backup)) fs::rename(backup, path);
}

}  // namespace ruvo
