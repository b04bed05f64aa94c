// work.h
// `co_await work(function, arguments…)`: slow work, such as digests and pictures, done on copies by another thread.
// The function must not touch nodes, graphics or the rules with their caches. Work that nobody waits for any more is
// dropped if it has not begun.
#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <tuple>
#include <type_traits>

#include "Platform/Scene/task.h"

class Labour {
public:
    virtual ~Labour() = default;
    virtual void perform() = 0;
    // Hands it to the pool.
    static void begin(std::shared_ptr<Labour> labour);
    // Whether the pool has anything to do.
    static bool any();

    std::atomic<bool> done = false;
};

template <class Result>
class Work : public Wait {
public:
    template <class Function, class... Arguments>
    explicit Work(Function function, Arguments... arguments) {
        auto labour = std::make_shared<LabourOf<Function, Arguments...>>(std::move(function), std::move(arguments)...);
        _labour = labour;
        Labour::begin(std::move(labour));
    }
    Result result() {
        if constexpr (!std::is_void_v<Result>)
            return std::move(*_labour->result);
    }

private:
    struct WithResult : Labour {
        std::conditional_t<std::is_void_v<Result>, char, std::optional<Result>> result{};
    };
    template <class Function, class... Arguments>
    struct LabourOf final : WithResult {
        LabourOf(Function what, Arguments... with) : function(std::move(what)), arguments(std::move(with)...) {}
        // Once: what was handed over, such as a large picture, isn't copied again.
        void perform() override {
            if constexpr (std::is_void_v<Result>)
                std::apply(function, std::move(arguments));
            else
                this->result.emplace(std::apply(function, std::move(arguments)));
        }
        Function function;
        std::tuple<Arguments...> arguments;
    };

    bool _over() override { return _labour->done.load(std::memory_order_acquire); }

    std::shared_ptr<WithResult> _labour;
};

template <class Function, class... Arguments>
auto work(Function function, Arguments... arguments) {
    return Work<std::invoke_result_t<Function&, Arguments&...>>(std::move(function), std::move(arguments)...);
}
