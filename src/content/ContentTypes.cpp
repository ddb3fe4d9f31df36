#include "content/ContentTypes.h"

#include "base/TypeRegistry.h"
#include "content/bundles/AssetBundleUrlDatabase.h"

void RegisterContentTypes() { TypeRegistry::Add(MakeTypeModule<AssetBundleUrlDatabase>("content")); }
