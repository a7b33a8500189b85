// Writes packed content to disk in the forms that clients read.
#pragma once
#include "tools/pack/content.h"

// The application package, and beside it "<package>.main", the folder that stands for its expansion file.
void WritePackage(const Content& content, const std::string& package);

// Adds this version to a content server's folder; files of other versions stay. Under the folder:
//   res/Android/<long name>                            every file
//   <application version>/Android/<resource version>/manifest
//   <application version>/Android/zips/hotupdate_cfg   the list of first-application zips, and the zips beside it
void WriteServer(const Content& content, const std::string& folder);
// The folder has this version already, with other content. Phones that have that one fetch nothing.
bool WouldReplaceVersion(const Content& content, const std::string& folder);

// What becomes of this version beside a higher one that the folder has; empty when there is none.
std::string WhatHigherVersionsDo(const Content& content, const std::string& folder);

std::string Enciphered(std::string bytes);
