#!/bin/sh
# Compiles through ccache. What one clone has built serves the others: nothing depends on the folder it stands in.
# While a precompiled header is made anew, its old form must not stand beside it: ccache would read that one.
for word; do
  case $word in *.gch) rm -f "$word" ;; esac
done
# Comments count, since a precompiled header fits only the very files that it was made from.
CCACHE_COMMENTS=1 CCACHE_INODECACHE=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime \
CCACHE_BASEDIR=$(cd "$(dirname "$0")" && pwd) CCACHE_NOHASHDIR=1 exec ccache "$@"
