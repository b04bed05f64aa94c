#include "Platform/Files/encoding.h"

#include <gtest/gtest.h>

#include "Platform/Files/archive.h"
#include "Platform/Files/digest.h"
#include "Tests/user_folder.h"

namespace {

// The public half of a key made for this test, and what the other half made of "level 12".
constexpr std::string_view KEY = R"(-----BEGIN PUBLIC KEY-----
MIGfMA0GCSqGSIb3DQEBAQUAA4GNADCBiQKBgQCZqvlLouqVSYcDd9FhRmjb0Okw
KrOVhF6j9qt5uGNvmFQSv3WvBwo5zig1IachdBYHtxlI2CkGi2puGrq8EbMjBlFV
9NvPs2i/kWizUHvLOmu9ybIB5XSEiMN/7urHmjILe4Mi4jodB45FrHQ8oifRNTBE
KXbGs/VY+ES09eJr9QIDAQAB
-----END PUBLIC KEY-----
)";
constexpr std::string_view SIGNATURE =
    "EfpvTWgHJKXoA4QnECxIJgdhhXFRuha2oSmXbqBpBhuXOWax3zKsM2iefHg166wRhUzswfgSr63pcqrWkBgWS4M3bUnbmg8Xy0E69lbdXmf/"
    "3CbfkCy9u7RSA0zK2qrCIzwSAxhtzVfdnYPcPmsMFX5HBOLsDR2/CyUVmtgAntw=";

}

TEST(encoding, base64_and_hex_take_only_their_own) {
    for (const char* plain : {"", "a", "ab", "abc", "\xff\xfe\xfd\x01"}) {
        EXPECT_EQ(from_base64(to_base64(plain)), plain);
        EXPECT_EQ(from_hex(to_hex(plain)), plain);
    }
    for (const char* bad : {"YQ", "YQ=", "Y===", "YQ==YQ==", "YQ ==", "Y-==", "YWJj\n"})
        EXPECT_FALSE(from_base64(bad)) << bad;
    for (const char* bad : {"a", "0g", "0x", "+1"})
        EXPECT_FALSE(from_hex(bad)) << bad;
}

TEST(gunzip, never_makes_more_than_allowed) {
    using enum Unpacked::Result;
    const std::string text(1000, 'a');
    const std::string good = gzip(text);
    // The trailer claims 10 bytes, the data holds 1000.
    std::string liar = good;
    liar.replace(liar.size() - 4, 4, std::string("\x0a\0\0\0", 4));
    std::string altered = good;
    altered[12] ^= 8;

    struct Case {
        const char* name;
        std::string packed;
        size_t most;
        Unpacked::Result result;
    };
    const Case cases[] = {
        {"exact", good, 1000, ok},
        {"nothing in it", gzip(""), 20, ok},
        {"one too many", good, 999, too_large},
        {"packed too long", std::string(30, 'x'), 29, too_large},
        {"bomb", gzip(std::string(8 << 20, '\0')), 1 << 20, too_large},
        {"false size", liar, 1000, damaged},
        {"altered", altered, 1000, damaged},
        {"cut short", good.substr(0, good.size() - 5), 1u << 31, damaged},
        {"two in one", good + good, 1000, damaged},
        {"19 bytes", gzip("").substr(0, 19), 1000, damaged},
        {"not packed", text, 1000, damaged},
    };
    for (const Case& c : cases) {
        const Unpacked unpacked = gunzip(c.packed, c.most);
        EXPECT_EQ(unpacked.result, c.result) << c.name;
        EXPECT_EQ(unpacked.bytes.empty(), c.result != ok || c.most == 20) << c.name;
    }
    EXPECT_EQ(gunzip(good, 1000).bytes, text);
}

TEST(archive, refuses_what_is_false_or_too_large) {
    const UserFolder folder;
    ASSERT_TRUE(write_archive("pack.zip", {{"items.json", "{}"}, {"zeros", std::string(1 << 20, '\0')}}));
    const auto pack = Archive::open("pack.zip");
    ASSERT_TRUE(pack);
    EXPECT_EQ(pack->names(), (std::vector<std::string>{"items.json", "zeros"}));
    EXPECT_EQ(pack->read("items.json", 2), "{}");
    EXPECT_FALSE(pack->read("items.json", 1));
    EXPECT_FALSE(pack->read("Items.json", 100));
    EXPECT_FALSE(pack->read("zeros", (1 << 20) - 1));

    std::string bytes = *user_files::read("pack.zip");
    bytes[bytes.find("{}")] = '[';
    user_files::write("altered.zip", bytes);
    const auto altered = Archive::open("altered.zip");
    EXPECT_FALSE(altered && altered->read("items.json", 100));

    user_files::write("cut.zip", bytes.substr(0, bytes.size() - 30));
    for (const char* path : {"cut.zip", "none.zip", "."})
        EXPECT_FALSE(Archive::open(path)) << path;
}

TEST(digest, of_bytes_and_files) {
    const UserFolder folder;
    EXPECT_EQ(sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    const std::string large(600'000, 'x');
    user_files::write("large", large);
    EXPECT_EQ(sha256_of_file("large"), sha256(large));
    EXPECT_EQ(sha256_of_file("none"), "");
    EXPECT_EQ(sha256_of_file("."), "");
}

TEST(digest, a_signature_holds_for_its_bytes_and_key_only) {
    const std::string signature = from_base64(SIGNATURE).value_or("");
    EXPECT_TRUE(is_signed("level 12", signature, KEY));
    EXPECT_FALSE(is_signed("level 13", signature, KEY));
    EXPECT_FALSE(is_signed("level 12", signature.substr(1), KEY));
    EXPECT_FALSE(is_signed("level 12", "", KEY));
    EXPECT_FALSE(is_signed("level 12", signature, KEY.substr(0, 100)));
}
