#pragma once

void RegisterNotificationsTypes();
