#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

// Belongs to a listener: as long as it lives, the listener is called. Letting go of it, or of its owner, ends that.
class Subscription {
public:
    Subscription() = default;
    Subscription(Subscription&& other) noexcept = default;
    Subscription& operator=(Subscription&& other) noexcept {
        End();
        alive = std::move(other.alive);
        return *this;
    }
    ~Subscription() { End(); }

    void End() {
        if (alive) *alive = false;
        alive.reset();
    }
    bool IsActive() const { return alive && *alive; }

private:
    template <class...>
    friend class Event;
    explicit Subscription(std::shared_ptr<bool> alive) : alive(std::move(alive)) {}

    std::shared_ptr<bool> alive;
};

// Something that others want to hear of. Listeners are called in the order in which they joined, over the list as it
// was when the call began; one that has left meanwhile is skipped. Listeners may join, leave, or raise the event again.
template <class... Arguments>
class Event {
public:
    using Listener = std::function<void(Arguments...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    [[nodiscard]] Subscription Subscribe(Listener listener) {
        auto alive = std::make_shared<bool>(true);
        Add(alive, std::move(listener));
        return Subscription(std::move(alive));
    }

    // For listeners that live as long as the event itself.
    void SubscribeForever(Listener listener) { Add(std::make_shared<bool>(true), std::move(listener)); }

    void Raise(Arguments... arguments) const;

    bool HasListeners() const {
        if (!entries) return false;
        for (const Entry& entry : *entries) {
            if (*entry.alive) return true;
        }
        return false;
    }

    void Clear() {
        if (!entries) return;
        for (const Entry& entry : *entries) *entry.alive = false;
        entries.reset();
    }

private:
    struct Entry {
        std::shared_ptr<bool> alive;
        Listener listener;
    };

    void Add(std::shared_ptr<bool> alive, Listener listener);

    std::shared_ptr<const std::vector<Entry>> entries;
};

template <class... Arguments>
void Event<Arguments...>::Raise(Arguments... arguments) const {
    const auto current = entries;  // shared with the event until somebody joins or leaves
    if (!current) return;
    for (const Entry& entry : *current) {
        if (*entry.alive) entry.listener(arguments...);
    }
}

template <class... Arguments>
void Event<Arguments...>::Add(std::shared_ptr<bool> alive, Listener listener) {
    auto next = std::make_shared<std::vector<Entry>>();
    if (entries) {
        next->reserve(entries->size() + 1);
        for (const Entry& entry : *entries) {
            if (*entry.alive) next->push_back(entry);
        }
    }
    next->push_back({std::move(alive), std::move(listener)});
    entries = std::move(next);
}

extern template class Event<>;  // compiled once, in Event.cpp
