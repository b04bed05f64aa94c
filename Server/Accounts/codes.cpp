#include "Server/Accounts/codes.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "Platform/Core/format.h"
#include "Platform/Core/json.h"
#include "Platform/Core/random.h"
#include "Platform/Core/text.h"
#include "Platform/Files/digest.h"
#include "Platform/Files/user_files.h"

namespace {

constexpr double VALID_FOR = 10 * 60;
constexpr double PAUSE = 60;
constexpr int64_t MOST_AN_HOUR = 5;
constexpr int64_t MOST_WRONG = 5;
// Over all codes for one purpose to an address; then that is closed for a day. Whoever plays with a stranger's
// forgotten password closes nothing else to him.
constexpr int64_t MOST_WRONG_A_DAY = 15;
constexpr double HOUR = 3600;
constexpr double DAY = 24 * HOUR;

struct Subject {
    std::string_view purpose;
    const char* text;
};
constexpr Subject SUBJECTS[] = {
    {"register", "Код для регистрации"},
    {"reset", "Код для нового пароля"},
    {"verify_email", "Код для подтверждения почты"},
    {"change_email", "Код для новой почты"},
    {"change_password", "Код для смены пароля"},
    {"delete_account", "Код для удаления аккаунта"},
};

std::string six_digits() {
    // Whole multiples of a million below 2^32, so that each code is equally likely.
    constexpr uint32_t END = 4294000000u;
    while (true) {
        uint32_t number = 0;
        for (const char byte : random_bytes(4))
            number = number << 8 | static_cast<uint8_t>(byte);
        if (number < END)
            return worded("%06d", number % 1000000);
    }
}

std::string digest(std::string_view request, std::string_view code) {
    return sha256(std::string(request) + ":" + std::string(code));
}

constexpr const char* TO = "Кому: ";

std::string mail_folder(const game& all) {
    return all.settings.data + "/mail/";
}

// Letters lie in the data folder, the newest last. Their names tell when they were written, and nothing else.
void mail(game& all, std::string_view to, std::string_view subject, std::string_view text) {
    const std::string letter = TO + worded("%s\nТема: %s\n\n%s\n", to, subject, text);
    user_files::write(mail_folder(all) + worded("%d-%s.txt", all.now() * 1000, random_hex(4)), letter);
    if (all.settings.shows_mail)
        std::fprintf(stderr, "\n%s\n", letter.c_str());
}

bool is_locked(game& all, std::string_view email, std::string_view purpose) {
    return all.kept
               .row("SELECT sum(wrong) AS wrong FROM codes WHERE email_key = ? AND purpose = ? AND sent_at > ?",
                    {text::lower(email), purpose, all.now() - DAY})["wrong"]
               .whole() >= MOST_WRONG_A_DAY;
}

std::string refusal_to_send(game& all, const codes::Letter& letter) {
    const Value earlier = all.kept.rows("SELECT sent_at FROM codes WHERE email_key = ? AND purpose = ? AND sent_at > ?",
                                        {text::lower(letter.email), letter.purpose, all.now() - HOUR});
    if (is_locked(all, letter.email, letter.purpose))
        return "code_locked";
    for (const Value& row : earlier.items())
        if (row["sent_at"].real() > all.now() - PAUSE)
            return "code_cooldown";
    return static_cast<int64_t>(earlier.size()) >= MOST_AN_HOUR ? "too_many_codes" : "";
}

// Somebody may have named an address that is nobody's, or no address at all.
bool has_reader(const Value& row) {
    return row["purpose"].view() == "register" || !row["account"].is_null();
}

}

std::string codes::masked(std::string_view email) {
    const size_t at = email.find('@');
    return std::string(text::first(email, 1)) + "***" + std::string(email.substr(std::min(at, email.size())));
}

codes::Sent codes::send(game& all, const Letter& letter) {
    const std::string request = random_hex(16);
    const std::string code = six_digits();
    if (const std::string error = refusal_to_send(all, letter); !error.empty())
        return {error, ""};
    all.kept.change(
        "INSERT INTO codes (request, purpose, account, email, email_key, code, given, sent_at) "
        "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
        {request, letter.purpose, letter.account ? Value(letter.account) : Value(), letter.email,
         text::lower(letter.email), digest(request, code), json::write(letter.given), all.now()});
    if (letter.is_known)
        mail(all, letter.email, std::ranges::find(SUBJECTS, letter.purpose, &Subject::purpose)->text,
             worded("Ваш код: %s\nОн действует 10 минут. Если вы его не просили, ничего не делайте.", code));
    return {"", request};
}

codes::Checked codes::check(game& all, std::string_view purpose, std::string_view request, std::string_view code) {
    const Value row = all.kept.row("SELECT * FROM codes WHERE request = ? AND purpose = ?", {request, purpose});
    if (row.is_null())
        return {"code_wrong", {}};
    if (is_locked(all, row["email"].view(), purpose))
        return {"code_locked", {}};
    const bool is_right = row["code"] == digest(request, text::trim(code));
    const Letter letter = {purpose, row["email"].text(), row["account"].whole(),
                           json::read(row["given"].view()).value_or(Value())};
    if (row["used"].whole())
        return {"code_invalid", is_right ? letter : Letter()};
    if (row["wrong"].whole() >= MOST_WRONG)
        return {"code_attempts", {}};
    if (row["sent_at"].real() < all.now() - VALID_FOR)
        return {"code_expired", {}};
    if (!is_right) {
        all.kept.change("UPDATE codes SET wrong = wrong + 1 WHERE request = ?", {request});
        if (is_locked(all, row["email"].view(), purpose) && has_reader(row))
            mail(all, row["email"].view(), "Слишком много неверных кодов",
                 worded("Кто-то вводил неверные коды: «%s». На 24 часа это действие закрыто, остальные работают.",
                        std::ranges::find(SUBJECTS, purpose, &Subject::purpose)->text));
        return {"code_wrong", {}};
    }
    all.kept.change("UPDATE codes SET used = 1 WHERE request = ?", {request});
    return {"", letter};
}

codes::Sent codes::resend(game& all, std::string_view request, Letter& letter) {
    const Value row = all.kept.row("SELECT * FROM codes WHERE request = ? AND used = 0", {request});
    if (row.is_null())
        return {"code_invalid", ""};
    const auto* subject = std::ranges::find(SUBJECTS, row["purpose"].view(), &Subject::purpose);
    letter = {subject->purpose, row["email"].text(), row["account"].whole(),
              json::read(row["given"].view()).value_or(Value()), has_reader(row)};
    const Sent sent = send(all, letter);
    if (sent.error.empty())
        all.kept.change("UPDATE codes SET used = 1 WHERE request = ?", {request});
    return sent;
}

void codes::burn_old_letters(game& all) {
    for (const std::string& letter : user_files::list(mail_folder(all))) {
        if (std::atoll(letter.c_str()) > (all.now() - DAY) * 1000)
            break;
        user_files::remove(mail_folder(all) + letter);
    }
}

void codes::burn_letters(game& all, std::string_view email) {
    const std::string address = text::lower(TO + std::string(email) + "\n");
    for (const std::string& letter : user_files::list(mail_folder(all)))
        if (text::lower(user_files::read(mail_folder(all) + letter).value_or("")).starts_with(address))
            user_files::remove(mail_folder(all) + letter);
}
