#!/usr/bin/env bash
# Runs a program. When it has not ended in time, says where each of its threads stands, and ends it.
#     watch.sh SECONDS PROGRAM [ARGUMENT...]
set -u

# A line for each thread: its innermost functions, without those of the system. Nothing without gdb.
print_threads() {
    timeout 50 gdb --batch --pid "$1" -ex 'set print address off' -ex 'thread apply all backtrace' 2>/dev/null |
        awk '/^Thread / { printf "\nthread %s:", $2; shown = 0 }
             /^#/ && $2 !~ /^(_|std::|operator|\?)/ && shown++ < 12 { sub(/[(<].*/, "", $2); printf " %s", $2 }
             END { print "" }'
}

seconds=$1
shift
env --default-signal=INT,QUIT "$@" & # the shell has its background jobs ignore these
program=$!

{
    read -rt "$seconds" <> <(:) # sleeps without a process that could stay behind
    print_threads "$program"
    ps --no-headers -o stat,time,wchan:20,comm --pid "$program" --ppid "$program"
    echo "It has not ended after $seconds s."
    kill -KILL "$program"
} &
watcher=$!

wait "$program"
status=$?
kill "$watcher" 2>/dev/null
exit "$status"
