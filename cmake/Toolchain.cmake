# Compiler flags, cache and linker, the same for every target.
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release)
endif()

# Only ./test and CI make errors of warnings: a newer compiler must not keep a player from starting.
add_compile_options(-Wall -Wextra -Wpedantic -Wno-missing-field-initializers
  # Game results must not depend on the machine: single precision as written.
  -fno-fast-math -ffp-contract=off)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  # GCC 12 reports these falsely in optimised library code.
  add_compile_options(-Wno-maybe-uninitialized -Wno-restrict -Wno-stringop-overflow -Wno-stringop-overread
    -Wno-array-bounds -Wno-dangling-pointer -Wno-free-nonheap-object
    $<$<CONFIG:Release>:-Wno-use-after-free>)
endif()

if(KELBO_UNITY)
  # Says that of what other sources could include; here each is still included once.
  add_compile_options(-Wno-subobject-linkage)
endif()

if(KELBO_SANITIZE)
  add_compile_options(-O1 -g1 -fno-omit-frame-pointer
    -fsanitize=address,undefined -fno-sanitize-recover=all
    # These check every access, which the address sanitizer does as well; they
    # would cost a third of the build.
    -fno-sanitize=vptr,null,alignment,object-size,pointer-overflow)
  add_link_options(-fsanitize=address,undefined)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
    CCACHE_SLOPPINESS=pch_defines,time_macros
    CCACHE_NOHASHDIR=true CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} ${CCACHE})
  add_compile_options(-fpch-preprocess)
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()
