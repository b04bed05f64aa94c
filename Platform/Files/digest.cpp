#include "Platform/Files/digest.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <fstream>
#include <memory>
#include <vector>

#include "Platform/Files/encoding.h"
#include "Platform/Files/user_files.h"

namespace {

template <auto Free>
struct Frees {
    template <class Thing>
    void operator()(Thing* thing) const {
        Free(thing);
    }
};

using Digest = std::unique_ptr<EVP_MD_CTX, Frees<EVP_MD_CTX_free>>;
using Key = std::unique_ptr<EVP_PKEY, Frees<EVP_PKEY_free>>;
using Memory = std::unique_ptr<BIO, Frees<BIO_free>>;

Digest begin_sha256() {
    Digest digest(EVP_MD_CTX_new());
    EVP_DigestInit_ex(digest.get(), EVP_sha256(), nullptr);
    return digest;
}

std::string end_sha256(const Digest& digest) {
    unsigned char result[32];
    EVP_DigestFinal_ex(digest.get(), result, nullptr);
    return to_hex({reinterpret_cast<const char*>(result), sizeof result});
}

Memory reading(std::string_view pem) {
    return Memory(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())));
}

Key read_private(std::string_view pem) {
    return Key(PEM_read_bio_PrivateKey(reading(pem).get(), nullptr, nullptr, nullptr));
}

std::string written(const Memory& memory) {
    char* text = nullptr;
    const long length = BIO_get_mem_data(memory.get(), &text);
    return {text, static_cast<size_t>(length)};
}

const unsigned char* raw(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}

}

std::string sha256(std::string_view bytes) {
    const Digest digest = begin_sha256();
    EVP_DigestUpdate(digest.get(), bytes.data(), bytes.size());
    return end_sha256(digest);
}

std::string sha256_of_file(const std::string& path) {
    if (user_files::size(path) < 0)
        return {};
    std::ifstream file(user_files::place(path), std::ios::binary);
    if (!file)
        return {};
    const Digest digest = begin_sha256();
    std::vector<char> piece(256 << 10);
    while (file.read(piece.data(), static_cast<std::streamsize>(piece.size())) || file.gcount() > 0)
        EVP_DigestUpdate(digest.get(), piece.data(), static_cast<size_t>(file.gcount()));
    return file.bad() ? std::string() : end_sha256(digest);
}

bool is_signed(std::string_view bytes, std::string_view signature, std::string_view pem) {
    const Key key(PEM_read_bio_PUBKEY(reading(pem).get(), nullptr, nullptr, nullptr));
    if (!key || EVP_PKEY_get_base_id(key.get()) != EVP_PKEY_RSA)
        return false;
    const Digest check(EVP_MD_CTX_new());
    // RSA keys are checked with PKCS #1 v1.5 padding unless told otherwise.
    return EVP_DigestVerifyInit(check.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
           EVP_DigestVerify(check.get(), raw(signature), signature.size(), raw(bytes), bytes.size()) == 1;
}

std::string new_private_key() {
    constexpr size_t BITS = 3072;
    const Key key(EVP_PKEY_Q_keygen(nullptr, nullptr, "RSA", BITS));
    const Memory memory(BIO_new(BIO_s_mem()));
    if (!key || PEM_write_bio_PrivateKey(memory.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) != 1)
        return {};
    return written(memory);
}

std::string public_half(std::string_view private_pem) {
    const Key key = read_private(private_pem);
    const Memory memory(BIO_new(BIO_s_mem()));
    if (!key || PEM_write_bio_PUBKEY(memory.get(), key.get()) != 1)
        return {};
    return written(memory);
}

std::string sign(std::string_view bytes, std::string_view private_pem) {
    const Key key = read_private(private_pem);
    const Digest digest(EVP_MD_CTX_new());
    size_t length = 0;
    if (!key || EVP_DigestSignInit(digest.get(), nullptr, EVP_sha256(), nullptr, key.get()) != 1 ||
        EVP_DigestSign(digest.get(), nullptr, &length, raw(bytes), bytes.size()) != 1)
        return {};
    std::string signature(length, '\0');
    auto* place = reinterpret_cast<unsigned char*>(signature.data());
    if (EVP_DigestSign(digest.get(), place, &length, raw(bytes), bytes.size()) != 1)
        return {};
    signature.resize(length);
    return signature;
}
