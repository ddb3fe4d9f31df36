#include "base/Event.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>

TEST(Event, CallsTheListenersThatWereThereWhenTheCallBeganUnlessTheyHaveLeft) {
    Event<int> event;
    std::string calls;
    Subscription second, late;
    Subscription first = event.Subscribe([&](int value) {
        calls += "a" + std::to_string(value);
        second.End();
        if (!late.IsActive()) late = event.Subscribe([&](int) { calls += "late"; });
    });
    second = event.Subscribe([&](int) { calls += "b"; });
    Subscription third = event.Subscribe([&](int value) {
        calls += "c";
        if (value == 1) event.Raise(2);
    });

    event.Raise(1);
    EXPECT_EQ(calls, "a1ca2clate");
}

TEST(Event, ASubscriptionEndsWithItsOwnerAndAListenerMayDestroyItself) {
    Event<> event;
    int calls = 0;
    struct Owner {
        std::string text = "a text that is long enough to live on the heap";
        Subscription subscription;
    };
    std::optional<Owner> owner(std::in_place);
    owner->subscription = event.Subscribe([&, text = owner->text] {
        owner.reset();
        calls += static_cast<int>(text.size() > 0);
    });
    event.Raise();
    event.Raise();
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(event.HasListeners());
}
