/*
 * Turns numbers into text and fills patterns with them. Whole numbers are written from their
 * magnitude and get their sign afterwards; decimals are rounded as a scaled whole number, into
 * which the point is then set. The pattern's `%f` uses the same rounding, so a number looks alike
 * in both ways.
 */
#include "Platform/Core/format.h"

#include <charconv>
#include <cmath>
#include <cstdlib>

#include "Platform/Core/number.h"

namespace {

// 32 characters are enough for the bases used here: a 64-bit number has up to 20 decimal or 16
// hexadecimal digits.
std::string digits_of(uint64_t number, int base = 10) {
    char digits[32];
    return {digits, std::to_chars(digits, digits + sizeof digits, number, base).ptr};
}

// Negated as unsigned, because the smallest int64_t has no positive counterpart and would
// overflow.
uint64_t magnitude(int64_t number) {
    return number < 0 ? 0 - static_cast<uint64_t>(number) : static_cast<uint64_t>(number);
}

}

format_detail::Argument::Argument(double number) : kind(Kind::real), whole(cut(number)), real(number) {}

std::string fixed(double number, int decimals) {
    if (!std::isfinite(number))
        return "0";
    double factor = 1;
    for (int i = 0; i < decimals; i++)
        factor *= 10;
    const double scaled = std::abs(number) * factor;
    // Beyond this a double has no halves left to round.
    if (scaled >= 4503599627370496.0) {
        char digits[400];
        return {digits, std::to_chars(digits, digits + sizeof digits, number, std::chars_format::fixed, decimals).ptr};
    }
    // 0.145 * 100 is a hair below 14.5: what people wrote as a half counts as one.
    const auto whole = static_cast<uint64_t>(std::floor(scaled + 0.5 + scaled * 4e-16));
    std::string digits = digits_of(whole);
    // There must be a digit before the point: 0.05 with two decimals is the whole number 5, filled
    // up to "005" and then split into "0.05".
    if (digits.size() <= static_cast<size_t>(decimals))
        digits.insert(0, static_cast<size_t>(decimals) + 1 - digits.size(), '0');
    if (decimals > 0)
        digits.insert(digits.size() - static_cast<size_t>(decimals), ".");
    // What rounds to zero loses its sign: -0.001 with two decimals is "0.00".
    return number < 0 && whole > 0 ? "-" + digits : digits;
}

std::string short_decimals(double number, int most) {
    std::string text = fixed(number, most);
    if (text.find('.') == std::string::npos)
        return text;
    // Reached only with a point in the text, so the zeros of "100" stay. "3.00" becomes "3." and
    // then "3".
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.')
        text.pop_back();
    return text;
}

std::string plain(double number) {
    if (!std::isfinite(number))
        return "0";
    char digits[400];
    return {digits, std::to_chars(digits, digits + sizeof digits, number, std::chars_format::fixed).ptr};
}

std::string grouped(int64_t number, std::string_view separator) {
    std::string digits = digits_of(magnitude(number));
    // Goes from right to left, so an insertion doesn't shift the places still to come: 1234567
    // becomes "1234 567", then "1 234 567".
    for (size_t i = digits.size(); i > 3; i -= 3)
        digits.insert(i - 3, separator);
    return number < 0 ? "-" + digits : digits;
}

std::string format_detail::put_together(std::string_view pattern, std::span<const Argument> arguments) {
    std::string result;
    // Nothing here checks the number or kinds of arguments; it relies on Pattern having compared
    // them with the pattern while compiling.
    const Argument* next = arguments.data();
    for (size_t i = 0; i < pattern.size(); i++) {
        if (pattern[i] != '%') {
            result += pattern[i];
            continue;
        }
        if (pattern[++i] == '%') {
            result += '%';
            continue;
        }
        const bool plus = pattern[i] == '+';
        if (plus)
            i++;
        // The zero is noted but not skipped: the loop below reads it as a leading digit of the
        // width, where it changes nothing.
        const bool zeros = pattern[i] == '0';
        size_t width = 0;
        while (pattern[i] >= '0' && pattern[i] <= '9')
            width = width * 10 + static_cast<size_t>(pattern[i++] - '0');
        int decimals = 6;
        if (pattern[i] == '.')
            for (decimals = 0, i++; pattern[i] >= '0' && pattern[i] <= '9'; i++)
                decimals = decimals * 10 + pattern[i] - '0';

        const Argument& argument = *next++;
        std::string shown;
        bool negative = false;
        if (pattern[i] == 's') {
            shown = argument.text;
        } else if (pattern[i] == 'x') {
            // Negative numbers appear as their unsigned 64 bits: -1 is sixteen times "f".
            shown = digits_of(static_cast<uint64_t>(argument.whole), 16);
        } else if (pattern[i] == 'f') {
            shown = fixed(argument.real, decimals);
            negative = shown.starts_with('-');
            shown.erase(0, negative);
        } else {
            negative = argument.whole < 0;
            shown = digits_of(magnitude(argument.whole));
        }
        const std::string_view sign = negative ? "-" : plus ? "+" : "";
        const size_t size = shown.size() + sign.size();
        const size_t room = width > size ? width - size : 0;
        // Spaces go before the sign and zeros after it, which is why the sign was kept apart: -42
        // is "  -42" for `%5d` and "-0042" for `%05d`.
        result.append(zeros ? 0 : room, ' ').append(sign).append(zeros ? room : 0, '0').append(shown);
    }
    return result;
}
