/*
 * These tests run whole boots of small systems. A boot starts from objects handed in with
 * AddBuildResult and runs a builder once its needs are there, and what each builder returns can
 * serve the next. The shop needs two clocks and the ads need a shop, so the order follows from the
 * needs and not from the list given. The price mixes both clocks in one number, which shows what
 * each need received.
 */
#include "boot/AutomaticBootstrapper.h"

#include "boot/BuilderOf.h"
#include "boot/SystemBuilder.h"

#include <gtest/gtest.h>

namespace {

struct IClock {
    virtual ~IClock() = default;
    virtual int Now() = 0;
};
struct IShop {
    virtual ~IShop() = default;
    virtual int Price() = 0;
};
struct ILog {
    virtual ~ILog() = default;
    virtual void Write() = 0;
};
// No builder here makes a real one: AdsSystem has a field of this type but leaves it null.
struct IMissing {
    virtual ~IMissing() = default;
    virtual void Never() = 0;
};

struct Clock : IClock {
    explicit Clock(int now = 1) : now(now) {}
    int Now() override { return now; }
    int now;
};
// A class of its own with the inherited constructor, so it can be stored next to a Clock while
// both serve as IClock.
struct OtherClock : Clock {
    using Clock::Clock;
};
struct Shop : IShop {
    explicit Shop(int price) : price(price) {}
    int Price() override { return price; }
    int price;
};

struct ShopSystem {
    std::shared_ptr<IShop> shop;
    std::shared_ptr<ILog> log;
};
// Both needs have the same type, so only their position tells them apart. The first clock counts
// tens and the second counts ones: clocks at 7 and 2 give 72, and swapped they would give 27.
struct ShopSystemBuilder final : SystemBuilder<ShopSystem, IClock, IClock> {
    ShopSystem Build() {
        auto& [first, second] = needed;
        return {std::make_shared<Shop>(first->Now() * 10 + second->Now()), nullptr};
    }
};
struct AdsSystem {
    std::shared_ptr<IMissing> ads;
};
struct AdsSystemBuilder final : SystemBuilder<AdsSystem, IShop> {
    AdsSystem Build() { return {}; }
};
struct LogSystem {
    std::shared_ptr<std::string> text;
};
// Both needs are fields of the other two systems, so this builder can only wait for them and is
// never the root of a failure.
struct NeedsLogBuilder final : SystemBuilder<LogSystem, ILog, IMissing> {
    LogSystem Build() { return {}; }
};

}  // namespace

TEST(AutomaticBootstrapper, BuildsEachModuleOnceItsNeedsAreThere) {
    AutomaticBootstrapper bootstrapper;
    bootstrapper.AddBuildResult<Clock, IClock>(std::make_shared<Clock>(3));
    // The ads are listed first on purpose, although they need the shop.
    bootstrapper.AddSystemBuilders({BuilderOf<AdsSystemBuilder>(), BuilderOf<ShopSystemBuilder>()});
    std::vector<float> progress;
    const BuildResults& results = bootstrapper.Boot([&](float value) { progress.push_back(value); });
    // The one clock at 3 serves both needs: 3 * 10 + 3 = 33.
    EXPECT_EQ(results.Get<IShop>()->Price(), 33);
    EXPECT_EQ(results.GetAny<IClock>()->Now(), 3);
    EXPECT_EQ(bootstrapper.GetOrderAfterBuild(),
              (std::vector<const TypeKey*>{&keyOf<ShopSystemBuilder>, &keyOf<AdsSystemBuilder>}));
    // With two builders the steps are halves, and no call reports 1 at the end.
    EXPECT_EQ(progress, (std::vector<float>{0, 0, 0.5f}));
    EXPECT_THROW(results.Get<IClock>(), Error);  // only the class is a type of its own
}

TEST(AutomaticBootstrapper, ReportsRootCausesWhenItCannotGoOn) {
    AutomaticBootstrapper bootstrapper;
    bootstrapper.AddSystemBuilders(
        {BuilderOf<NeedsLogBuilder>(), BuilderOf<AdsSystemBuilder>(), BuilderOf<ShopSystemBuilder>()});
    try {
        bootstrapper.Boot();
        FAIL();
    } catch (const BootstrapException& error) {
        const std::string text = error.what();
        // Nothing offers an IClock, so the shop is the root cause. The other two builders wait
        // only for what the shop and ads systems would bring, and the message must leave them out.
        EXPECT_NE(text.find("ShopSystemBuilder, missing parameters:\n\t\t(anonymous namespace)::IClock"),
                  std::string::npos)
            << text;
        EXPECT_EQ(text.find("AdsSystemBuilder"), std::string::npos) << text;
        EXPECT_EQ(text.find("NeedsLogBuilder"), std::string::npos) << text;
    }
}

TEST(AutomaticBootstrapper, AsksWhenSeveralObjectsWouldServeAndFollowsTheConfiguration) {
    AutomaticBootstrapper bootstrapper;
    bootstrapper.AddBuildResult<Clock, IClock>(std::make_shared<Clock>(1));
    bootstrapper.AddBuildResult<OtherClock, IClock>(std::make_shared<OtherClock>(2));
    bootstrapper.AddSystemBuilders({BuilderOf<ShopSystemBuilder>()});
    // Clock and OtherClock both serve as IClock and neither is stored under that type itself, so
    // the boot can't choose.
    EXPECT_THROW(bootstrapper.Boot(), Error);

    bootstrapper.configuration.ForSystemBuilder<ShopSystemBuilder>()
        .GivenAbstraction<IClock>()
        .UseImplementor<OtherClock>();
    EXPECT_THROW(bootstrapper.Boot(), Error);  // the second need is still open
    bootstrapper.configuration.ForSystemBuilder<ShopSystemBuilder>().GivenType<IClock>().UseValue(
        std::make_shared<Clock>(7));
    // The OtherClock chosen before the last failed boot no longer counts here, so with the value 7
    // one need is open again.
    EXPECT_THROW(bootstrapper.Boot(), Error);
    bootstrapper.configuration.ForSystemBuilder<ShopSystemBuilder>()
        .GivenAbstraction<IClock>()
        .UseImplementor<OtherClock>();
    // The value 7 fills the first need and OtherClock, at 2, the second: 7 * 10 + 2 = 72.
    EXPECT_EQ(bootstrapper.Boot().Get<IShop>()->Price(), 72);

    EXPECT_THROW(bootstrapper.AddBuildResult(std::make_shared<Clock>(1)), Error);
}
