# What the folders' lists are written with. Sources are found by themselves: a new file needs no list.

function(_sources target)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  target_sources(${target} PRIVATE ${sources})
  set_target_properties(${target} PROPERTIES DEFINE_SYMBOL "")
  target_precompile_headers(${target} REUSE_FROM platform)
endfunction()

# cad_library(name SHARED|STATIC libraries…)
function(cad_library target kind)
  add_library(${target} ${kind})
  _sources(${target})
  target_link_libraries(${target} PUBLIC ${ARGN})
endfunction()

# cad_plugin(name libraries…): loaded by the program by its name.
function(cad_plugin target)
  add_library(${target} MODULE)
  _sources(${target})
  set_target_properties(${target} PROPERTIES PREFIX "")
  target_link_options(${target} PRIVATE LINKER:--undefined=StartCmd)  # the entry lies in a library
  target_link_libraries(${target} PRIVATE ${ARGN})
  add_dependencies(plugins ${target})
endfunction()

# Exports every function that the header declares with EXPORTED a second time, behind "Qb_".
function(export_twins target header)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${header})
  file(READ ${header} text)
  string(REGEX MATCHALL "EXPORTED [^;({]*[ *]([A-Za-z_0-9]+)\\(" declarations "${text}")
  foreach(declaration IN LISTS declarations)
    string(REGEX REPLACE ".*[ *]([A-Za-z_0-9]+)\\($" "\\1" name "${declaration}")
    if(name MATCHES "^Qb_")
      continue()
    endif()
    target_link_options(${target} PRIVATE LINKER:--defsym=Qb_${name}=${name})
  endforeach()
endfunction()

# cad_tests(name libraries…): the tests of one folder.
function(cad_tests target)
  add_executable(${target})
  _sources(${target})
  target_link_libraries(${target} PRIVATE ${ARGN} GTest::gmock_main)
  target_compile_definitions(${target} PRIVATE TEST_DATA_DIR="${CMAKE_CURRENT_SOURCE_DIR}")
  gtest_discover_tests(${target} DISCOVERY_MODE PRE_TEST PROPERTIES ENVIRONMENT "QT_QPA_PLATFORM=offscreen"
                       ENVIRONMENT_MODIFICATION "TEST_TMPDIR=set:${CMAKE_CURRENT_BINARY_DIR}")  # of this build alone
endfunction()

include(GoogleTest)
