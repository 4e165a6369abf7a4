// Starting and stopping message passing, and the option "-skua-geom".
#include "Skua_mpi.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <string>
#include <utility>

#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>

MPI_Comm Skua_COMM_WORLD = MPI_COMM_NULL;

std::vector<int> take_geometry(int& argc, char** argv)
{
  const auto is_number = [](const char* word) {
    return std::isdigit(static_cast<unsigned char>(word[word[0] == '-'])) != 0;
  };
  char** const end = argv + argc;
  char** option = end;
  char** after = end;
  for (char** word = argv; word < end; ++word)
    if (std::strcmp(*word, "-skua-geom") == 0) {
      option = word;
      word = after = std::find_if_not(word + 1, end, is_number);
    }
  if (option == end) return {};

  std::vector<int> geom; // what an int can't hold stays too small or too large to be accepted
  std::transform(option + 1, after, std::back_inserter(geom), [](const char* word) {
    return static_cast<int>(std::clamp(std::strtol(word, nullptr, 10), 0L, 1L << 30));
  });
  char** const new_end = std::copy(after, end, option);
  *new_end = nullptr;
  argc = static_cast<int>(new_end - argv);
  return geom;
}

Skua_status_t Skua_init_msg_passing(int* argc, char*** argv, Skua_thread_level_t, Skua_thread_level_t* provided)
{
  if (par_machine.inited) internal_error("Skua_init_msg_passing called but Skua is already initialized!");
  *provided = Skua_THREAD_SINGLE;

  if (MPI_Init(argc, argv) != MPI_SUCCESS) Skua_abort_string(1, "MPI_Init failed");
  if (MPI_Comm_dup(MPI_COMM_WORLD, &Skua_COMM_WORLD) != MPI_SUCCESS) Skua_abort_string(1, "MPI_Comm_dup failed");
  if (MPI_Comm_size(Skua_COMM_WORLD, &par_machine.num_nodes) != MPI_SUCCESS)
    Skua_abort_string(1, "MPI_Comm_size failed");
  if (MPI_Comm_rank(Skua_COMM_WORLD, &par_machine.nodeid) != MPI_SUCCESS) Skua_abort_string(1, "MPI_Comm_rank failed");
  // Errors come back to this layer, which reports them; those of datatypes are raised on the first communicator.
  MPI_Comm_set_errhandler(MPI_COMM_WORLD, MPI_ERRORS_RETURN);
  MPI_Comm_set_errhandler(Skua_COMM_WORLD, MPI_ERRORS_RETURN);
  par_machine.inited = true;
  gethostname(par_machine.host, sizeof par_machine.host - 1);

  const std::vector<int> geom = take_geometry(*argc, *argv);
  if (std::any_of(geom.begin(), geom.end(), [](int extent) { return extent < 1; })) {
    Skua_error("Skua_init_msg_passing: the numbers after -skua-geom have to be positive");
    return par_machine.err_code = Skua_INVALID_ARG;
  }
  if (!geom.empty()) {
    par_machine.ic_type = Skua_GRID;
    machine_geometry = {geom, crtesn_coord(par_machine.nodeid, geom)};
  }
  return par_machine.err_code;
}

static bool otherThreadsSleep()
{
  int awake = 0; // this one is
  std::error_code error;
  for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task", error)) {
    std::string stat;
    std::getline(std::ifstream(thread.path() / "stat"), stat);
    awake += stat.find(") S ") == stat.npos;
  }
  return awake < 2;
}

// On a busy machine Open MPI's own threads may still have work left from MPI_Init, and crash once MPI_Finalize has
// unloaded the code for it. Asked twice, since one may have woken another meanwhile. About a second at most.
static void waitForOtherThreads()
{
  for (int ms = 0; ms < 1000 && !(otherThreadsSleep() && otherThreadsSleep()); ++ms) usleep(1000);
}

void Skua_finalize_msg_passing()
{
  if (!std::exchange(par_machine.inited, false)) return;
  // A process that aborts while others finalize already can crash mpirun, which then hides the run's status.
  MPI_Barrier(MPI_COMM_WORLD);
  waitForOtherThreads();
  MPI_Finalize();
}

// MPICH's launcher drops what is still in a process's pipes when it aborts, and with it the reason. A second at most.
static void waitUntilRead(int pipe)
{
  struct stat file;
  if (fstat(pipe, &file) != 0 || !S_ISFIFO(file.st_mode)) return;
  for (int ms = 0, unread = 0; ms < 1000 && ioctl(pipe, FIONREAD, &unread) == 0 && unread > 0; ++ms) usleep(1000);
}

void Skua_abort(int status)
{
  std::fflush(nullptr);
  waitUntilRead(STDOUT_FILENO);
  waitUntilRead(STDERR_FILENO);
  par_machine.inited = false; // destructors may still run, and must not communicate
  int started = 0, finished = 0;
  MPI_Initialized(&started);
  MPI_Finalized(&finished);
  if (started && !finished) MPI_Abort(MPI_COMM_WORLD, status);
  std::_Exit(status);
}

void Skua_abort_string(int status, const char* message)
{
  std::fprintf(stderr, "%s\n", message);
  Skua_abort(status);
}
