# One set of flags for the whole house.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

find_program(CCACHE ccache)
if(CCACHE AND NOT CMAKE_CXX_COMPILER_LAUNCHER)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE Release)
endif()
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -g1")

# Contraction would make results depend on the processor.
add_compile_options(-Wall -Wextra -Wshadow -ffp-contract=off)

# A unique symbol would keep the library mapped after the host has unloaded it.
add_compile_options($<$<CXX_COMPILER_ID:GNU>:-fno-gnu-unique>)

# What a sanitiser adds to the code makes the compiler warn of faults that are not there.
if(QUELLMERE_STRICT AND NOT QUELLMERE_SANITIZE)
    add_compile_options(-Werror)
endif()
if(QUELLMERE_SANITIZE)
    add_compile_options(-fsanitize=${QUELLMERE_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${QUELLMERE_SANITIZE})
    add_compile_definitions(QUELLMERE_SANITIZED)
endif()
