# Finds the packages that the programs need. CPack could do this itself, but would first examine thousands of
# pictures to see whether they are programs.
file(WRITE ${CPACK_TEMPORARY_DIRECTORY}/../depends/debian/control "")
file(GLOB programs ${CPACK_TEMPORARY_DIRECTORY}/usr/lib/storymint/storymint*)
execute_process(COMMAND dpkg-shlibdeps --ignore-missing-info -O ${programs}
                WORKING_DIRECTORY ${CPACK_TEMPORARY_DIRECTORY}/../depends OUTPUT_VARIABLE needed COMMAND_ERROR_IS_FATAL ANY)
string(REGEX REPLACE "^shlibs:Depends=|\n$" "" needed "${needed}")
string(APPEND CPACK_DEBIAN_PACKAGE_DEPENDS ", ${needed}")
