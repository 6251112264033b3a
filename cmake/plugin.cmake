# The plug-in: a bundle for VST 3 hosts, whose library VST 2.4 hosts load as well.
set(exports ${CMAKE_SOURCE_DIR}/src/library/exports.map)
set(bundle ${CMAKE_BINARY_DIR}/Quellmere.vst3)
add_library(Quellmere MODULE $<TARGET_OBJECTS:quellmere_resources>)
set_target_properties(Quellmere PROPERTIES
    PREFIX ""
    LINKER_LANGUAGE CXX
    LINK_DEPENDS ${exports}
    LIBRARY_OUTPUT_DIRECTORY ${bundle}/Contents/x86_64-linux)
add_dependencies(Quellmere Skin)
target_link_libraries(Quellmere PRIVATE ${QUELLMERE_LIBRARIES})
target_link_options(Quellmere PRIVATE
    LINKER:--defsym=main=VSTPluginMain
    LINKER:--undefined=GetPluginFactory
    LINKER:--version-script=${exports}
    LINKER:-z,defs
    LINKER:-Bsymbolic # else the names of the host's own program come first
    LINKER:--gc-sections)

install(DIRECTORY ${bundle} DESTINATION lib/vst3)

# A small host to run it in.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/host/*.cpp)
add_executable(PluginHost ${sources})
target_include_directories(PluginHost PRIVATE ${CMAKE_SOURCE_DIR})
target_link_libraries(PluginHost PRIVATE ${QUELLMERE_LIBRARIES})

function(quellmere_trial name)
    quellmere_test(library_${name} ${ARGN})
    set_tests_properties(library_${name} PROPERTIES
        ENVIRONMENT "HOME=${CMAKE_BINARY_DIR}/home") # not the user's own settings
endfunction()

if(QUELLMERE_TESTS)
    quellmere_trial(exports ${CMAKE_SOURCE_DIR}/tests/library/exports.sh $<TARGET_FILE:Quellmere>)
    quellmere_trial(torment $<TARGET_FILE:PluginHost> torment $<TARGET_FILE:Quellmere> 5)
    quellmere_trial(reload $<TARGET_FILE:PluginHost> reload $<TARGET_FILE:Quellmere> 100)
    quellmere_trial(leave $<TARGET_FILE:PluginHost> leave $<TARGET_FILE:Quellmere>)
    # Each of these starts an X server of its own.
    quellmere_trial(torment_editor $<TARGET_FILE:PluginHost> torment-editor $<TARGET_FILE:Quellmere> 12)
    quellmere_trial(reopen_editor $<TARGET_FILE:PluginHost> reopen-editor $<TARGET_FILE:Quellmere> 50)
    quellmere_trial(leave_editor $<TARGET_FILE:PluginHost> leave-editor $<TARGET_FILE:Quellmere>)
    if(NOT QUELLMERE_SANITIZE) # a host without the sanitiser cannot load what was built for it
        quellmere_trial(scanners ${CMAKE_SOURCE_DIR}/tests/library/scanners.sh ${bundle})
    endif()
endif()
