/*
 * Runs labours on a few background threads that start on demand. `begin` queues a labour; a thread
 * takes the oldest, performs it and sets `done`, which the waiting side reads. The pool's `_mutex`
 * guards the queue, the threads and the counts, but isn't held while a labour runs.
 */
#include "Platform/Scene/work.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "Platform/Files/digest.h"

namespace {

class Pool {
public:
    // Drops what still waits, but a labour already running is finished first, as `join` waits for
    // it.
    ~Pool() {
        {
            const std::lock_guard lock(_mutex);
            _waiting.clear();
            _closing = true;
        }
        _wake.notify_all();
        for (std::thread& thread : _threads)
            thread.join();
    }

    void add(std::shared_ptr<Labour> labour) {
        const std::lock_guard lock(_mutex);
        _waiting.push_back(std::move(labour));
        // One core is left to the frame.
        const size_t most = std::clamp(std::thread::hardware_concurrency(), 2u, 5u) - 1;
        // Between one and four threads: 8 cores give 4, an unknown count of 0 gives 1. Another
        // starts only when more labours wait than threads are idle.
        if (_idle < _waiting.size() && _threads.size() < most)
            _threads.emplace_back([this] { _perform(); });
        _wake.notify_one();
    }

    bool busy() {
        const std::lock_guard lock(_mutex);
        return !_waiting.empty() || _idle < _threads.size();
    }

private:
    void _perform() {
        std::unique_lock lock(_mutex);
        for (;;) {
            ++_idle;
            _wake.wait(lock, [this] { return _closing || !_waiting.empty(); });
            --_idle;
            if (_closing)
                return;
            std::shared_ptr<Labour> labour = std::move(_waiting.front());
            _waiting.pop_front();
            lock.unlock();
            // Alone with it: nobody waits for the result any more.
            if (labour.use_count() > 1) {
                labour->perform();
                // The release pairs with the acquire in `_over`: whoever sees `done` also sees the
                // whole result.
                labour->done.store(true, std::memory_order_release);
            }
            // Let go before locking, so that freeing large arguments doesn't hold up the others.
            labour.reset();
            lock.lock();
        }
    }

    std::mutex _mutex;
    std::condition_variable _wake;
    std::deque<std::shared_ptr<Labour>> _waiting;
    std::vector<std::thread> _threads;
    size_t _idle = 0;
    bool _closing = false;
};

}

namespace {

Pool& pool() {
    // Whatever was made first goes last: what digests lean on must outlive the threads that make some.
    static const std::string first = sha256({});
    static Pool one;
    return one;
}

}

void Labour::begin(std::shared_ptr<Labour> labour) {
    pool().add(std::move(labour));
}

bool Labour::any() {
    return pool().busy();
}
