target_link_libraries(${program} PRIVATE ebur128)
