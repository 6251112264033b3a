target_link_libraries(${program} PRIVATE mpg123)
