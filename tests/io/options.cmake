# A library of the family, for the tests to load.
add_library(tests_io_module MODULE ${CMAKE_CURRENT_LIST_DIR}/fixtures/ModuleLibrary.cxx)
target_link_libraries(tests_io_module PRIVATE ny_io quellmere_resources)
add_dependencies(${program} tests_io_module)
target_compile_definitions(${program} PRIVATE MODULE_LIBRARY="$<TARGET_FILE:tests_io_module>")
