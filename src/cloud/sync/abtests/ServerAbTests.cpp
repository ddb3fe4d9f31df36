#include "cloud/sync/abtests/ServerAbTests.h"

#include <algorithm>

#include "cloud/sync/abtests/AbTestEvents.h"
#include "runtime/VantrelLogger.h"

namespace {

using ServerTests = std::vector<AbServerTest>;

const AbServerTest* Find(const ServerTests& tests, const std::string& id) {
    const auto found = std::ranges::find(tests, id, &AbServerTest::abTestId);
    return found == tests.end() ? nullptr : &*found;
}
void Remove(ServerTests& tests, const std::string& id) {
    if (const auto found = std::ranges::find(tests, id, &AbServerTest::abTestId); found != tests.end())
        tests.erase(found);
}

// The keys are those that the backend reads, which aren't quite those that it writes.
Json Tell(const AbServerTest& test) {
    const auto orNull = [](const std::optional<std::string>& text) { return text ? Json(*text) : Json(); };
    return JsonTable{{"testId", test.abTestId},
                     {"groupId", test.groupId},
                     {"publishId", test.publishId},
                     {"config", orNull(test.config)},
                     {"assetbundle", orNull(test.assetBundle)},
                     {"scheduledFeature", orNull(test.scheduledFeature)}};
}

}  // namespace

void ServerAbTests::MetaDataReceived(const Json& metaData, const std::string& endpoint) {
    const Json& given = metaData["abTests"];
    if (!given.IsNull() && !given.AsList()) {  // taken for an empty list, it would end what is running
        VantrelLogger::Error(LogCategory::cloud, [&] { return endpoint + " gave A/B tests that are no list"; });
        return;
    }
    ServerTests received;
    if (given.AsList()) {
        for (const Json& one : *given.AsList()) {
            auto test = JsonSerializer::HashtableToObject<AbServerTest>(one);
            if (!test) continue;
            test->endPointUrl = endpoint;
            received.push_back(std::move(*test));
        }
    }

    const ServerTests known = store->Get().receivedServerTests;
    for (const AbServerTest& test : received) {
        const AbServerTest* before = Find(known, test.abTestId);
        if (before && before->groupId == test.groupId) continue;
        store->Change([&](AbTestState& state) {
            Remove(state.receivedServerTests, test.abTestId);
            state.receivedServerTests.push_back(test);
        });
        if (before)
            analytics->LogEvent(AbTestGroupChangedEvent(test, before->groupId));
        else
            analytics->LogEvent(AbTestReceivedEvent(test));
    }
    for (const AbServerTest& test : known) {
        if (test.endPointUrl == endpoint && !Find(received, test.abTestId))
            store->Change([&](AbTestState& state) { Remove(state.receivedServerTests, test.abTestId); });
    }
}

Json ServerAbTests::TellTestsOf(const std::string& endpoint) const {
    Json::List tests;
    for (const AbServerTest& test : store->Get().receivedServerTests) {
        if (test.endPointUrl == endpoint) tests.push_back(Tell(test));
    }
    return tests;
}

Json ServerAbTests::TellAllTests() const {
    Json::List tests;
    for (const AbTest& test : store->Get().activatedTests)
        tests.push_back(JsonTable{{"testId", test.id}, {"groupId", test.group.id}, {"publishId", test.publishId}});
    for (const AbServerTest& test : store->Get().receivedServerTests) tests.push_back(Tell(test));
    return tests;
}
