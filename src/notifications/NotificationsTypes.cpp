#include "notifications/NotificationsTypes.h"

#include "base/TypeRegistry.h"
#include "notifications/asking/AskForNotificationView.h"

void RegisterNotificationsTypes() { TypeRegistry::Add(MakeTypeModule<AskForNotificationView>("notifications")); }
