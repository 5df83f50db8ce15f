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

struct SecuringSwitch {
    bool isOn = true;
};

const unsigned char* BytesOf(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* BytesOf(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}

std::array<unsigned char, 8> Salt() {
    const std::string& digits = Service<Settings>().fileStoreSalt;
    std::array<unsigned char, 8> salt{};
    if (digits.size() != 2 * salt.size()) throw MalformedData("fileStoreSalt needs 16 digits");
    for (std::size_t i = 0; i < salt.size(); ++i) {
        const char* const pair = digits.data() + 2 * i;
        if (std::from_chars(pair, pair + 2, salt[i], 16).ptr != pair + 2) {
            throw MalformedData("fileStoreSalt has more than hexadecimal digits");
        }
    }
    return salt;
}

enum class Direction : int { Decrypt = 0, Encrypt = 1 };

/// AES-256 in CBC mode, with key and start from the device's id.
std::string Cipher(std::string_view input, Direction direction) {
    constexpr int rounds = 1000, keyLength = 32, startLength = 16;
    const std::string device = host::DeviceId();
    const auto salt = Salt();
    std::array<unsigned char, keyLength + startLength> derived{};
    PKCS5_PBKDF2_HMAC_SHA1(device.data(), static_cast<int>(device.size()), salt.data(),
                           static_cast<int>(salt.size()), rounds, static_cast<int>(derived.size()),
                           derived.data());

    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(
        EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    std::string output(input.size() + startLength, '\0');
    int length = 0, rest = 0;
    if (!EVP_CipherInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, derived.data(),
                           derived.data() + keyLength, static_cast<int>(direction)) ||
        !EVP_CipherUpdate(cipher.get(), BytesOf(output), &length, BytesOf(input),
                          static_cast<int>(input.size())) ||
        !EVP_CipherFinal_ex(cipher.get(), BytesOf(output) + length, &rest)) {
        throw MalformedData("This is no file of this device");
    }
    output.resize(static_cast<std::size_t>(length + rest));
    return output;
}

std::string Compress(std::string_view input) {
    constexpr int level = 8;
    uLongf length = compressBound(input.size());
    std::string output(length, '\0');
    if (compress2(BytesOf(output), &length, BytesOf(input), input.size(), level) != Z_OK) {
        throw std::runtime_error("The content cannot be compressed.");
    }
    output.resize(length);
    return output;
}

std::string Decompress(std::string_view input) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw std::runtime_error("Nothing can be decompressed.");
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, inflateEnd);
    stream.next_in = const_cast<unsigned char*>(BytesOf(input));
    stream.avail_in = static_cast<uInt>(input.size());
    std::string output;
    int result = Z_OK;
    while (result == Z_OK) {
        unsigned char part[4096];
        stream.next_out = part;
        stream.avail_out = sizeof part;
        result = inflate(&stream, Z_NO_FLUSH);
        output.append(part, part + sizeof part - stream.avail_out);
    }
    if (result != Z_STREAM_END) throw MalformedData("The compressed content is damaged");
    return output;
}

fs::path BackupOf(fs::path file) {
    return file += ".bak";
}

/// Copies, so that at every moment there is a file to read.
void CreateBackupFile(const fs::path& file) {
    try {
        if (const auto content = host::ReadFile(file)) host::WriteFile(BackupOf(file), *content);
    } catch (const std::exception& problem) {
        Log::Error(std::string("Failed to create backup file: ") + problem.what());
    }
}

}  // namespace

bool SecuredFileStore::IsEnabled() {
    return Service<SecuringSwitch>().isOn;
}

void SecuredFileStore::SetEnabled(bool value) {
    Service<SecuringSwitch>().isOn = value;
}

void SecuredFileStore::EncryptToFile(const fs::path& file, std::string_view rawContent,
                                     bool createBackup) {
    if (file.empty()) return;
    if (createBackup) CreateBackupFile(file);
    if (!IsEnabled()) return host::WriteFile(file, rawContent);
    host::WriteFile(file, Cipher(Compress(rawContent), Direction::Encrypt));
}

std::string SecuredFileStore::DecryptFromFile(const fs::path& file) {
    const auto content = file.empty() ? std::nullopt : host::ReadFile(file);
    if (!content) return "";
    return IsEnabled() ? Decompress(Cipher(*content, Direction::Decrypt)) : *content;
}

std::string SecuredFileStore::DecryptFromFileAsString(const fs::path& file) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    std::string text = DecryptFromFile(file);
    if (text.starts_with(byteOrderMark)) text.erase(0, byteOrderMark.size());
    return text;
}

void SecuredFileStore::RestoreBackupFile(const fs::path& file) {
    const fs::path backup = BackupOf(file);
    if (fs::exists(backup)) fs::rename(backup, file);
}

}  // namespace ruvo
