// Cases that have to end the run on every process, with status 1 and a message that holds a given text.
#pragma once

#include <filesystem>
#include <map>
#include <string>

struct FatalCase
{
  std::string text;
  void (*body)();
};

inline std::map<std::string, FatalCase>& fatalCases()
{
  static std::map<std::string, FatalCase> cases;
  return cases;
}

// Files here are removed after the program's last case.
inline std::string fatalCaseFile(const std::string& name) { return std::filesystem::temp_directory_path() / name; }

#define FATAL_TEST(suite, name, text)                                                                                  \
  static void suite##_##name##_fatal();                                                                                \
  static const bool suite##_##name##_listed =                                                                          \
      fatalCases().emplace(#suite "." #name, FatalCase{text, suite##_##name##_fatal}).second;                          \
  static void suite##_##name##_fatal()
