// digest.h
// Digests and signatures. Those of big files take long: `co_await work(sha256_of_file, path)`.
#pragma once
#include <string>
#include <string_view>

// 64 lower-case hexadecimal digits.
std::string sha256(std::string_view bytes);
// Read piece by piece; empty when the file can't be read. Paths as in `user_files`.
std::string sha256_of_file(const std::string& path);

// Whether `signature` (RSASSA-PKCS1-v1_5 with SHA-256) of `bytes` was made with the key whose public half is `pem`.
bool is_signed(std::string_view bytes, std::string_view signature, std::string_view pem);

// For whoever publishes: a new private key, its public half, and a signature that `is_signed` accepts. Empty when the
// key makes no sense.
std::string new_private_key();
std::string public_half(std::string_view private_pem);
std::string sign(std::string_view bytes, std::string_view private_pem);
