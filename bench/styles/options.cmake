target_link_libraries(${program} PRIVATE quellmere_skin)
