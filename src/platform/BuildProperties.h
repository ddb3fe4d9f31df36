#pragma once

// Tells builds of one version apart. The number stands among the build constants.
class IBuildProperties {
public:
    virtual ~IBuildProperties() = default;
    virtual int GetBuildId() const = 0;  // -1 when whoever built the game gave it none
};

class BuildProperties final : public IBuildProperties {
public:
    explicit BuildProperties(int buildId) : buildId(buildId) {}
    int GetBuildId() const override { return buildId; }

private:
    int buildId;
};
