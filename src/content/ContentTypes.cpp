#include "content/AssetBundles.h"
