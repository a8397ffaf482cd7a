// Files: whole ones, streams under their Win32 names, and the program's own folder.
#pragma once
#include "base/file_stamp.h"

#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>
#include <string_view>

namespace tirva {

file_stamp stamp_of(const std::string& path);  // as it is now

// A whole file; none when it can't be read, is too large, or something else than a file: errno says
// why.
std::optional<std::string> read_file(const std::string& path);

// Writes beside the file and puts the result in its place once it is complete: whatever goes wrong,
// the old file stays. Follows a symbolic link. Owner, permissions and attributes stay as they are;
// where that needs the old file, as with several links to it, it is written anew in its place.
[[nodiscard]] bool write_file(const std::string& path, std::string_view bytes);

// The program's folder of resources: TIRVA_RESOURCES, or "resources" beside the binary. Empty when
// there is none.
std::string addApplicationPath(const std::string& name);  // a file in it; empty without the folder
// "SourceVersion" or "BuildVersion" of the program; empty for an unknown key.
std::string getVersion(const std::string& key);

// What this program writes into the header of its files.
inline constexpr double iFileVersion = 1.4;
inline constexpr const char* sFileVersion = "(MAC 1.40)";

// Streams. Only tests call them; like tagged blocks they are kept for code that expects this form.
using HANDLE = std::FILE*;
inline const HANDLE INVALID_HANDLE_VALUE = reinterpret_cast<HANDLE>(std::intptr_t{-1});
inline constexpr unsigned GENERIC_READ = 0x80000000, GENERIC_WRITE = 0x40000000;

HANDLE CreateFile(const std::string& path, unsigned access);  // writing always empties the file
bool CloseHandle(HANDLE file);
std::int64_t GetFileSize(HANDLE file);  // -1 when unknown
// Both are true for a count of 0 and leave done as it was.
bool ReadFile(HANDLE file, void* buffer, std::size_t count, std::size_t* done);  // false at the end
bool WriteFile(HANDLE file, const void* buffer, std::size_t count, std::size_t* done);
void PathAppend(std::string& path, std::string_view more);  // one "/" between

}  // namespace tirva
