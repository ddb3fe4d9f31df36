#include "cloud/sync/abtests/AbTestModel.h"

#include <algorithm>

#include "analytics/ClientErrorEvent.h"
#include "base/Errors.h"
#include "cloud/client/ContentRecords.h"
#include "cloud/sync/abtests/AbTestEvents.h"

namespace {

using Tests = std::vector<AbTest>;

const AbTest* Find(const Tests& tests, const std::string& id) {
    const auto found = std::ranges::find(tests, id, &AbTest::id);
    return found == tests.end() ? nullptr : &*found;
}
void Remove(Tests& tests, const std::string& id) {
    if (const auto found = std::ranges::find(tests, id, &AbTest::id); found != tests.end()) tests.erase(found);
}

}  // namespace

void AbTestModel::RegisterAbTestResponder(const std::shared_ptr<AbTestListener>& listener) {
    const AbTestDefinition& definition = listener->GetAbTestDefinition();
    for (const auto& other : listeners) {
        const auto present = other.lock();
        if (present && present->GetAbTestDefinition().typeId == definition.typeId)
            Fail("AbTestResponder {} is already registered!", definition.displayName);
    }
    listeners.push_back(listener);
}

std::shared_ptr<AbTestListener> AbTestModel::FindResponderForTest(const AbTest& test) const {
    for (const auto& listener : listeners) {
        const auto present = listener.lock();
        if (present && present->GetAbTestDefinition().typeId == test.definitionHash) return present;
    }
    return nullptr;
}

Routine AbTestModel::RefreshAbTests() {
    EndUnsupportedTests();
    AbTestsGetParameters parameters{.targetingParameters = targeting->GetTargetingParameters()};
    for (const AbTest& test : store->Get().activatedTests) parameters.running.push_back(test.id);
    for (const auto& listener : listeners) {
        if (const auto present = listener.lock())
            parameters.supportedHashes.push_back(present->GetAbTestDefinition().typeId);
    }
    const auto request = requestFactory->Make(CreateAbTestsGetRequest, parameters, RequestPriority::Default);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    if (!response.WasSuccessful() || !response.GetResult().tests) co_return;

    Tests tests;
    for (const AbTestDTO& received : *response.GetResult().tests) {
        const AbTest test{received.id, received.publishId, received.definitionVersion, received.definitionHash,
                          received.group
                              ? AbTest::GroupData{received.group->id, received.group->control, received.group->config}
                              : AbTest::GroupData()};
        if (!received.group)
            ReportError("ReceivedAbTestWithoutGroup", test);
        else if (Find(tests, test.id))
            ReportError("ReceivedDuplicateAbTestFromServer", test);
        else
            tests.push_back(test);
    }
    HandleTests(tests);
}

// Ends tests that an update of the game has removed or changed.
void AbTestModel::EndUnsupportedTests() {
    for (const AbTest& test : Tests(store->Get().activatedTests)) {
        const auto listener = FindResponderForTest(test);
        if (listener && listener->GetAbTestDefinition().version == test.definitionVersion) continue;
        store->Change([&](AbTestState& state) { Remove(state.activatedTests, test.id); });
        analytics->LogEvent(AbTestDeactivatedEvent(test, "unsupportedOnClient"));
    }
}

// All tests that the player is in now.
void AbTestModel::HandleTests(const Tests& tests) {
    const Tests active = store->Get().activatedTests;
    const Tests received = store->Get().receivedTests;
    for (const AbTest& test : tests) {
        if (!Find(active, test.id)) HandleNewTest(test);
    }
    store->Change([&](AbTestState& state) {
        for (const AbTest& test : received) {
            if (!Find(tests, test.id)) Remove(state.receivedTests, test.id);
        }
    });

    std::vector<std::pair<const AbTest*, const AbTest*>> changes;  // before and now
    for (const AbTest& test : tests) {
        const AbTest* before = Find(active, test.id);
        if (before && before->group.id != test.group.id) changes.emplace_back(before, &test);
    }
    for (const auto& [before, now] : changes) {
        store->Change([&](AbTestState& state) {
            Remove(state.activatedTests, now->id);
            state.activatedTests.push_back(*now);
        });
    }
    for (const auto& [before, now] : changes) {
        if (const auto listener = FindResponderForTest(*before)) listener->TestChanged(*before, *now);
        analytics->LogEvent(AbTestGroupChangedEvent(*now, before->group.id));
    }
    for (const AbTest& test : active) {
        if (!Find(tests, test.id)) HandleEndedTest(test);
    }
}

void AbTestModel::HandleNewTest(const AbTest& test) {
    if (!Find(store->Get().receivedTests, test.id)) {
        analytics->LogEvent(AbTestReceivedEvent(test));
        store->Change([&](AbTestState& state) { state.receivedTests.push_back(test); });
    }
    if (test.group.isControlGroup)
        ActivateTest(test);
    else if (const auto listener = FindResponderForTest(test))
        listener->TestReceived(test);
    else
        ReportError("TestReceivedForNonSupportedResponder", test);
}

void AbTestModel::HandleEndedTest(const AbTest& test) {
    if (test.group.isControlGroup) return DeactivateTest(test);
    const auto listener = FindResponderForTest(test);
    if (listener && listener->IsTestActive()) listener->TestEnded(test);
}

void AbTestModel::ActivateTest(const AbTest& test) {
    if (Find(store->Get().activatedTests, test.id))
        Fail("Trying to activate test {} which is already activated!", test.id);
    const bool wasReceived = Find(store->Get().receivedTests, test.id);
    store->Change([&](AbTestState& state) {
        state.activatedTests.push_back(test);
        Remove(state.receivedTests, test.id);
    });
    analytics->LogEvent(AbTestActivatedEvent(test));
    if (!wasReceived) ReportError("activatedNonReceivedTest", test);
}

void AbTestModel::DeactivateTest(const AbTest& test) {
    if (!Find(store->Get().activatedTests, test.id)) Fail("Trying to deactivate test {} which is not active!", test.id);
    store->Change([&](AbTestState& state) { Remove(state.activatedTests, test.id); });
    analytics->LogEvent(AbTestDeactivatedEvent(test, "endedByServer"));
}

std::optional<AbTest> AbTestModel::GetTestForResponder(const AbTestListener& listener) const {
    const Tests& active = store->Get().activatedTests;
    const auto found = std::ranges::find(active, listener.GetAbTestDefinition().typeId, &AbTest::definitionHash);
    return found == active.end() ? std::nullopt : std::optional(*found);
}

void AbTestModel::ReportTestConversionEvent(const AbTest& test, const AbTestListener& listener) {
    analytics->LogEvent(AbTestConversionEvent(test, listener.GetAbTestDefinition().conversionDescription));
}

void AbTestModel::ReportError(std::string name, const AbTest& test, std::source_location place) {
    analytics->LogEvent(ClientErrorEvent::Here(std::move(name), test.id,
                                               JsonSerializer::ObjectToHashtable(test).Write(true), {}, {}, place));
}
