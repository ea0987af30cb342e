#!/bin/sh
# Compiles through ccache. All clones of the project share the cache, since nothing in it depends on their folders.
# If the command builds a precompiled header, the old one is deleted first. Otherwise ccache would take it
# for an input of the command.
for word; do
  case $word in *.gch) rm -f "$word" ;; esac
done
# Changed comments count as changes, since a precompiled header is valid only for exactly the same files.
CCACHE_COMMENTS=1 CCACHE_INODECACHE=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime \
CCACHE_BASEDIR=$(cd "$(dirname "$0")" && pwd) CCACHE_NOHASHDIR=1 exec ccache "$@"
