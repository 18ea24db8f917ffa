#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace server {

/// What is wrong in the data's files, each with its file and line: answers and fields that no
/// record has, values of a wrong kind, ids that are taken or that no card has, and files that no
/// service reads. The server itself leaves out what it doesn't understand.
std::vector<std::string> FaultsInData(const std::filesystem::path& folder);

}  // namespace server
