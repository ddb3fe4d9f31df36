#include "liveops/features/unused/FeatureManagerDataUpgrader.h"

#include <cmath>

#include "base/DateTime.h"
#include "base/Errors.h"

namespace {

struct UpgradeExceptionEvent {
    std::string exception, stackTrace;
    int fromVersion = 0, toVersion = 0;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"errorReportingFeatureUpgradeException"})
            .Parameter("Exception", &UpgradeExceptionEvent::exception)
            .Parameter("Stacktrace", &UpgradeExceptionEvent::stackTrace);
        type.Parameter("FromVersion", &UpgradeExceptionEvent::fromVersion)
            .Parameter("ToVersion", &UpgradeExceptionEvent::toVersion);
    }
};
struct UpgradeVersionEvent {
    int fromVersion = 0, toVersion = 0, resultVersion = 0, targetVersion = 0;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"errorReportingFeatureUpgradeVersionEvent"})
            .Parameter("FromVersion", &UpgradeVersionEvent::fromVersion)
            .Parameter("ToVersion", &UpgradeVersionEvent::toVersion);
        type.Parameter("ResultVersion", &UpgradeVersionEvent::resultVersion)
            .Parameter("TargetVersion", &UpgradeVersionEvent::targetVersion);
    }
};

// A feature of older games: the settings entry in which it was kept, and the class in which it is kept now.
struct FormerFeature {
    std::string_view entry, type, instanceClass;
    std::vector<std::string_view> numbers, others;
};
const FormerFeature formerFeatures[] = {
    {"lr", "level-rush", "LevelRushInstanceCustomData", {"sl", "rl", "lrc"}, {}},
    {"trh", "treasure-hunt", "TreasureHuntInstanceCustomData", {"progress"}, {"c"}},
    {"srt", "star-tournament", "StarTournamentInstanceCustomData", {}, {"jid"}},
    {"olc", "one-life-challenge", "OneLifeChallengeInstanceCustomData", {"rv", "pr"}, {"c"}}};

std::int64_t Whole(const Json& number) { return static_cast<std::int64_t>(number.AsNumber().value_or(0)); }

std::int64_t SecondsOf(const Json& date) {
    const auto parsed = DateTime::ParseAny(date.ToText());
    if (!parsed) Fail("string not deserializable to string: {}", date.ToText());
    return std::llround(parsed->ToUnixSeconds());
}

Json ConvertInstance(const FormerFeature& feature, const Json& former) {
    const Json& schedule = former["rf"];
    JsonTable progress{{"sv", 1}};
    for (const auto name : feature.numbers) progress[std::string(name)] = Whole(former[name]);
    for (const auto name : feature.others) progress[std::string(name)] = former[name];
    const std::int64_t end = SecondsOf(schedule["ed"]);
    const JsonTable data{{"id", schedule["id"]},
                         {"type", schedule["n"]},
                         {"startAt", SecondsOf(schedule["sd"])},
                         {"endAt", end},
                         {"maxDuration", Whole(schedule["mptd"])},
                         {"minDuration", end - SecondsOf(schedule["jed"])},
                         {"meta", schedule["m"]}};
    return JsonTable{{"ficd", progress},
                     {"cdt", feature.instanceClass},
                     {"fiad", JsonTable{{"afd", data}, {"ast", SecondsOf(former["csd"])}}}};
}

Json ConvertFeature(const FormerFeature& feature, const Json& former) {
    const std::string name = former["rf"]["n"].ToText();
    const bool isRunning = former["rf"].AsTable() && former["rf"]["n"].AsText() && !name.empty();
    if (isRunning && name != feature.type) Fail("FeatureType = {}", name);
    JsonTable record;
    Json::List instances;
    if (isRunning) {
        record["sv"] = 1;
        if (feature.entry == "srt") record["ost"] = former["ost"];
        instances.push_back(ConvertInstance(feature, former));
    }
    return JsonTable{{"fhpsb", std::move(record)}, {"cdt", "FeatureTypeCustomData"}, {"afid", std::move(instances)}};
}

void UpgradeFrom0To1(Json& document) {
    if (document.AsTable()->Contains("fmps")) Fail("fmps is there already");
    JsonTable features;
    for (const FormerFeature& feature : formerFeatures) {
        if (document.AsTable()->Contains(feature.entry))
            features[std::string(feature.type)] = ConvertFeature(feature, document[feature.entry]);
    }
    document.Set(
        "fmps",
        JsonTable{{"sv", 1}, {"fid", std::move(features)}, {"df", Json::List()}, {"dfp", Json::List()}, {"st", 0}});
}

}  // namespace

int FeatureManagerDataUpgrader::GetSerializedVersion(const Json& privateSettings) {
    const Json& version = privateSettings["fmps"]["sv"];
    if (version.IsNull()) return 0;
    if (!version.AsNumber()) Fail("sv is not of type int, it is {}", version.Write());
    return static_cast<int>(*version.AsNumber());
}

bool FeatureManagerDataUpgrader::Upgrade(Json& document, int fromVersion) {
    try {
        if (fromVersion != 0) Fail("there is no step from version {}", fromVersion);
        UpgradeFrom0To1(document);
        return true;
    } catch (const std::exception& error) {
        analytics->LogEvent(
            UpgradeExceptionEvent{error.what(), "FeatureManagerDataUpgrader::Upgrade", fromVersion, fromVersion + 1});
        return false;
    }
}

UpgradeResult FeatureManagerDataUpgrader::UpgradeFeatureManager(Json& privateSettings,
                                                                const std::function<bool(Json&)>& upgrader) {
    const JsonTable before = *privateSettings.AsTable();
    const auto giveUp = [&](UpgradeResult result) {
        *privateSettings.AsTable() = before;
        return result;
    };
    for (int version = GetSerializedVersion(privateSettings); version < currentVersion;) {
        if (!(upgrader ? upgrader(privateSettings) : Upgrade(privateSettings, version)))
            return giveUp(UpgradeResult::UpgradeFailure);
        const int reached = GetSerializedVersion(privateSettings);
        if (reached <= version || reached > currentVersion) {
            analytics->LogEvent(UpgradeVersionEvent{version, version + 1, reached, currentVersion});
            return giveUp(UpgradeResult::VersionFailure);
        }
        version = reached;
    }
    return UpgradeResult::Success;
}
