target_link_libraries(${program} PRIVATE pugixml)
