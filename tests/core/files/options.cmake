# A library in a bundle of its own, for the tests to load.
set(bundle ${CMAKE_CURRENT_BINARY_DIR}/Bundled.vst3/Contents)
file(MAKE_DIRECTORY ${bundle}/Resources)
add_library(tests_core_bundled MODULE ${CMAKE_CURRENT_LIST_DIR}/fixtures/Bundled.cxx)
target_link_libraries(tests_core_bundled PRIVATE ny_core)
set_target_properties(tests_core_bundled PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${bundle}/x86_64-linux)
add_dependencies(${program} tests_core_bundled)
target_compile_definitions(${program} PRIVATE BUNDLED_LIBRARY="$<TARGET_FILE:tests_core_bundled>")
