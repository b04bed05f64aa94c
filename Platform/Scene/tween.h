// tween.h
// Motions of a node: values that change over time, one after another or together. A frame counts for 0.1 s at most,
// so that a long one doesn't swallow them.
//
//     _fade.stop();
//     _fade = tween()
//                 .slide(14.0, 0.0, 0.34, [this](double y) { lift(y); }, Curve::cubic_out)
//                 .with().to(this, Control::OPACITY, 1.0, 0.2)
//                 .wait(5.0)
//                 .call([this] { free_later(); });
#pragma once
#include <concepts>
#include <functional>
#include <type_traits>

#include "Platform/Scene/activity.h"
#include "Platform/Scene/curve.h"
#include "Platform/Scene/weak.h"

// Something of an object that a tween can read and set: `Property{&Control::opacity, &Control::set_opacity}`.
template <class Owner, class Type, class Taken = Type>
struct Property {
    Type (Owner::*get)() const;
    void (Owner::*set)(Taken);
};
template <class Owner, class Type, class Taken>
Property(Type (Owner::*)() const, void (Owner::*)(Taken)) -> Property<Owner, Type, Taken>;

// What lies between two values. Some curves swing beyond either end.
template <class Type>
Type between(const Type& from, const Type& to, double share) {
    if (share == 1)
        return to;
    if constexpr (requires { from.mixed(to, 0.5f); })
        return from.mixed(to, static_cast<float>(share));
    else
        return static_cast<Type>(from + (to - from) * share);
}

class Motion;

class Tween : public Handle {
public:
    Tween() = default;

    // A step begins when all before it are done. The function gets the values on the way, at last `to` itself;
    // if nothing comes before this step it gets `from` at once, so that no frame shows anything else.
    template <class From, class To, class Function>
    Tween& slide(From from, To to, double seconds, Function function, Curve curve = Curve::linear) {
        using Type = std::conditional_t<std::is_arithmetic_v<From>, double, From>;
        const Type first = from, last = to;
        if (_opens())
            function(first);
        return _add(seconds, curve, [=](double share, bool) mutable { function(between(first, last, share)); });
    }
    // From what the property is when the step begins. Does nothing once the target is gone.
    template <std::derived_from<Mortal> Target, class Owner, class Type, class Taken>
    Tween& to(Target* target, Property<Owner, Type, Taken> property, std::type_identity_t<std::decay_t<Type>> goal,
              double seconds, Curve curve = Curve::linear) {
        return _add(seconds, curve, [=, weak = Weak<Target>(target), from = goal](double share, bool begins) mutable {
            Target* it = weak.get();
            if (!it)
                return;
            if (begins)
                from = (it->*property.get)();
            (it->*property.set)(between(from, goal, share));
        });
    }
    Tween& call(std::function<void()> function);
    // The next step begins together with the one before it.
    Tween& with();
    // The next step begins that much later.
    Tween& wait(double seconds);
    // After the last step comes the first again, without end.
    Tween& loop();

    // Stands where it is; `stop` drops the rest for good.
    void pause();
    void go_on();

private:
    friend class Node;
    using Handle::Handle;

    Motion* _motion() const;
    // Whether the next step is among the first ones.
    bool _opens() const;
    Tween& _add(double seconds, Curve curve, std::function<void(double share, bool begins)> change);
};
