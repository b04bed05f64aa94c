// side_work.h
// A few threads for what would hold the server's loop up.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

class side_work {
public:
    explicit side_work(size_t count);
    // Finishes what has begun and forgets the rest.
    ~side_work();

    // The work touches only what it owns.
    void give(std::function<void()> work);

private:
    void _go_on();

    std::mutex _door;
    std::condition_variable _bell;
    std::deque<std::function<void()>> _waiting;
    bool _closing = false;
    std::vector<std::thread> _threads;
};
