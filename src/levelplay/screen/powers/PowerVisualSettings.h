#pragma once

#include "base/Curve.h"
#include "runtime/SingletonAsset.h"

// How the ball of the cats' power grows and flies. Resources/PowerVisualSettings.xml sets it.
class PowerVisualSettings final : public SingletonAsset<PowerVisualSettings> {
public:
    static constexpr std::string_view resourcePath = "PowerVisualSettings";
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("pieceGrowCurve", &PowerVisualSettings::pieceGrowCurve)
            .Field("pieceMoveCurve", &PowerVisualSettings::pieceMoveCurve);
    }
    Curve pieceGrowCurve, pieceMoveCurve;
};
