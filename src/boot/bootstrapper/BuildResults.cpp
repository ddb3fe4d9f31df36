/*
 * Keeps the objects made so far, each under one exact type and with views that convert it to other
 * types. Add lets an exact type occur once, while several entries may share a view, so GetAny has
 * to check that its answer is the only one.
 */
#include "boot/BuildResults.h"

#include <algorithm>

void BuildResults::Add(Entry entry) {
    if (Find(*entry.type)) Fail("{} is already created!", entry.type->name);
    entries.push_back(std::move(entry));
}

const BuildResults::Entry* BuildResults::Find(const TypeKey& type) const {
    const auto found = std::ranges::find(entries, &type, &Entry::type);
    return found == entries.end() ? nullptr : &*found;
}

std::shared_ptr<void> BuildResults::GetAny(const TypeKey& type) const {
    // An exact entry wins at once, even if other entries have a view of this type or its object is
    // null. Views are counted only after that, so two clocks that both serve as IClock end in the
    // second failure.
    if (const Entry* exact = Find(type)) return exact->object;
    std::shared_ptr<void> found;
    int count = 0;
    for (const Entry& entry : entries) {
        for (const View& view : entry.views) {
            if (view.type == &type) found = view.convert(entry.object), ++count;
        }
    }
    if (count == 0)
        Fail("{} does not exist as a build result. Are you sure you are building all the required systems?", type.name);
    if (count > 1)
        Fail(
            "{} has several build results. This is not allowed. Figure out why more than one build results exists for "
            "this type.",
            type.name);
    return found;
}
