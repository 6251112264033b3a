# pixman draws the same pictures in the same run.
find_package(PkgConfig REQUIRED)
pkg_check_modules(PIXMAN REQUIRED IMPORTED_TARGET pixman-1)
target_link_libraries(${program} PRIVATE PkgConfig::PIXMAN)
target_link_libraries(${program} PRIVATE ny_graphics) # for the glyphs of a real text
