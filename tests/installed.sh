#!/bin/bash
# installed.sh BUILD: installs into a temporary folder, moves that, and starts the program there.
set -e
top=$(mktemp -d)
trap 'rm -rf "$top"' EXIT
cmake --install "$1" --prefix "$top/first" > /dev/null

# The desktop knows a figure from other programs' files of that name.
printf 'Figure Tirva Vexa\r\n' > "$top/a.fig"
XDG_DATA_HOME=$top XDG_DATA_DIRS=$top/first/share:/usr/share \
    gio info -a standard::content-type "$top/a.fig" | grep -q application/x-tirva-figure

mv "$top/first" "$top/usr"
cd "$top"
usr/bin/tirva --version | grep '^Tirva [0-9]'

# Without its plug-in or its resources it ends at once. It must still run when its time is up.
HOME=$top XDG_RUNTIME_DIR=$top QT_QPA_PLATFORM=offscreen \
    timeout 3 usr/bin/tirva usr/share/tirva/examples/lesson/index.html || ended=$?
[ "$ended" = 124 ]
ls usr/share/{applications/tirva.desktop,mime/packages/tirva.xml,icons/hicolor/scalable/apps/tirva.svg}
