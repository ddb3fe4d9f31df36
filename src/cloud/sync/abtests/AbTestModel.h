#pragma once

#include <memory>
#include <source_location>
#include <vector>

#include "analytics/Analytics.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/AbTests.h"
#include "cloud/sync/abtests/AbTestStore.h"

// Decides when a test is offered, begins, changes and ends.
class AbTestModel final : public IAbTestModel, public std::enable_shared_from_this<AbTestModel> {
public:
    AbTestModel(std::shared_ptr<AbTestStore> store, std::shared_ptr<RequestFactory> requestFactory,
                std::shared_ptr<TargetingParametersHandler> targeting, std::shared_ptr<IAnalytics> analytics)
        : store(std::move(store)),
          requestFactory(std::move(requestFactory)),
          targeting(std::move(targeting)),
          analytics(std::move(analytics)) {}

    void RegisterAbTestResponder(const std::shared_ptr<AbTestListener>& listener) override;
    Routine RefreshAbTests() override;
    void ActivateTest(const AbTest& test) override;
    void DeactivateTest(const AbTest& test) override;
    std::optional<AbTest> GetTestForResponder(const AbTestListener& listener) const override;
    void ReportTestConversionEvent(const AbTest& test, const AbTestListener& listener) override;

private:
    std::shared_ptr<AbTestListener> FindResponderForTest(const AbTest& test) const;
    void EndUnsupportedTests();
    void HandleTests(const std::vector<AbTest>& tests);
    void HandleNewTest(const AbTest& test);
    void HandleEndedTest(const AbTest& test);
    void ReportError(std::string name, const AbTest& test,
                     std::source_location place = std::source_location::current());

    std::shared_ptr<AbTestStore> store;
    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<TargetingParametersHandler> targeting;
    std::shared_ptr<IAnalytics> analytics;
    std::vector<std::weak_ptr<AbTestListener>> listeners;  // they hold the model
};
