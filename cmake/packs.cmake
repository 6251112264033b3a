# The resource packs, made from the drawings and documents of data/.

find_program(RSVG_CONVERT rsvg-convert REQUIRED)
foreach(program ResourcePacker SheetCutter)
    add_executable(${program} ${CMAKE_SOURCE_DIR}/tools/packs/${program}.cpp)
    target_link_libraries(${program} PRIVATE ny_bitmaps)
endforeach()

# Makes a pack from a directory document, the SVG sheets beside it, and the other files that it names.
function(quellmere_pack pack document)
    cmake_path(GET document PARENT_PATH source)
    cmake_path(GET source FILENAME name)
    set(pieces ${CMAKE_BINARY_DIR}/packs/${name})
    file(MAKE_DIRECTORY ${pieces})
    file(GLOB drawings CONFIGURE_DEPENDS ${source}/*.svg)
    set(sheets)
    foreach(drawing ${drawings})
        cmake_path(GET drawing STEM sheet)
        add_custom_command(OUTPUT ${pieces}/${sheet}.png
            COMMAND ${RSVG_CONVERT} ${drawing} --output ${pieces}/${sheet}.png
            DEPENDS ${drawing}
            VERBATIM)
        list(APPEND sheets ${drawing} ${pieces}/${sheet}.png)
    endforeach()
    add_custom_command(OUTPUT ${pack}
        COMMAND ${CMAKE_COMMAND} -E copy ${ARGN} ${pieces}
        COMMAND SheetCutter ${document} ${pieces}/directory.xml ${sheets}
        COMMAND ResourcePacker ${pieces}/directory.xml ${pack}
        DEPENDS SheetCutter ResourcePacker ${document} ${sheets} ${ARGN}
        VERBATIM)
endfunction()

# The built-in resources: whatever links this library has them in its own file.
set(pack ${CMAKE_BINARY_DIR}/resources.nyrf)
quellmere_pack(${pack} ${CMAKE_SOURCE_DIR}/data/resources/directory.xml ${CMAKE_SOURCE_DIR}/data/resources/logo.tga)
add_library(quellmere_resources OBJECT ${CMAKE_SOURCE_DIR}/data/BuiltInResources.cpp)
set_source_files_properties(${CMAKE_SOURCE_DIR}/data/BuiltInResources.cpp PROPERTIES OBJECT_DEPENDS ${pack})
target_compile_definitions(quellmere_resources PRIVATE BUILT_IN_RESOURCES="${pack}")
target_include_directories(quellmere_resources PRIVATE ${CMAKE_SOURCE_DIR}/src)

# The skin lies in the bundle, beside the licence of the fonts that it carries.
find_path(SKIN_FONTS Roboto-Medium.ttf PATHS /usr/share/fonts/truetype/roboto/unhinted/RobotoTTF REQUIRED)
find_file(SKIN_FONTS_LICENCE Apache-2.0 PATHS /usr/share/common-licenses REQUIRED)
set(styles ${CMAKE_BINARY_DIR}/Quellmere.vst3/Contents/Resources/Veltrane/NyTexturedStyles)
set(pack "${styles}/Silver (standard sliders).nyrf")
configure_file(${SKIN_FONTS_LICENCE} "${styles}/Licence of the Roboto fonts.txt" COPYONLY)
quellmere_pack(${pack} ${CMAKE_SOURCE_DIR}/data/skin/skin.xml
    ${SKIN_FONTS}/Roboto-Regular.ttf ${SKIN_FONTS}/Roboto-Medium.ttf ${SKIN_FONTS}/Roboto-Italic.ttf)
add_custom_target(Skin DEPENDS ${pack})

# For programs that show controls outside the bundle: the styles, and the skin's folder as SKIN_FOLDER.
add_library(quellmere_skin INTERFACE)
add_dependencies(quellmere_skin Skin)
target_compile_definitions(quellmere_skin INTERFACE SKIN_FOLDER="${styles}")
target_link_libraries(quellmere_skin INTERFACE $<TARGET_NAME_IF_EXISTS:ny_styles>)

# The help texts and the pieces of the manual lie in the bundle as they are.
set(documentation ${CMAKE_BINARY_DIR}/Quellmere.vst3/Contents/Resources/Veltrane/Data/DocEffects)
file(REMOVE_RECURSE ${documentation}) # what has left data/help must not be shipped
file(GLOB texts CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/data/help ${CMAKE_SOURCE_DIR}/data/help/*)
foreach(text ${texts})
    configure_file(${CMAKE_SOURCE_DIR}/data/help/${text} ${documentation}/${text} COPYONLY)
endforeach()
