/*
 * Work waits in one queue for each name, and the threads sleep on `_bell` until there is some.
 * `_door` guards the queues, `_served` and `_closing`, and is let go while work runs.
 */
#include "Server/Frame/side_work.h"

#include <sys/resource.h>
#include <unistd.h>

side_work::side_work(size_t count, Rank rank) : _rank(rank) {
    for (size_t i = 0; i < count; i++)
        _threads.emplace_back([this] { _go_on(); });
}

side_work::~side_work() {
    {
        const std::lock_guard lock(_door);
        _closing = true;
        _waiting.clear();
    }
    _bell.notify_all();
    for (std::thread& thread : _threads)
        thread.join();
}

void side_work::give(const std::string& whose, std::function<void()> work) {
    {
        const std::lock_guard lock(_door);
        _waiting[whose].push_back(std::move(work));
    }
    _bell.notify_one();
}

// Needs `_door` held and something waiting. With a, b and c waiting and a served last, b is next,
// then c, then a again. Emptied queues are erased, so `front` always finds work.
std::function<void()> side_work::_next() {
    auto next = _waiting.upper_bound(_served);
    if (next == _waiting.end())
        next = _waiting.begin();
    _served = next->first;
    std::function<void()> work = std::move(next->second.front());
    next->second.pop_front();
    if (next->second.empty())
        _waiting.erase(next);
    return work;
}

void side_work::_go_on() {
    constexpr int HUMBLE = 10;
    // Of this thread alone.
    if (_rank == Rank::humble)
        setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), HUMBLE);
    std::unique_lock lock(_door);
    while (true) {
        _bell.wait(lock, [this] { return _closing || !_waiting.empty(); });
        if (_closing)
            return;
        const std::function<void()> work = _next();
        lock.unlock();
        work();
        lock.lock();
    }
}
