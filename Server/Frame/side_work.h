// side_work.h
// A few threads for what would hold the server's loop up. Those who have given work take turns, however much of it each
// has given.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class side_work {
public:
    // The loop, which everybody waits for, goes before humble threads.
    enum class Rank { humble, equal };
    explicit side_work(size_t count, Rank rank = Rank::humble);
    // Finishes what has begun and forgets the rest.
    ~side_work();

    // The work touches only what it owns. `whose` names who wants it.
    void give(const std::string& whose, std::function<void()> work);

private:
    void _go_on();
    std::function<void()> _next();

    const Rank _rank;
    std::mutex _door;
    std::condition_variable _bell;
    std::map<std::string, std::deque<std::function<void()>>> _waiting;
    // Whose turn was the last.
    std::string _served;
    bool _closing = false;
    std::vector<std::thread> _threads;
};
