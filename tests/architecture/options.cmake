target_compile_definitions(${program} PRIVATE SOURCE_ROOT="${CMAKE_SOURCE_DIR}")
