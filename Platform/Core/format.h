// format.h
// Texts put together from a pattern that stands in the code: `worded("%d из %s", taken, name)`.
//
// `%d` whole number (a real is cut toward zero), `%s` text, `%x` hexadecimal, `%.2f` decimals with a point whatever
// the language, halves away from zero; `%5d`, `%02d`, `%+d` and `%%` as usual. Kinds are checked by the compiler.
#pragma once
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

// A number as players read it: no fraction for whole reals, else the shortest decimals.
std::string plain(double number);
// Decimals fixed, zeros at the end cut: (2.50, 2) gives "2.5".
std::string short_decimals(double number, int most);
std::string fixed(double number, int decimals);
// Groups of three: "12 500".
std::string grouped(int64_t number, std::string_view separator = " ");

namespace format_detail {

struct Argument {
    enum class Kind { whole, real, text } kind;
    int64_t whole = 0;
    double real = 0;
    std::string_view text = {};

    template <std::integral Whole>
    Argument(Whole number)
        : kind(Kind::whole), whole(static_cast<int64_t>(number)), real(static_cast<double>(number)) {}
    Argument(double number);
    Argument(std::string_view shown) : kind(Kind::text), text(shown) {}
    Argument(const std::string& shown) : kind(Kind::text), text(shown) {}
    Argument(const char* shown) : kind(Kind::text), text(shown) {}
};

template <class Given>
constexpr bool IS_NUMBER = std::is_arithmetic_v<std::remove_cvref_t<Given>>;

// Not constexpr on purpose: reaching it stops the compiler with its name.
void pattern_and_arguments_differ();

template <class... Given>
struct Pattern {
    std::string_view text;

    template <size_t Size>
    consteval Pattern(const char (&pattern)[Size]) : text(pattern, Size - 1) {
        constexpr bool numbers[] = {IS_NUMBER<Given>..., false};
        size_t used = 0;
        for (size_t i = 0; i < text.size(); i++) {
            if (text[i] != '%')
                continue;
            i++;
            if (i < text.size() && text[i] == '%')
                continue;
            while (i < text.size() && (text[i] == '+' || text[i] == '.' || (text[i] >= '0' && text[i] <= '9')))
                i++;
            if (i >= text.size() || used >= sizeof...(Given))
                pattern_and_arguments_differ();
            const char kind = text[i];
            const bool wants_number = kind == 'd' || kind == 'f' || kind == 'x';
            if ((!wants_number && kind != 's') || (wants_number != numbers[used]))
                pattern_and_arguments_differ();
            used++;
        }
        if (used != sizeof...(Given))
            pattern_and_arguments_differ();
    }
};

std::string put_together(std::string_view pattern, std::span<const Argument> arguments);

}

template <class... Given>
std::string worded(format_detail::Pattern<std::type_identity_t<Given>...> pattern, const Given&... given) {
    const format_detail::Argument arguments[] = {given..., 0};
    return format_detail::put_together(pattern.text, {arguments, sizeof...(given)});
}
