# Every file of tools/ is one program.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/*.cpp)
foreach(source ${sources})
    cmake_path(GET source STEM program)
    add_executable(${program} ${source})
    target_link_libraries(${program} PRIVATE ${QUELLMERE_LIBRARIES})
endforeach()

# The built-in resources: whatever links this library has them in its own file.
set(pack ${CMAKE_BINARY_DIR}/resources.nyrf)
set(directory ${CMAKE_SOURCE_DIR}/data/resources/directory.xml)
file(GLOB members CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/resources/*)
add_custom_command(OUTPUT ${pack}
    COMMAND ResourcePacker ${directory} ${pack}
    DEPENDS ResourcePacker ${members})
add_library(quellmere_resources OBJECT ${CMAKE_SOURCE_DIR}/data/BuiltInResources.cpp)
set_source_files_properties(${CMAKE_SOURCE_DIR}/data/BuiltInResources.cpp PROPERTIES OBJECT_DEPENDS ${pack})
target_compile_definitions(quellmere_resources PRIVATE BUILT_IN_RESOURCES="${pack}")
target_include_directories(quellmere_resources PRIVATE ${CMAKE_SOURCE_DIR}/src)
