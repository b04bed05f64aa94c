/*
 * Writes a TrueType font into a string. One walk over the signs fills the outlines, their offsets
 * and their widths together; then the tables that need totals follow, and at last the directory
 * goes in front. A sign has no stored number: it is its place in the sorted map plus 1, so all
 * tables must go through the signs in the same order.
 */
#include "Tools/Art/truetype.h"

#include <algorithm>
#include <climits>

namespace {

// Numbers of a font file: the highest byte first.
class Bytes {
public:
    Bytes& u8(unsigned value) {
        text += static_cast<char>(value);
        return *this;
    }
    Bytes& u16(unsigned value) { return u8(value >> 8 & 255).u8(value & 255); }
    // Negative numbers are written as two's complement: -2 becomes ff fe.
    Bytes& i16(int value) { return u16(static_cast<unsigned>(value) & 0xffff); }
    Bytes& u32(uint32_t value) { return u16(value >> 16).u16(value & 0xffff); }
    Bytes& nothing(int count) {
        text.append(static_cast<size_t>(count), '\0');
        return *this;
    }

    std::string text;
};

// Starts inside out, so the first point sets all four sides.
struct Box {
    int left = INT_MAX, bottom = INT_MAX, right = INT_MIN, top = INT_MIN;

    void hold(int x, int y) {
        left = std::min(left, x);
        right = std::max(right, x);
        bottom = std::min(bottom, y);
        top = std::max(top, y);
    }
    Bytes bytes() const { return Bytes().i16(left).i16(bottom).i16(right).i16(top); }
};

// Also widens box to hold the points. A sign without contours, such as a space, gives no bytes and
// leaves box unset; its two offsets are then equal, which means there is nothing to draw.
std::string glyph(const Outline& outline, Box& box) {
    if (outline.contours.empty())
        return {};
    Bytes ends, flags, across, up;
    unsigned count = 0;
    int last_x = 0, last_y = 0;
    for (const auto& contour : outline.contours) {
        for (const OutlinePoint& point : contour) {
            box.hold(point.x, point.y);
            // 1 marks a point on the curve. The other bits stay 0, which promises two bytes for
            // each coordinate.
            flags.u8(point.bends ? 0 : 1);
            // Points are stored as steps from the one before, also across contours: 100, 130, 90
            // becomes 100, 30, -40.
            across.i16(point.x - last_x);
            up.i16(point.y - last_y);
            last_x = point.x;
            last_y = point.y;
            count++;
        }
        // Number of the contour's last point, counted through the whole sign: contours of 4 and 3
        // points give 3 and 6.
        ends.u16(count - 1);
    }
    Bytes made;
    made.u16(static_cast<unsigned>(outline.contours.size()));
    // The format wants this order. The 0 in the middle is the length of the instructions, of which
    // there are none.
    made.text += box.bytes().text + ends.text + Bytes().u16(0).text + flags.text + across.text + up.text;
    return made.text + std::string(made.text.size() % 2, '\0');
}

std::string characters(const std::map<char32_t, Outline>& signs) {
    constexpr unsigned UNICODE[] = {3, 10}, HEAD = 12, GROUP = 12, RUNS = 16;
    Bytes groups;
    uint32_t number = 1;
    // Each character is a run of its own, first and last being the same. Runs must ascend, which
    // the map sees to.
    for (const auto& [character, outline] : signs)
        groups.u32(character).u32(character).u32(number++);
    const auto count = static_cast<uint32_t>(signs.size());
    Bytes table;
    table.u16(0).u16(1).u16(UNICODE[0]).u16(UNICODE[1]).u32(HEAD);
    table.u16(12).u16(0).u32(RUNS + count * GROUP).u32(0).u32(count);
    return table.text + groups.text;
}

// Adds the table up as big-endian 32-bit numbers and lets the sum wrap. Missing bytes at the end
// count as 0, so the sum is the same with the padding added later.
uint32_t sum(const std::string& table) {
    uint32_t total = 0;
    for (size_t i = 0; i < table.size(); i++)
        total += static_cast<uint32_t>(static_cast<uint8_t>(table[i])) << (24 - 8 * (i % 4));
    return total;
}

}

std::string truetype(const Typeface& face) {
    Box all;
    Bytes places, widths;
    std::string glyphs;
    int widest = 0;
    size_t most_points = 0, most_contours = 0;
    // Number 0 stands for what the font lacks, and is empty.
    places.u32(0);
    widths.u16(static_cast<unsigned>(face.em / 2)).i16(0);
    for (const auto& [character, outline] : face.signs) {
        places.u32(static_cast<uint32_t>(glyphs.size()));
        Box box;
        // Must come before the widths, which use the box it fills.
        glyphs += glyph(outline, box);
        if (!outline.contours.empty()) {
            all.hold(box.left, box.bottom);
            all.hold(box.right, box.top);
        }
        // A sign is moved until it begins where this says.
        widths.u16(static_cast<unsigned>(outline.advance)).i16(outline.contours.empty() ? 0 : box.left);
        widest = std::max(widest, outline.advance);
        size_t points = 0;
        for (const auto& contour : outline.contours)
            points += contour.size();
        most_points = std::max(most_points, points);
        most_contours = std::max(most_contours, outline.contours.size());
    }
    // One offset more than there are signs: the length of a sign is the next offset minus its own.
    places.u32(static_cast<uint32_t>(glyphs.size()));
    const auto count = static_cast<unsigned>(face.signs.size() + 1);

    Bytes head, lines, most;
    head.u32(0x10000).u32(0x10000).u32(0).u32(0x5F0F3CF5).u16(3).u16(static_cast<unsigned>(face.em)).nothing(16);
    head.text += all.bytes().text;
    // The 1 says that offsets take 32 bits, as places writes them.
    head.u16(0).u16(8).i16(2).i16(1).i16(0);
    // Depth below the line is negative in the file, so descent is expected as a positive number.
    lines.u32(0x10000).i16(face.ascent).i16(-face.descent).i16(0).u16(static_cast<unsigned>(widest));
    lines.i16(all.left).i16(0).i16(all.right).i16(1).nothing(14).u16(count);
    most.u32(0x10000).u16(count).u16(static_cast<unsigned>(most_points)).u16(static_cast<unsigned>(most_contours));
    most.u16(0).u16(0).u16(2).nothing(14);

    // In the order of their names.
    const std::pair<const char*, std::string> tables[] = {{"cmap", characters(face.signs)},
                                                          {"glyf", glyphs},
                                                          {"head", head.text},
                                                          {"hhea", lines.text},
                                                          {"hmtx", widths.text},
                                                          {"loca", places.text},
                                                          {"maxp", most.text}};
    constexpr unsigned COUNT = std::size(tables), START = 12 + COUNT * 16;
    Bytes file;
    // 64, 2 and the difference help a binary search: 4 is the largest power of two within 7
    // tables, 4 * 16 = 64 and 2 its exponent. They hold for 4 to 7 tables and have to change with
    // an eighth.
    file.u32(0x10000).u16(COUNT).u16(64).u16(2).u16(COUNT * 16 - 64);
    std::string content;
    for (const auto& [name, table] : tables) {
        file.text += name;
        file.u32(sum(table))
            .u32(static_cast<uint32_t>(START + content.size()))
            .u32(static_cast<uint32_t>(table.size()));
        // Zeros let the next table begin at a multiple of 4; the length in the directory leaves
        // them out. A table of 10 bytes gets 2.
        content += table + std::string((4 - table.size() % 4) % 4, '\0');
    }
    return file.text + content;
}
