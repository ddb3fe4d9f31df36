#include "base/Event.h"

template class Event<>;
