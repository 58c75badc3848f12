import { EXE_REL } from "./installation";

/** What the script has to know; it is fixed when the script is written. */
interface SwapValues {
  /** The application's process, which is about to quit. */
  pid: number;
  /** Where the application is installed. */
  bundle: string;
  staged: string;
  /** Previous builds, as archives. */
  keep: string;
  result: string;
  log: string;
  lock: string;
  /** Appears once the new version has drawn its first screen. */
  sentinel: string;
  newVersion: string;
  oldVersion: string;
  /** Tells the application that it may quit. */
  alive: string;
}

/** One word of the shell, whatever is in it. */
export const q = (value: string | number): string => `'${String(value).replaceAll("'", "'\\''")}'`;

/**
 * Replaces the installed bundle while the application is closed. Written for the old shell that macOS brings.
 * Whatever happens, an application stands at the install path in the end, is opened, and the result is recorded.
 */
export const buildHelper = (values: SwapValues): string => `#!/bin/bash
set -u
APP_PID=${q(values.pid)}
BUNDLE=${q(values.bundle)}
STAGED=${q(values.staged)}
KEEP=${q(values.keep)}
RESULT=${q(values.result)}
LOG=${q(values.log)}
LOCK=${q(values.lock)}
SENTINEL=${q(values.sentinel)}
NEW=${q(values.newVersion)}
OLD=${q(values.oldVersion)}
ALIVE=${q(values.alive)}
EXE_REL=${q(EXE_REL)}
${STEPS}`;

const STEPS = String.raw`
# Seconds. The second is longer than the new version tries to mark itself as started.
QUIT_WAIT=120
BOOT_WAIT=130
EXE="$BUNDLE/$EXE_REL"
LOCK_TEMP="$LOCK.$$"
STAGE=$(dirname "$STAGED")
PLACE=$(dirname "$BUNDLE")
INCOMING="$PLACE/.kvos-incoming-$$.app"
PREVIOUS="$PLACE/.kvos-old-$$.app"
FAILED="$PLACE/.kvos-failed-$$.app"
RESCUE=''

mkdir -p "$(dirname "$LOG")" "$(dirname "$RESULT")"
exec >>"$LOG" 2>&1
echo "== swap $(date) $OLD -> $NEW pid=$APP_PID"

# ok, reason, version that failed to start
finish() {
  printf '{"ok":%s,"reason":"%s","failedVersion":"%s","from":"%s","to":"%s","at":"%s"}\n' \
    "$1" "$2" "$3" "$OLD" "$NEW" "$(date -u +%Y-%m-%dT%H:%M:%SZ)" >"$RESULT"
  if [ ! -e "$BUNDLE" ] && [ -n "$RESCUE" ] && [ -d "$RESCUE" ]; then mv "$RESCUE" "$BUNDLE"; fi
  for _ in 1 2 3; do
    [ -d "$BUNDLE" ] && open "$BUNDLE" && break
    sleep 1
  done
  rm -f "$ALIVE"
  [ "$(cat "$LOCK")" = "$$" ] && rm -f "$LOCK"
  rm -f "$LOCK_TEMP"
  exit 0
}

# Only before the application was told that it may quit: it stays open, so there is nothing to put right.
bail() {
  echo "bail: $1"
  rm -f "$ALIVE" "$LOCK_TEMP"
  exit 0
}

# Whole paths are compared: copies elsewhere and other programs are never touched.
app_pids() {
  ps -axww -o pid= -o comm= | while read -r pid path; do
    if [ "$path" = "$EXE" ]; then echo "$pid"; fi
  done
}

end_app() {
  local pids
  for _ in 1 2 3 4 5; do
    pids=$(app_pids)
    [ -z "$pids" ] && return 0
    kill -TERM $pids
    sleep 1
  done
  pids=$(app_pids)
  [ -z "$pids" ] && return 0
  kill -KILL $pids
  sleep 1
  [ -z "$(app_pids)" ]
}

# A lock is a link to a file that holds its owner already, so no lock is ever without one. Early versions made
# a folder of that name; neither line does anything to a file.
rm -f "$LOCK"/* 2>/dev/null
rmdir "$LOCK" 2>/dev/null
echo "$$" >"$LOCK_TEMP"
if ! ln "$LOCK_TEMP" "$LOCK"; then
  holder=$(cat "$LOCK")
  if [ -n "$holder" ] && kill -0 "$holder" 2>/dev/null; then bail "다른 헬퍼(pid $holder)가 진행 중"; fi
  echo "낡은/쓰레기 락 훔침(holder=$holder)"
  rm -f "$LOCK"
  ln "$LOCK_TEMP" "$LOCK" || bail "락 재획득 실패"
fi
rm -f "$LOCK_TEMP"
sleep 1
[ "$(cat "$LOCK")" = "$$" ] || bail "락 경쟁에서 밀림"
: >"$ALIVE"

tries=0
while app_pids | grep -qx "$APP_PID"; do
  [ "$tries" -ge "$QUIT_WAIT" ] && finish false quit-timeout ''
  tries=$((tries + 1))
  sleep 1
done
[ -n "$(app_pids)" ] && finish false other-instance ''

rm -rf "$INCOMING"
if ! ditto "$STAGED" "$INCOMING"; then
  rm -rf "$INCOMING"
  finish false stage-copy ''
fi
xattr -dr com.apple.quarantine "$INCOMING"
if [ ! -f "$INCOMING/$EXE_REL" ] || [ ! -x "$INCOMING/$EXE_REL" ]; then
  rm -rf "$INCOMING"
  finish false stage-broken ''
fi

if ! mv "$BUNDLE" "$PREVIOUS"; then
  rm -rf "$INCOMING"
  finish false move-old ''
fi
RESCUE=$PREVIOUS
mv "$INCOMING" "$BUNDLE" || finish false move-new ''
RESCUE=''

rm -f "$SENTINEL"
open "$BUNDLE"
tries=0
while [ ! -e "$SENTINEL" ] && [ "$tries" -lt "$BOOT_WAIT" ]; do
  tries=$((tries + 1))
  sleep 1
done

if [ ! -e "$SENTINEL" ]; then
  reason=boot-timeout
  end_app || reason=boot-timeout-stuck
  RESCUE=$PREVIOUS
  mv "$BUNDLE" "$FAILED" || rm -rf "$BUNDLE"
  # Moved onto an existing bundle, the old one would end up inside it.
  if [ ! -e "$BUNDLE" ] && mv "$PREVIOUS" "$BUNDLE"; then RESCUE=''; fi
  rm -rf "$FAILED"
  finish false "$reason" "$NEW"
fi

# A second bundle on disk would answer the application's links as well, so the old one stays as an archive only.
mkdir -p "$KEEP"
ARCHIVE="$KEEP/old-$OLD.zip"
if ditto -c -k --sequesterRsrc --keepParent "$PREVIOUS" "$ARCHIVE"; then
  rm -rf "$PREVIOUS"
else
  rm -f "$ARCHIVE"
fi
ls -t "$KEEP"/old-*.zip | tail -n +2 | while read -r older; do rm -f "$older"; done
rm -rf "$STAGE"
rm -f "$SENTINEL"
finish true ok ''
`;
