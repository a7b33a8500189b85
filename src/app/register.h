// Describes this folder's classes for scripts and JSON.
#pragma once

void RegisterApp();
