// A folder for the files of one test, shared by all processes and removed at its end.
#pragma once

#include "skua.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <string>

class ScratchTest : public testing::Test
{
protected:
  ScratchTest()
  {
    char name[256] = "";
    if (Skua_is_primary_node()) {
      std::strcpy(name, (std::filesystem::temp_directory_path() / "ibis-XXXXXX").c_str());
      if (!mkdtemp(name)) Skua_abort_string(1, "no folder for the test's files");
    }
    Skua_broadcast(name, sizeof name);
    folder = name;
  }
  ~ScratchTest() override
  {
    Skua_barrier();
    if (Skua_is_primary_node()) std::filesystem::remove_all(folder);
  }
  std::string path(const std::string& name) const { return folder + "/" + name; }

private:
  std::string folder;
};
