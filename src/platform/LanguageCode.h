#pragma once

#include <string_view>

#include "base/Enumeration.h"

// A language, in some cases as one country speaks it; N is none. The name of a member is that of the language's file.
// clang-format off
enum class LanguageCode : int {
    N, AA, AB, AF, AM, AR, AS, AY, AZ, BA, BE, BG, BH, BI, BN, BO, BR, CA, CO, CS, CY, DA, DE, DZ, EL, EN, EO, ES, ET,
    EU, FA, FI, FJ, FO, FR, FY, GA, GD, GL, GN, GU, HA, HI, HE, HR, HU, HY, IA, ID, IE, IK, IN, IS, IT, IU, IW, JA,
    JI, JW, KA, KK, KL, KM, KN, KO, KS, KU, KY, LA, LN, LO, LT, LV, MG, MI, MK, ML, MN, MO, MR, MS, MT, MY, NA, NE,
    NL, NO, OC, OM, OR, PA, PL, PS, PT, QU, RM, RN, RO, RU, RW, SA, SD, SG, SH, SI, SK, SL, SM, SN, SO, SQ, SR, SS,
    ST, SU, SV, SW, TA, TE, TG, TH, TI, TK, TL, TN, TO, TR, TS, TT, TW, UG, UK, UR, UZ, VI, VO, WO, XH, YI, YO, ZA,
    ZH, ZU, PT_BR, PT_PT, EN_US, EN_GB, EN_AU, FR_CA, ZH_HANS, ZH_HANT,
};
// clang-format on

template <>
inline constexpr auto enumerationMembers<LanguageCode> =
    MembersWith<LanguageCode>(std::make_integer_sequence<int, static_cast<int>(LanguageCode::ZH_HANT) + 1>());

// The language with this name, in upper or lower case; N when there is none.
LanguageCode ParseLanguageCodeString(std::string_view text);
