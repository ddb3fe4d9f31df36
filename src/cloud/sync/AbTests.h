// Experiments: the backend puts each player into a group, and tells what is different for it. A module takes part with
// a record of what may differ, and a listener:
//
//   struct ShopLayout {
//       int columns = 2;
//       static void Describe(auto& type) { type.Json("Columns", &ShopLayout::columns); }
//   };
//   struct ShopLayoutListener final : AbTestListener {
//       explicit ShopLayoutListener(std::shared_ptr<IAbTestModel> model)
//           : AbTestListener(std::move(model), AbTestDefinition::Of<ShopLayout>("ShopLayout", 1, "bought it")) {}
//       void TestReceived(const AbTest& test) override { Model().ActivateTest(test); }
//       void TestEnded(const AbTest& test) override { Model().DeactivateTest(test); }
//   };
//
// It keeps its listener, registers it with the model, and asks it for `GetMetaData<ShopLayout>()`.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/Description.h"
#include "base/TypeInfo.h"
#include "base/ValueTypes.h"
#include "runtime/Json.h"
#include "runtime/JsonSerializer.h"
#include "runtime/Routine.h"

struct AbTest {
    struct GroupData {
        std::string id;
        bool isControlGroup = false;  // its players see the game as it is
        Json metaData;                // what is different for the group

        static void Describe(auto& type) {
            type.Json("_id", &GroupData::id)
                .Json("control", &GroupData::isControlGroup)
                .Json("config", &GroupData::metaData);
        }
    };
    std::string id, publishId;
    int definitionVersion = 0;
    std::string definitionHash;
    GroupData group;

    static void Describe(auto& type) {
        type.Json("_id", &AbTest::id)
            .Json("publishId", &AbTest::publishId)
            .Json("definitionVersion", &AbTest::definitionVersion);
        type.Json("definitionHash", &AbTest::definitionHash).Json("group", &AbTest::group);
    }
};

// What a test is about, as this version of the game knows it. The backend knows it by its id, which changes with every
// field of the record: then it is another test.
struct AbTestDefinition {
    std::string displayName;
    int version = 0;  // a running test of another version ends
    std::string conversionDescription;
    std::string typeId;

    template <Described MetaData>
    static AbTestDefinition Of(std::string displayName, int version, std::string conversionDescription) {
        return Of(TypeOf<MetaData>(), std::move(displayName), version, std::move(conversionDescription));
    }

private:
    static AbTestDefinition Of(const TypeInfo& metaData, std::string displayName, int version,
                               std::string conversionDescription);
};

class AbTestListener;

class IAbTestModel {
public:
    virtual ~IAbTestModel() = default;
    // Throws when a listener of the same definition is there.
    virtual void RegisterAbTestResponder(const std::shared_ptr<AbTestListener>& listener) = 0;
    virtual Routine RefreshAbTests() = 0;
    // Both throw when the test is in that state already.
    virtual void ActivateTest(const AbTest& test) = 0;
    virtual void DeactivateTest(const AbTest& test) = 0;
    virtual std::optional<AbTest> GetTestForResponder(const AbTestListener& listener) const = 0;  // the active one
    virtual void ReportTestConversionEvent(const AbTest& test, const AbTestListener& listener) = 0;
};

class AbTestListener {
public:
    AbTestListener(std::shared_ptr<IAbTestModel> model, AbTestDefinition definition)
        : model(std::move(model)), definition(std::move(definition)) {}
    virtual ~AbTestListener() = default;

    // The player takes part from the moment on in which the listener activates the test. Until then it is offered again
    // in each session.
    virtual void TestReceived(const AbTest& test) = 0;
    virtual void TestEnded(const AbTest& test) = 0;  // must deactivate the test
    virtual void TestChanged(const AbTest& /*previous*/, const AbTest& /*current*/) {}

    const AbTestDefinition& GetAbTestDefinition() const { return definition; }
    bool IsTestActive() const { return model->GetTestForResponder(*this).has_value(); }
    // What is different for the player. Nothing when he is in no such test.
    template <class MetaData>
    std::optional<MetaData> GetMetaData() const {
        const auto test = model->GetTestForResponder(*this);
        return test ? JsonSerializer::HashtableToObject<MetaData>(test->group.metaData) : std::nullopt;
    }
    // The player did what the test hopes for.
    void ReportTestConversionEvent() const;

protected:
    IAbTestModel& Model() const { return *model; }

private:
    std::shared_ptr<IAbTestModel> model;
    AbTestDefinition definition;
};
