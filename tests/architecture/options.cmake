list(JOIN QUELLMERE_FLOORS " " floors)
target_compile_definitions(${program} PRIVATE SOURCE_ROOT="${CMAKE_SOURCE_DIR}" FLOORS="${floors}")
