target_link_libraries(${program} PRIVATE quellmere_skin)
include(${CMAKE_SOURCE_DIR}/tests/support/CommaLocale.cmake)
