include(${CMAKE_SOURCE_DIR}/tests/support/CommaLocale.cmake)
