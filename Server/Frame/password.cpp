/*
 * A key is derived from password, salt and cost with scrypt, and kept as one text: n$r$p$salt$key,
 * the last two in hex. To check a password, cost and salt are read back from that text and the key
 * is derived again.
 */
#include "Server/Frame/password.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include "Platform/Core/format.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Platform/Files/encoding.h"

namespace {

constexpr size_t SALT = 16;
constexpr size_t LENGTH = 32;

// How hard a hash is to make; kept with each, so that it can rise later.
struct Cost {
    uint64_t n = 1 << 14;
    uint64_t r = 8;
    uint64_t p = 5;
};

std::string derive(std::string_view password, std::string_view salt, const Cost& cost) {
    std::string key(LENGTH, '\0');
    // Scrypt needs about 128 * n * r bytes, 16 MiB at the default cost. OpenSSL fails above the
    // bound given here, which is twice that, 32 MiB, and rises with the cost.
    const uint64_t memory = 2 * 128 * cost.n * cost.r;
    const int made = EVP_PBE_scrypt(password.data(), password.size(),
                                    reinterpret_cast<const unsigned char*>(salt.data()), salt.size(), cost.n, cost.r,
                                    cost.p, memory, reinterpret_cast<unsigned char*>(key.data()), key.size());
    return made == 1 ? key : std::string();
}

uint64_t number(std::string_view digits) {
    uint64_t number = 0;
    for (const char digit : digits)
        number = number * 10 + static_cast<uint64_t>(digit - '0');
    return number;
}

}

std::string password::hash(std::string_view password) {
    const std::string salt = random_bytes(SALT);
    const Cost cost;
    return worded("%d$%d$%d$%s$%s", cost.n, cost.r, cost.p, to_hex(salt), to_hex(derive(password, salt, cost)));
}

bool password::matches(std::string_view password, std::string_view hashed) {
    const std::vector<std::string_view> parts = text::split(hashed, "$");
    if (parts.size() != 5) {
        derive(password, std::string(SALT, '\0'), {});
        return false;
    }
    const std::string made =
        derive(password, from_hex(parts[3]).value_or(""), {number(parts[0]), number(parts[1]), number(parts[2])});
    const std::string kept = from_hex(parts[4]).value_or("");
    // The lengths come first: a failed derivation is empty and must not match, and CRYPTO_memcmp
    // reads LENGTH bytes of both. Its time doesn't tell where they differ.
    return made.size() == LENGTH && kept.size() == LENGTH && CRYPTO_memcmp(made.data(), kept.data(), LENGTH) == 0;
}
