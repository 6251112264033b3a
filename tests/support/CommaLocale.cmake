# Runs a program's tests once more in a locale that writes numbers with a comma.
target_sources(${program} PRIVATE ${CMAKE_CURRENT_LIST_DIR}/CommaLocale.cxx)
quellmere_test(${program}_under_comma_locale $<TARGET_FILE:${program}>)
set_tests_properties(${program}_under_comma_locale PROPERTIES ENVIRONMENT COMMA_LOCALE=1)
