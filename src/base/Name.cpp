#include "base/Name.h"

#include <mutex>
#include <unordered_set>

Name::Name(std::string_view wanted) {
    static std::mutex mutex;
    static std::unordered_set<std::string> texts;  // its elements stay where they are
    const std::scoped_lock lock(mutex);
    text = &*texts.emplace(wanted).first;
}

const std::string& Name::Text() const {
    static const std::string none;
    return text ? *text : none;
}
