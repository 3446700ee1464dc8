import { product } from '../../../shared/product.ts';

/**
 * Exchanges the installed version for the staged one after the application has quit, and goes back unless the
 * new one works. A folder takes another's place in two moves; when the process that makes them is killed in
 * between, its guard puts the application back.
 * Keep to what bash 3.2 knows: macOS has no newer one.
 */
export const updateInstallScript = `#!/bin/bash
application=$1 installed=$2 staged=$3 backup=$4 journal=$5 ack=$6 log=$7
program="$installed/Contents/MacOS/${product.name}"
started=

is_running() { kill -0 "$1" 2>/dev/null; }

# Waits for a process, at most so many tenths of a second.
has_ended() {
  local tenths
  for ((tenths = $2; tenths > 0; tenths--)); do
    is_running "$1" || return 0
    sleep 0.1
  done
  ! is_running "$1"
}

start() {
  "$program" >>"$log" 2>&1 &
  started=$!
}

go_back() {
  if [ -n "$started" ] && is_running "$started"; then
    kill "$started"
    has_ended "$started" 50 || return 1
  fi
  if [ -d "$backup" ]; then
    if [ ! -e "$installed" ] || mv "$installed" "$staged.failed"; then mv "$backup" "$installed"; fi
  fi
  if [ -x "$program" ]; then start; fi
  printf UPDATE_INSTALL_FAILED >"$journal.error"
  return 1
}

# The new version has a minute to report that it works.
is_acknowledged() {
  local tenths
  for ((tenths = 600; tenths > 0; tenths--)); do
    if [ -e "$ack" ] || ! is_running "$started"; then break; fi
    sleep 0.1
  done
  [ -e "$ack" ]
}

install() {
  mv "$installed" "$backup" && mv "$staged" "$installed" && start && is_acknowledged || go_back
}

# Reads nothing: its input ends with the install process and the move it was killed in.
guard() {
  cat >/dev/null
  [ -e "$installed" ] || go_back
}

has_ended "$application" 1200 || exit 1
set -o pipefail
install | guard
outcome=$?
# Once the former version is back in its place, or not needed any more, nothing of the update has to stay.
if [ $outcome = 0 ] || [ ! -e "$backup" ]; then rm -rf "\${backup%/*}"; fi
exit $outcome
`;
