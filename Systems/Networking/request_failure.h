// request_failure.h
// Why a request came to nothing, for the page that asked and for the player. Whoever has to decide what follows decides
// by its kind, never by the text.
#pragma once
#include <string>
#include <string_view>

struct request_failure {
    enum class Kind {
        // The server said no, or gave an answer that this client can't use.
        refused,
        // It never left: something else was under way, or there was no way out. Nothing has happened.
        not_sent,
        // No answer came, or the server is in trouble. It may have been carried out, or not.
        lost,
        // The server took nothing, since commands come too fast.
        slow_down,
        // The server is stopped for a while, and takes nothing.
        stopped,
    };

    // What the player reads.
    std::string message;
    Kind kind = Kind::refused;
    // The number that came with the request; 0 when nobody asked.
    int request = 0;
    // The server's error code, if it gave one.
    std::string code = {};

    // The very same request may yet be carried out: whoever has numbered it keeps it, to send it again.
    bool retryable() const { return kind != Kind::refused; }
    // Over in a moment: what is sent again and again goes on as if nothing had been said.
    bool passing() const { return retryable() && kind != Kind::stopped; }
    // The kind in a word; empty for a plain refusal.
    std::string_view word() const {
        constexpr std::string_view WORDS[] = {"", "not_sent", "transport", "slow_down", ""};
        return WORDS[static_cast<int>(kind)];
    }
    // For a log.
    std::string reason() const { return code.empty() ? std::string(word()) : code; }
};
