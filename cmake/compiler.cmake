# How every library of the tree is compiled: kestrel_library(NAME SOURCES... ) and the flags that they share.

if((CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 12)
   OR (CMAKE_CXX_COMPILER_ID STREQUAL Clang AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 16))
  message(FATAL_ERROR "Kestrel needs g++ 12, clang 16 or newer, not ${CMAKE_CXX_COMPILER_ID} ${CMAKE_CXX_COMPILER_VERSION}")
endif()

find_program(CCACHE ccache)
if(CCACHE AND NOT CMAKE_CXX_COMPILER_LAUNCHER)
  # ccache takes "native" for the same on every processor. Its macros tell them apart.
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -march=${KESTREL_ARCH} -dM -E -x c++ /dev/null OUTPUT_VARIABLE macros)
  string(MD5 processor "${macros}")
  # Precompiled headers need these two kinds of sloppiness. CCACHE_DEPEND makes ccache compare the headers themselves: by
  # the precompiled one that the last build left, it would hand out another clone's objects.
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_NAMESPACE=${processor} CCACHE_SLOPPINESS=pch_defines,time_macros
                                  CCACHE_DEPEND=1 CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} ${CCACHE})
endif()

# What users of a library compile with too: site functions are inlined into their loops.
add_library(kestrel_target INTERFACE)
target_compile_features(kestrel_target INTERFACE cxx_std_20)
# Without errno a square root is one instruction, and loops over it are vectorised.
target_compile_options(kestrel_target INTERFACE -march=${KESTREL_ARCH} -fno-math-errno)
target_compile_definitions(kestrel_target INTERFACE OMPI_SKIP_MPICXX MPICH_SKIP_MPICXX)

# Vectors wider than the machine's registers pass through inlined functions only: their calling convention is moot.
include(CheckCXXSourceCompiles)
string(MAKE_C_IDENTIFIER "KESTREL_WIDE_REGISTERS_${KESTREL_ARCH}" wide_registers)
set(CMAKE_REQUIRED_FLAGS "-march=${KESTREL_ARCH} -Werror=psabi")
check_cxx_source_compiles(
  "typedef double V __attribute__((vector_size(64))); V f(V x) { return x; } int main() { return f(V{})[0]; }"
  ${wide_registers})
unset(CMAKE_REQUIRED_FLAGS)
if(NOT ${wide_registers})
  target_compile_options(kestrel_target INTERFACE -Wno-psabi)
endif()

# What a dependency will drop one day warns, and never ends a build. g++ 12 warns of an overflow inside the standard
# library's text + std::string. clang warns of g++'s hints for loops, of the & that makes every registration run, and of
# functions in templates that override for some bases only.
add_library(kestrel_flags INTERFACE)
target_compile_options(
  kestrel_flags
  INTERFACE -Wall -Wextra "$<$<BOOL:${KESTREL_WERROR}>:-Werror;-Wno-error=deprecated-declarations>"
            "$<$<CXX_COMPILER_ID:GNU>:-Wno-restrict;-Wno-stringop-overflow>"
            "$<$<CXX_COMPILER_ID:Clang>:-Wno-unknown-pragmas;-Wno-bitwise-instead-of-logical>"
            "$<$<CXX_COMPILER_ID:Clang>:-Wno-inconsistent-missing-override>")
if(KESTREL_SANITIZE)
  target_compile_options(kestrel_target INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=undefined
                                                  -fno-omit-frame-pointer -O1 -g1)
  target_link_options(kestrel_target INTERFACE -fsanitize=address,undefined)
  # As g++ and newer clang do themselves: the pool of the fields then frees at once, so that late uses are seen.
  target_compile_definitions(kestrel_target INTERFACE $<$<CXX_COMPILER_ID:Clang>:__SANITIZE_ADDRESS__=1>)
endif()

function(kestrel_library name)
  add_library(${name} STATIC ${ARGN})
  target_link_libraries(${name} PUBLIC kestrel_target PRIVATE $<BUILD_INTERFACE:kestrel_flags>)
endfunction()
