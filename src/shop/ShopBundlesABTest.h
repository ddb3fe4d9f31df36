#pragma once

#include "cloud/sync/AbTests.h"

// An experiment: whether new players buy more when bundles stand at the top of the shop.
struct ShopBundlesABTestMetaData {
    static void Describe(auto&) {}
};

class ShopBundlesABTestListener final : public AbTestListener {
public:
    explicit ShopBundlesABTestListener(std::shared_ptr<IAbTestModel> model)
        : AbTestListener(std::move(model), AbTestDefinition::Of<ShopBundlesABTestMetaData>(
                                               "ShopBundles", 2, "Showing different shop layout for new users")) {}

    bool BundlesFirstLayout() const {
        const auto test = Model().GetTestForResponder(*this);
        return test && !test->group.isControlGroup;
    }
    void TestReceived(const AbTest& test) override { Model().ActivateTest(test); }
    void TestEnded(const AbTest& test) override { Model().DeactivateTest(test); }
};
