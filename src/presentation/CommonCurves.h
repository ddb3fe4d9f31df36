#pragma once

#include "base/Curve.h"
#include "runtime/SingletonAsset.h"

// Curves that many screens share, from Resources/CommonCurves.xml.
class CommonCurves : public SingletonAsset<CommonCurves> {
public:
    static constexpr std::string_view resourcePath = "CommonCurves";
    static void Describe(auto& type) { type.template Extends<Asset>().Field("easeInOut", &CommonCurves::easeInOut); }

    Curve easeInOut = Curve::EaseInOut(0, 0, 1, 1);
};
