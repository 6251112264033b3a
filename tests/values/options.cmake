add_test(NAME ${program}_under_comma_locale COMMAND ${program})
set_tests_properties(${program}_under_comma_locale PROPERTIES ENVIRONMENT COMMA_LOCALE=1)
