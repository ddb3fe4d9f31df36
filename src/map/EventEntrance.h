// The rows of the `EventsView`, behind the events button of the map: ways to what always waits there. A module whose
// row it has adds its entrance as the game starts: its builder needs the `EventEntrances`.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class IEventEntrance {
public:
    virtual ~IEventEntrance() = default;
    virtual std::string_view Row() const = 0;  // its object in Map/EventsView: "DailyQuest", "Tournament"
    virtual bool IsUnlocked() const = 0;       // "Play", or a lock
    virtual std::string Status() const = 0;    // localized, asked once a second: "Ends in: 05:32:10", or empty
    virtual bool WantsAttention() const = 0;   // a badge for the row, and for the button on the map
    virtual void Open() = 0;                   // opens the event's map, or tells why it is locked
};

// Without any there is no button.
struct EventEntrances {
    std::vector<std::shared_ptr<IEventEntrance>> all;
};
