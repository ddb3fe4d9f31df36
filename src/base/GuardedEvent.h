#pragma once

#include "base/Event.h"
#include "base/Log.h"

// An event that tells of something that has happened for good, such as a payment. The error of a listener is reported,
// and harms neither the other listeners nor whoever raises the event.
template <class... Arguments>
class GuardedEvent : private Event<Arguments...> {
public:
    using Base = Event<Arguments...>;
    using Base::Clear;
    using Base::HasListeners;
    using Base::Raise;
    using typename Base::Listener;

    [[nodiscard]] Subscription Subscribe(Listener listener) { return Base::Subscribe(Guard(std::move(listener))); }
    void SubscribeForever(Listener listener) { Base::SubscribeForever(Guard(std::move(listener))); }

private:
    static Listener Guard(Listener listener) {
        return [listener = std::move(listener)](Arguments... arguments) {
            try {
                listener(arguments...);
            } catch (const std::exception& error) {
                Log::Error("a listener has failed: {}", error.what());
            }
        };
    }
};
