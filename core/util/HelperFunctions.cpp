#include "core/util/HelperFunctions.h"

#include <algorithm>

std::string HelperFunctions::ReplaceInvalidChars(std::string fileName) {
    if (fileName == "." || fileName == "..")
        return std::string(fileName.size(), '_');
    std::ranges::replace_if(fileName, [](char letter) { return letter == '/' || letter == '\0'; }, '_');
    return fileName;
}
