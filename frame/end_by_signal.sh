# Usage: end_by_signal.sh program. A signal lets the program end as its user does, and no folder stays behind.
set -eu
TMPDIR=$(mktemp -d)
export TMPDIR
"$1" > "$TMPDIR/readings" &
until grep -q "Alarm at" "$TMPDIR/readings"; do sleep 0.1; done
ls -d "$TMPDIR"/dtm_??????
kill -TERM $!
wait $!
if ls -d "$TMPDIR"/dtm_??????; then exit 1; fi
rm -r "$TMPDIR"
