#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "analytics/AnalyticsEvent.h"
#include "base/Event.h"
#include "runtime/Json.h"

// Takes down what happens, for those who improve the game. Events are kept on disk until they are sent.
class IAnalytics {
public:
    virtual ~IAnalytics() = default;

    // Each event after it was recorded.
    Event<const EventDefinition&, const Json&> eventLogged;

    template <Described E>
    void LogEvent(E event) {
        Log(TypeOf<E>(), &event, {});
    }

    // Completes every event of a class, and of its subclasses, just before it is recorded.
    template <Described E>
    void RegisterDecorator(std::function<void(E& event)> decorate) {
        AddDecorator(TypeOf<E>(), [decorate = std::move(decorate)](void* event) { decorate(*static_cast<E*>(event)); });
    }

protected:
    // Stands for another moment than now.
    struct Moment {
        std::optional<double> timestamp;  // seconds since 1970
        std::optional<std::string> sessionId;
    };
    virtual void Log(const TypeInfo& type, void* event, Moment moment) = 0;
    virtual void AddDecorator(const TypeInfo& type, std::function<void(void* event)> decorate) = 0;
};

// Takes events and keeps them in memory: for tests of the modules that log them.
class AnalyticsMemory final : public IAnalytics {
public:
    struct Entry {
        std::string name;
        Json parameters;  // by their names
    };
    std::vector<Entry> events;

protected:
    void Log(const TypeInfo& type, void* event, Moment) override;
    void AddDecorator(const TypeInfo&, std::function<void(void*)>) override {}
};
