# What a program needs to show controls outside the bundle. The tests and benchmarks of these floors get it.
add_library(quellmere_gui_support INTERFACE)
target_link_libraries(quellmere_gui_support INTERFACE ny_dialogs quellmere_skin)
target_sources(quellmere_gui_support INTERFACE $<TARGET_OBJECTS:quellmere_resources>)
add_dependencies(quellmere_gui_support quellmere_resources)
list(FIND QUELLMERE_LIBRARIES ny_gui lowest)
math(EXPR count "${lowest} + 1")
list(SUBLIST QUELLMERE_LIBRARIES 0 ${count} QUELLMERE_GUI_LIBRARIES)

# The gallery of all controls and dialogs. Every file of its pages/ adds some.
file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/gallery/*.cpp)
add_executable(Gallery ${sources})
target_include_directories(Gallery PRIVATE ${CMAKE_SOURCE_DIR})
set(floors ${QUELLMERE_GUI_LIBRARIES})
list(REMOVE_ITEM floors ny_library)
target_link_libraries(Gallery PRIVATE ${floors} quellmere_gui_support)

if(QUELLMERE_TESTS)
    enable_testing()
    quellmere_test(gallery_pictures $<TARGET_FILE:Gallery> --pictures ${CMAKE_BINARY_DIR}/gallery)
    # The gallery has hardly a second thread, and that sanitiser makes painting ten times as slow.
    if(QUELLMERE_SANITIZE STREQUAL thread)
        set(steps 100)
    else()
        set(steps 1000)
    endif()
    quellmere_test(gallery_monkey $<TARGET_FILE:Gallery> --monkey ${steps})
endif()
