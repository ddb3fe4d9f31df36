/*
 * Finds parts of a puppet by name and works out what its timelines say at a given time. The
 * lookups by name share one linear search that takes the first match. For a timeline, Keys::Find
 * picks the key that holds and lets its Easing bend the part of the way covered, and
 * ValueTimeline::At blends two neighbouring values by that part.
 */
#include "engine/skeleton/SkeletonData.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/skeleton/SkeletonReader.h"

namespace {

std::shared_ptr<Asset> Read(std::string_view bytes) {
    return ReadSkeleton(bytes, [](const std::string& path) { return Resources::Load<TextureAtlas>(path); });
}

int IndexOf(const auto& list, std::string_view name) {
    const auto found = std::ranges::find_if(list, [&](const auto& item) { return item.name == name; });
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}
auto* Find(const auto& list, std::string_view name) {
    const int index = IndexOf(list, name);
    return index < 0 ? nullptr : &list[static_cast<std::size_t>(index)];
}

}  // namespace

void SkeletonData::Describe(Description<SkeletonData>& type) { type.Extends<Asset>().With(FileFormat{".skel", &Read}); }

const SkeletonData::Animation* SkeletonData::FindAnimation(std::string_view name) const {
    return Find(animations, name);
}
const SkeletonData::Skin* SkeletonData::FindSkin(std::string_view name) const { return Find(skins, name); }
int SkeletonData::FindBone(std::string_view name) const { return IndexOf(bones, name); }
int SkeletonData::FindSlot(std::string_view name) const { return IndexOf(slots, name); }

const SkeletonData::Attachment* SkeletonData::Skin::Find(int slot, const std::string& attachment) const {
    const auto found = attachments.find({slot, attachment});
    return found == attachments.end() ? nullptr : found->second.get();
}

float SkeletonData::Easing::At(float part) const {
    if (kind == Kind::Linear) return part;
    if (kind == Kind::Stepped) return 0;
    const auto bend = [](float first, float second, float t) {
        return t * (3 * (1 - t) * ((1 - t) * first + t * second) + t * t);
    };
    // t is found by halving, which works because x rises with t as long as both control points
    // keep their x within 0 and 1. Sixteen halvings narrow it to 1/65536.
    float low = 0, high = 1;
    for (int i = 0; i < 16; ++i) {
        const float middle = (low + high) / 2;
        (bend(first.x, second.x, middle) < part ? low : high) = middle;
    }
    return bend(first.y, second.y, (low + high) / 2);
}

bool SkeletonData::Keys::Find(float time, std::size_t& key, float& part) const {
    // A key holds from its very time on, and of keys with equal times the last one wins. So the
    // next time is greater than this key's, and the division below is never by zero.
    const auto next = std::ranges::upper_bound(times, time);
    if (next == times.begin()) return false;
    key = static_cast<std::size_t>(next - times.begin()) - 1;
    part =
        next == times.end() || key >= easings.size() ? 0 : easings[key].At((time - times[key]) / (*next - times[key]));
    return true;
}

std::optional<vec4> SkeletonData::ValueTimeline::At(float time) const {
    std::size_t key = 0;
    float part = 0;
    if (!keys.Find(time, key, part)) return std::nullopt;
    const vec4 from = values[key];
    // Also guards values[key + 1], which doesn't exist at the last key, where the part is 0.
    if (part == 0) return from;
    vec4 way = values[key + 1] - from;
    // From 0 to 350, 350 / 360 rounds to 1 and the way becomes -10.
    if (kind == Kind::Rotate) way.x -= 360 * std::round(way.x / 360);  // the short way round
    // The direction holds until the next key; only the mix is blended.
    if (kind == Kind::Reach) way.y = 0;
    return from + way * part;
}
