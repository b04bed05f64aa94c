// told_server.h
// A server that says what the test tells it to, in the test's own loop.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Platform/Core/clock.h"
#include "Platform/Core/json.h"
#include "Platform/Network/http_server.h"
#include "Platform/Scene/tree.h"
#include "Tests/patience.h"

class ToldServer {
public:
    ToldServer() { server.listen("127.0.0.1", 0); }
    ~ToldServer() { Clock::let_go(); }

    std::string address() const { return "http://127.0.0.1:" + std::to_string(server.port()); }

    // Frames of the client until it holds, for some seconds at most. Time stands still meanwhile.
    bool until(const std::function<bool()>& holds) {
        Clock::hold();
        const Patience patience(20);
        while (!holds()) {
            if (patience.over())
                return false;
            tree().frame();
            server.poll();
            Patience::rest(0.0001);
        }
        return true;
    }
    void pass(double seconds) {
        Clock::move(seconds);
        tree().frame();
    }

    // What was asked, in order, and how the next questions are answered; the last answer holds for all that follow.
    std::vector<HttpCall> heard;
    std::vector<std::function<void(const HttpReply&)>> answers;
    static std::function<void(const HttpReply&)> say(std::string body, int status = 200) {
        return [body = std::move(body), status](const HttpReply& reply) { reply.send(status, body); };
    }
    static void cut(const HttpReply& reply) { reply.cut(); }

    HttpServer server{[this](HttpCall call, HttpReply reply) {
        heard.push_back(std::move(call));
        if (answers.empty())
            return;
        const auto answer = answers.front();
        if (answers.size() > 1)
            answers.erase(answers.begin());
        answer(reply);
    }};
};
