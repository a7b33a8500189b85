// For who keeps a handle and still needs what the manager's DisposeAll has ended.
#pragma once
#include "src/resource/res_request.h"

bool HasLostAssets(const ResRequestPtr& request); // the instance of a template stays, without its looks

// Loads it again into the handle, which stays as it is when that fails. The handle may be none.
void Renew(const ResRequestPtr& request, LoadType loadType);
