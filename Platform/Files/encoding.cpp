#include "Platform/Files/encoding.h"

#include <openssl/evp.h>
#include <zlib.h>

#include <cstdint>

namespace {

constexpr std::string_view HEX = "0123456789abcdef";
// Beyond zlib's window size: a gzip header, and no other, is expected.
constexpr int GZIP_WINDOW = 15 + 16;
// A header, an empty block and a trailer.
constexpr size_t SHORTEST_GZIP = 20;
// Deflated data can't unpack to more than this many times its size.
constexpr size_t MOST_GROWTH = 1032;

int hex_value(char digit) {
    if (digit >= 'A' && digit <= 'F')
        digit += 'a' - 'A';
    const size_t value = HEX.find(digit);
    return value == HEX.npos ? -1 : static_cast<int>(value);
}

Bytef* input(std::string_view bytes) {
    return reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
}

// What the last four bytes claim the unpacked size to be.
uint32_t announced_size(std::string_view packed) {
    uint32_t size = 0;
    for (int i = 1; i <= 4; i++)
        size = size << 8 | static_cast<uint8_t>(packed[packed.size() - static_cast<size_t>(i)]);
    return size;
}

}

std::string to_base64(std::string_view bytes) {
    // OpenSSL writes a zero at the end.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), input(bytes), static_cast<int>(bytes.size()));
    text.pop_back();
    return text;
}

std::optional<std::string> from_base64(std::string_view text) {
    const size_t end = text.find_last_not_of('=') + 1;
    const size_t padding = text.size() - end;
    const bool known = text.substr(0, end).find_first_not_of(
                           "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"
                           "0123456789+/") == text.npos;
    if (!known || padding > 2 || text.size() % 4 != 0 || text.size() > INT32_MAX)
        return {};
    std::string bytes(text.size() / 4 * 3, '\0');
    EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()), input(text), static_cast<int>(text.size()));
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string to_hex(std::string_view bytes) {
    std::string digits;
    digits.reserve(bytes.size() * 2);
    for (const char c : bytes) {
        const auto byte = static_cast<uint8_t>(c);
        digits += HEX[byte >> 4];
        digits += HEX[byte & 15];
    }
    return digits;
}

std::optional<std::string> from_hex(std::string_view text) {
    if (text.size() % 2 != 0)
        return {};
    std::string bytes;
    for (size_t i = 0; i < text.size(); i += 2) {
        const int high = hex_value(text[i]), low = hex_value(text[i + 1]);
        if (high < 0 || low < 0)
            return {};
        bytes += static_cast<char>(high << 4 | low);
    }
    return bytes;
}

std::string gzip(std::string_view bytes) {
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP_WINDOW, 8, Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = input(bytes);
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = input(packed);
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

Unpacked gunzip(std::string_view packed, size_t most) {
    using enum Unpacked::Result;
    if (packed.size() > most)
        return {too_large, {}};
    if (packed.size() < SHORTEST_GZIP || !packed.starts_with("\x1f\x8b\x08"))
        return {damaged, {}};
    const size_t size = announced_size(packed);
    if (size > most)
        return {too_large, {}};
    if (size / MOST_GROWTH > packed.size())
        return {damaged, {}};

    z_stream stream{};
    if (inflateInit2(&stream, GZIP_WINDOW) != Z_OK)
        return {damaged, {}};
    // One byte more: data that unpacks to more than it announced must not end well.
    std::string bytes(size + 1, '\0');
    stream.next_in = input(packed);
    stream.avail_in = static_cast<uInt>(packed.size());
    stream.next_out = input(bytes);
    stream.avail_out = static_cast<uInt>(bytes.size());
    const int end = inflate(&stream, Z_FINISH);
    const bool whole = end == Z_STREAM_END && stream.avail_in == 0 && stream.total_out == size;
    inflateEnd(&stream);
    if (!whole)
        return {damaged, {}};
    bytes.resize(size);
    return {ok, std::move(bytes)};
}
