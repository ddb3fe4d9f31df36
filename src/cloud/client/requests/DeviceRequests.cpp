#include "cloud/client/DeviceRecords.h"
#include "cloud/client/RequestFactory.h"

using enum AuthenticationMode;

RequestFor<NullResult> RequestFactory::CreateBackupSaveRequest(BackupSaveParameters body,
                                                               RequestPriority priority) const {
    return Make<NullResult>("/devices/v1/backup/save", Device, body, priority);
}

RequestFor<CreateOrUpdateDeviceResult> RequestFactory::CreateCreateOrUpdateDeviceRequest(
    CreateOrUpdateDeviceParameters body, RequestPriority priority) const {
    return MakeForDevice<CreateOrUpdateDeviceResult>("/devices/v1/create-or-update", DeviceRegistration, body,
                                                     priority);
}
