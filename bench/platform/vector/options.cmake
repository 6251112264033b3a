target_link_libraries(${program} PRIVATE fftw3f)
