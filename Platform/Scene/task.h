// task.h
// Work that goes on over many frames, written as one function:
//
//     Task<> casino_view::replay(Value rounds) {
//         for (const Value& round : rounds.items()) {
//             drop(round);
//             co_await seconds(0.4);
//         }
//     }
//     …
//     run(&casino_view::replay, this, rounds);
//
// A task belongs to the node whose `run` started it. Its first part runs at once; after each `co_await` it goes on only
// in its own stage of the frame, while its node runs. When the node is closing it is destroyed where it waits. `run`
// keeps copies of the function and its arguments, so captures and references to arguments stay good.
//
// It can wait for `frames(1)`, `seconds(0.5)`, `next(signal)`, `work(function, arguments…)` ("work.h"), a tween, and
// for another task: one that it calls itself (`co_await replay(rounds)`) or one that a node has started.
#pragma once
#include <concepts>
#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <optional>
#include <tuple>
#include <type_traits>
#include <utility>

#include "Platform/Scene/activity.h"
#include "Platform/Scene/node.h"

// Something to wait for. It may be made before it is waited for, so as to miss nothing:
//     auto answer = next(service->response);
//     service->ask();
//     auto reply = co_await answer;
class Wait {
public:
    Wait() = default;
    Wait(const Wait&) = delete;
    Wait& operator=(const Wait&) = delete;

protected:
    ~Wait() = default;

private:
    friend class TaskRun;
    // Asked once a frame.
    virtual bool _over() = 0;
};

// A started task, with the tasks that it calls.
class TaskRun : public Activity {
public:
    using Activity::Activity;

    // Runs the first part; what is left belongs to the node's tree.
    static void start(std::shared_ptr<TaskRun> run);
    void wait(Wait* wait, std::coroutine_handle<> task) {
        _wait = wait;
        _next = task;
    }
    // Goes on there; nowhere when the first task has returned.
    void jump(std::coroutine_handle<> task) { _next = task; }

protected:
    void _let_go() override;

private:
    virtual std::coroutine_handle<> _begin() = 0;
    void _go_on() override;
    void _proceed();

    std::coroutine_handle<> _first;
    std::coroutine_handle<> _next;
    Wait* _wait = nullptr;
};

template <class Result>
class TaskRunFor : public TaskRun {
public:
    using TaskRun::TaskRun;
    std::optional<Result> result;
};
template <>
class TaskRunFor<void> : public TaskRun {
public:
    using TaskRun::TaskRun;
};

// What `run` gives back. Waiting for it gives the result, empty if the task was ended before it was done.
template <class Result = void>
class Running : public Handle {
public:
    Running() = default;

private:
    friend class Node;
    template <class Awaited>
    friend class Outcome;
    explicit Running(std::shared_ptr<TaskRunFor<Result>> run) : Handle(std::move(run)) {}
};

// Waits for the end of a tween, or of a task without a result; false if it was ended before it was done.
class Ending : public Wait {
public:
    explicit Ending(const Handle& handle) : _activity(handle._activity) {}
    bool result() const { return _activity && _activity->finished(); }

private:
    bool _over() override { return !_activity || _activity->over(); }
    std::shared_ptr<Activity> _activity;
};

template <class Result>
class Outcome : public Wait {
public:
    explicit Outcome(const Running<Result>& running)
        : _run(std::static_pointer_cast<TaskRunFor<Result>>(running._activity)) {}
    std::optional<Result> result() const { return _run ? _run->result : std::nullopt; }

private:
    bool _over() override { return !_run || _run->over(); }
    std::shared_ptr<TaskRunFor<Result>> _run;
};

// A task that stands still until the wait is over.
template <class Kind>
struct Pause {
    Kind wait;

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> task) noexcept {
        task.promise().run->wait(&wait, task);
    }
    auto await_resume() { return wait.result(); }
};

template <class Result = void>
class Task;
// A task called by a task: runs as a part of it.
template <class Result>
class Call;

class TaskPromise {
public:
    TaskRun* run = nullptr;
    std::coroutine_handle<> caller;

    std::suspend_always initial_suspend() const noexcept { return {}; }
    auto final_suspend() const noexcept {
        struct Return {
            bool await_ready() const noexcept { return false; }
            void await_suspend(std::coroutine_handle<>) const noexcept { promise->run->jump(promise->caller); }
            void await_resume() const noexcept {}
            const TaskPromise* promise;
        };
        return Return{this};
    }
    void unhandled_exception() const noexcept { std::terminate(); }

