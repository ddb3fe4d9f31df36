// Something that runs by a schedule, such as a tournament, an offer or a season, is a feature. The backend plans
// instances of it; the player starts them, each at the moment that its type chooses, and makes his way in them.
#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "liveops/features/RecordOfKnownClass.h"

// One instance as it is planned, or as the game made it up.
struct FeatureData {
    static constexpr std::int64_t noEndDate = std::numeric_limits<std::int32_t>::max();

    std::string Id;
    std::string Type;                                 // "season-pass"
    std::int64_t StartUnixTime = 0, EndUnixTime = 0;  // seconds since 1970; 0, less, or noEndDate: no end
    int MaxDuration = 0;                              // seconds that one player may run it; no limit below 1
    int MinDuration = 0;                              // seconds; it can't start when less than this is left
    // The settings, in the layout that its type understands from this version on. Copies share the table: put another
    // in its place rather than change it.
    Json MetaData = JsonTable();
    int MetaVersion = 0;

    std::int64_t CorrectedEndUnixTime() const {
        return EndUnixTime > 0 && HasEndDate() ? EndUnixTime : std::numeric_limits<std::int64_t>::max();
    }
    bool HasEndDate() const { return EndUnixTime != noEndDate; }
    bool IsLocal() const {  // whether the game has made it up itself
        const bool* isLocal = MetaData["isLocal"].AsBool();
        return isLocal && *isLocal;
    }
    void TakeBack() { EndUnixTime = 1; }  // its time is over, whenever it began

    static void Describe(auto& type) {
        type.Json("id", &FeatureData::Id).Json("type", &FeatureData::Type).Json("startAt", &FeatureData::StartUnixTime);
        type.Json("endAt", &FeatureData::EndUnixTime)
            .Json("maxDuration", &FeatureData::MaxDuration)
            .Json("minDuration", &FeatureData::MinDuration);
        type.Json("meta", &FeatureData::MetaData).Json("metaVersion", &FeatureData::MetaVersion);
    }
};

// What a type of features reads from the settings of an instance. Types without settings take it as it is.
struct FeatureMetaData {
    static void Describe(auto&) {}
};

// What the player has reached in one instance, and what outlives the instances of a type. Each type derives its own.
struct FeatureInstanceCustomData {
    virtual ~FeatureInstanceCustomData() = default;
    int SerializedVersion = 1;
    static void Describe(auto& type) { type.Json("sv", &FeatureInstanceCustomData::SerializedVersion); }
};
struct FeatureTypeCustomData {
    virtual ~FeatureTypeCustomData() = default;
    int SerializedVersion = 1;
    static void Describe(auto& type) { type.Json("sv", &FeatureTypeCustomData::SerializedVersion); }
};

struct FeatureInstanceActivationData {
    FeatureData ActivatedFeatureData;            // follows the schedule
    std::int64_t ActivationServerTimeStamp = 0;  // negative: its time is over, as older games have marked it

    static void Describe(auto& type) {
        type.Json("afd", &FeatureInstanceActivationData::ActivatedFeatureData)
            .Json("ast", &FeatureInstanceActivationData::ActivationServerTimeStamp);
    }
};

// An instance that the player has started. Joining with another device replaces these objects: ask the manager anew
// instead of keeping one for later frames.
class ActivatedFeatureInstanceData final : public RecordOfKnownClass<FeatureInstanceCustomData> {
public:
    ActivatedFeatureInstanceData() = default;
    ActivatedFeatureInstanceData(std::shared_ptr<FeatureInstanceCustomData> customData,
                                 FeatureInstanceActivationData activation)
        : RecordOfKnownClass(std::move(customData)), Activation(std::move(activation)) {}

    const std::string& Id() const { return GetFeatureData().Id; }
    const FeatureData& GetFeatureData() const { return Activation.ActivatedFeatureData; }
    template <class T = FeatureInstanceCustomData>
    T& GetCustomInstanceData() const {  // an error when it is of another class
        return Get<T>();
    }

    FeatureInstanceActivationData Activation;

    static void Describe(auto& type) {
        DescribeRecord(type, "ficd");
        type.Json("fiad", &ActivatedFeatureInstanceData::Activation);
    }
};
using FeatureInstance = std::shared_ptr<ActivatedFeatureInstanceData>;

// All that is kept for one type.
class FeatureTypeData final : public RecordOfKnownClass<FeatureTypeCustomData> {
public:
    FeatureTypeData() = default;
    explicit FeatureTypeData(std::shared_ptr<FeatureTypeCustomData> customData)
        : RecordOfKnownClass(std::move(customData)) {}

    template <class T = FeatureTypeCustomData>
    T& GetFeatureTypeCustomData() const {
        return Get<T>();
    }

    std::vector<FeatureInstance> ActivatedFeatureInstanceDatas;  // in the order in which they were started

    static void Describe(auto& type) {
        DescribeRecord(type, "fhpsb");
        type.Json("afid", &FeatureTypeData::ActivatedFeatureInstanceDatas);
    }
};

// Reminders on the device before an instance ends: a part of the configuration of several features.
struct FeatureNotificationSettings {
    bool NotificationsEnabled = false;
    std::vector<int> NotificationTimes;  // seconds before the end

    std::vector<int> GetNotificationTimes() const {
        return NotificationsEnabled ? NotificationTimes : std::vector<int>();
    }
    static void Describe(auto& type) {
        type.Json("NotificationsEnabled", &FeatureNotificationSettings::NotificationsEnabled)
            .Json("NotificationTimes", &FeatureNotificationSettings::NotificationTimes);
    }
};
