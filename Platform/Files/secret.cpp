#include "Platform/Files/secret.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <unistd.h>

#include <array>
#include <fstream>
#include <memory>

#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Files/user_files.h"

namespace {

// The file: mark, salt, proof that nothing was altered, then the encrypted JSON.
constexpr std::string_view MARK = "sealed1\n";
constexpr size_t SALT = 16;
constexpr size_t PROOF = 16;
constexpr size_t HEAD = MARK.size() + SALT + PROOF;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
using Key = std::array<unsigned char, 32>;

// What tells this device and this user from others.
std::string owner() {
    std::string device;
    std::ifstream("/etc/machine-id") >> device;
    return device + "/" + std::to_string(getuid());
}

Key key_for(std::string_view salt) {
    const std::string who = owner();
    Key key;
    HMAC(EVP_sha256(), who.data(), static_cast<int>(who.size()), reinterpret_cast<const unsigned char*>(salt.data()),
         salt.size(), key.data(), nullptr);
    return key;
}

unsigned char* raw(std::string& bytes, size_t from = 0) {
    return reinterpret_cast<unsigned char*>(bytes.data()) + from;
}

// Each file has a salt and so a key of its own: the cipher's start value may be the same for all.
Cipher begin(std::string_view salt, bool sealing) {
    Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    const unsigned char start[12] = {};
    EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key_for(salt).data(), start, sealing);
    return cipher;
}

}

Value secret::read(std::string_view path) {
    auto file = user_files::read(path);
    if (!file || !file->starts_with(MARK) || file->size() < HEAD)
        return {};
    const Cipher cipher = begin(std::string_view(*file).substr(MARK.size(), SALT), false);
    std::string plain(file->size() - HEAD, '\0');
    int size = 0;
    EVP_CipherUpdate(cipher.get(), raw(plain), &size, raw(*file, HEAD), static_cast<int>(plain.size()));
    EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, PROOF, raw(*file, MARK.size() + SALT));
    if (EVP_CipherFinal_ex(cipher.get(), raw(plain, plain.size()), &size) != 1)
        return {};
    return json::read(plain).value_or(Value());
}

bool secret::write(std::string_view path, const Value& record) {
    std::string plain = json::write(record);
    std::string file = std::string(MARK) + random_bytes(SALT) + std::string(PROOF + plain.size(), '\0');
    const Cipher cipher = begin(std::string_view(file).substr(MARK.size(), SALT), true);
    int size = 0;
    EVP_CipherUpdate(cipher.get(), raw(file, HEAD), &size, raw(plain), static_cast<int>(plain.size()));
    EVP_CipherFinal_ex(cipher.get(), raw(file, file.size()), &size);
    EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, PROOF, raw(file, MARK.size() + SALT));
    return user_files::write(path, file);
}

bool secret::forget(std::string_view path) {
    const bool beside = user_files::remove(std::string(path) + ".tmp");
    return user_files::remove(path) && beside;
}