    template <class Result>
    Call<Result> await_transform(Task<Result> task) const {
        return Call<Result>(task.take());
    }
    // The formatter takes the condition for a type.
    // clang-format off
    template <class Kind>
        requires(std::derived_from<std::remove_cvref_t<Kind>, Wait>)
    Pause<std::remove_cvref_t<Kind>&> await_transform(Kind&& wait) const {
        return {wait};
    }
    template <class Result>
        requires(!std::is_void_v<Result>)
    Pause<Outcome<Result>> await_transform(const Running<Result>& running) const {
        return {Outcome<Result>(running)};
    }
    // clang-format on
    Pause<Ending> await_transform(const Handle& handle) const { return {Ending(handle)}; }
};

template <class Result>
class TaskPromiseFor : public TaskPromise {
public:
    std::optional<Result>* result = nullptr;
    void return_value(Result value) { result->emplace(std::move(value)); }
};
template <>
class TaskPromiseFor<void> : public TaskPromise {
public:
    void return_void() const noexcept {}
};

// What a task function returns. It can only be started by `run`, or called with `co_await` on the spot.
template <class Result>
class [[nodiscard]] Task {
public:
    using Type = Result;
    struct promise_type : TaskPromiseFor<Result> {
        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
    };

    Task(const Task&) = delete;
    Task& operator=(const Task&) = delete;
    ~Task() {
        if (_task)
            _task.destroy();
    }

    std::coroutine_handle<promise_type> take() { return std::exchange(_task, nullptr); }

private:
    explicit Task(std::coroutine_handle<promise_type> task) : _task(task) {}

    std::coroutine_handle<promise_type> _task;
};

template <class Result>
class Call {
public:
    explicit Call(std::coroutine_handle<typename Task<Result>::promise_type> task) : _task(task) {}
    Call(const Call&) = delete;
    ~Call() { _task.destroy(); }

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> caller) {
        _task.promise().run = caller.promise().run;
        _task.promise().caller = caller;
        if constexpr (!std::is_void_v<Result>)
            _task.promise().result = &_result;
        caller.promise().run->jump(_task);
    }
    Result await_resume() {
        if constexpr (!std::is_void_v<Result>)
            return std::move(*_result);
    }

private:
    std::coroutine_handle<typename Task<Result>::promise_type> _task;
    std::conditional_t<std::is_void_v<Result>, char, std::optional<Result>> _result{};
};

// A started task with its copies of the function and the arguments.
template <class Result, class Function, class... Arguments>
class TaskRunOf final : public TaskRunFor<Result> {
public:
    TaskRunOf(Node* owner, Function function, Arguments... arguments)
        : TaskRunFor<Result>(owner), _call(std::in_place, std::move(function), std::move(arguments)...) {}

private:
    std::coroutine_handle<> _begin() override {
        auto task = std::apply([](auto&... parts) { return std::invoke(parts...).take(); }, *_call);
        task.promise().run = this;
        if constexpr (!std::is_void_v<Result>)
            task.promise().result = &this->result;
        return task;
    }
    void _let_go() override {
        TaskRun::_let_go();
        _call.reset();
    }

    std::optional<std::tuple<Function, Arguments...>> _call;
};

template <class Function, class... Arguments>
auto Node::run(Function function, Arguments... arguments) {
    using Result = typename std::invoke_result_t<Function&, Arguments&...>::Type;
    auto run =
        std::make_shared<TaskRunOf<Result, Function, Arguments...>>(this, std::move(function), std::move(arguments)...);
    TaskRun::start(run);
    return Running<Result>(std::move(run));
}

// The next frame, or the one after so many.
class Frames : public Wait {
public:
    explicit Frames(int count);
    void result() const {}

private:
    bool _over() override;
    int _left;
    uint64_t _asked;
};
inline Frames frames(int count) {
    return Frames(count);
}

// Real time, counted while the node runs.
class Seconds : public Wait {
public:
    explicit Seconds(double seconds);
    void result() const {}

private:
    bool _over() override;
    double _left;
    double _began;
};
inline Seconds seconds(double seconds) {
    return Seconds(seconds);
}

// The next emission of a signal: its argument, or a tuple of several, or true.
// Empty if the signal is gone or has cut us.
template <class... Heard>
class Next : public Wait, public Mortal {
public:
    explicit Next(Signal<Heard...>& signal) {
        signal.once(this, [this](const Heard&... heard) { _heard.emplace(heard...); });
        _listeners = signal._listeners;
    }
    auto result() {
        if constexpr (sizeof...(Heard) == 0)
            return _heard.has_value();
        else if constexpr (sizeof...(Heard) == 1)
            return _heard ? std::optional(std::get<0>(std::move(*_heard))) : std::nullopt;
        else
            return std::move(_heard);
    }

private:
    bool _over() override { return _heard || !_listeners || !_listeners->has(this); }
    std::optional<std::tuple<Heard...>> _heard;
    Weak<Listeners> _listeners;
};
template <class... Heard>
Next<Heard...> next(Signal<Heard...>& signal) {
    return Next<Heard...>(signal);
}
