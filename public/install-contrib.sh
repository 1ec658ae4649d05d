#!/usr/bin/env bash
# Lends this machine to a Brimlake world. Read it first: it is short, and runs as root.
#
#   What it does: pairs this machine with the world that gave you the code, writes /home/brimlake/agent,
#   and reports the machine's load every 5 minutes once you have added the secret from your DM.
#   What it doesn't: it touches no SSH keys, opens no ports, and installs nothing but curl and cron.
#
#   PAIR_CODE=BM-XXXXXX HOME_WORLD=https://your.world bash install-contrib.sh
#
# Once you were admitted, `TURN_SECRET=... bash install-contrib.sh turn` also relays calls (see the end).
set -euo pipefail

AGENT_DIR="${AGENT_DIR:-/home/brimlake/agent}"

stop() { # exit status, then lines
  local status=$1
  shift
  printf '%s\n' "$@" >&2
  exit "$status"
}

install_packages() {
  if command -v apt-get >/dev/null; then
    apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq "$@"
  elif command -v dnf >/dev/null; then
    dnf install -y -q "${@/#cron/cronie}"
  elif command -v yum >/dev/null; then
    yum install -y -q "${@/#cron/cronie}"
  else
    return 1
  fi
}

# Relays calls: installs the TURN server coturn, which lets in whoever the world signed a short-lived pass for.
if [ "${1:-}" = turn ]; then
  secret="${TURN_SECRET:-}"
  case "$secret" in
    '' | *[![:graph:]]*) stop 1 "TURN_SECRET is required (see the DM you got when your box was admitted)" ;;
  esac
  command -v turnserver >/dev/null || install_packages coturn || stop 3 "Install coturn manually, then re-run."
  conf=/etc/turnserver.conf
  [ -d /etc/coturn ] && conf=/etc/coturn/turnserver.conf
  [ -e "$conf" ] && [ ! -e "$conf.before-brimlake" ] && cp -p "$conf" "$conf.before-brimlake"
  # Only the relay's own user reads the secret. Nobody gets into the network behind this machine through it.
  (umask 077 && cat >"$conf" <<CONF)
listening-port=3478
fingerprint
use-auth-secret
static-auth-secret=$secret
realm=brimlake
no-cli
no-multicast-peers
denied-peer-ip=0.0.0.0-0.255.255.255
denied-peer-ip=10.0.0.0-10.255.255.255
denied-peer-ip=100.64.0.0-100.127.255.255
denied-peer-ip=127.0.0.0-127.255.255.255
denied-peer-ip=169.254.0.0-169.254.255.255
denied-peer-ip=172.16.0.0-172.31.255.255
denied-peer-ip=192.168.0.0-192.168.255.255
denied-peer-ip=::1
denied-peer-ip=fc00::-fdff:ffff:ffff:ffff:ffff:ffff:ffff:ffff
denied-peer-ip=fe80::-febf:ffff:ffff:ffff:ffff:ffff:ffff:ffff
CONF
  if id turnserver >/dev/null 2>&1; then chown turnserver "$conf"; elif id coturn >/dev/null 2>&1; then chown coturn "$conf"; fi
  [ -e /etc/default/coturn ] && sed -i 's/^#*TURNSERVER_ENABLED=.*/TURNSERVER_ENABLED=1/' /etc/default/coturn
  systemctl enable coturn >/dev/null 2>&1 || true
  systemctl restart coturn || stop 3 "coturn did not start: see journalctl -u coturn"
  echo "Relay is running. Open UDP/TCP 3478, then add it to the heartbeat:"
  echo "  echo 'TURN_HOST=<this box public IP>' >> $AGENT_DIR/box.conf"
  exit 0
fi

[ -n "${PAIR_CODE:-}" ] || stop 1 "PAIR_CODE is required (Settings → Fleet → Donate a server)"
[ -n "${HOME_WORLD:-}" ] || stop 1 "HOME_WORLD is required (your public world URL)"
HOME_WORLD="${HOME_WORLD%/}"
case "$HOME_WORLD" in
  http://localhost* | https://localhost* | http://127.* | https://127.* | http://0.0.0.0* | https://0.0.0.0*)
    stop 2 "REFUSED: HOME_WORLD=$HOME_WORLD is loopback." \
      "This box can never reach your own computer's localhost." \
      "Re-run with the public URL of your world." ;;
  *[[:space:]\'\"\\]*) stop 2 "REFUSED: HOME_WORLD must be an http(s) URL, got: $HOME_WORLD" ;;
  http://?* | https://?*) ;;
  *) stop 2 "REFUSED: HOME_WORLD must be an http(s) URL, got: $HOME_WORLD" ;;
esac

if ! command -v curl >/dev/null; then
  echo "Installing curl..."
  install_packages curl cron || stop 3 "Install curl + cron manually, then re-run."
fi
command -v crontab >/dev/null || install_packages cron || stop 3 "Install curl + cron manually, then re-run."

# What the machine is: its system's name, its memory, and the free space on its disk.
os=$( (. /etc/os-release && printf '%s' "${PRETTY_NAME:-}") 2>/dev/null | tr -d '\r\n' | cut -c1-80) || os=
ram=$(awk '/^MemTotal:/ { printf "%d", $2 / 1048576 + 0.5 }' /proc/meminfo 2>/dev/null) || ram=
disk=$(df -Pk / 2>/dev/null | awk 'NR == 2 { printf "%d", $4 / 1048576 }') || disk=
os=${os:-unknown}
echo "Specs: os=$os ram=${ram:-?}GB disk_free=${disk:-?}GB"

json() { printf '%s' "$1" | tr -d '\r\n' | sed 's/\\/\\\\/g; s/"/\\"/g'; }

answer=$(printf '{"code":"%s","os":"%s","ramGB":%d,"diskGB":%d}' \
  "$(json "$PAIR_CODE")" "$(json "$os")" "${ram:-0}" "${disk:-0}" |
  curl -fsS -m 30 -H 'content-type: application/json' --data-binary @- "$HOME_WORLD/api/fleet/pair") ||
  stop 4 "PAIR FAILED: bad/expired code or unreachable world. Generate a fresh code and retry."
box=$(printf '%s' "$answer" | sed -n 's/.*"boxId" *: *"\([A-Za-z0-9_]\{1,64\}\)".*/\1/p')
[ -n "$box" ] || stop 4 "PAIR FAILED: unexpected response: $answer"
echo "Paired as box $box."

mkdir -p "$AGENT_DIR"
chmod 700 "$AGENT_DIR"
conf="$AGENT_DIR/box.conf"
if [ ! -e "$conf" ]; then
  (umask 077 && cat >"$conf" <<CONF)
HOME_WORLD=$HOME_WORLD
BOX_ID=$box
# The secret comes by DM once the box is admitted. Append it here as a line: BOX_SECRET=...
CONF
elif ! grep -q '^BOX_ID=' "$conf"; then
  echo "BOX_ID=$box" >>"$conf"
fi
chmod 600 "$conf"

cat >"$AGENT_DIR/beat.sh" <<'BEAT'
#!/usr/bin/env bash
# Tells the home world how busy this machine is. Fails quietly: the next run tries again.
conf="$(dirname "$0")/box.conf"
# The settings are only read, never run.
value() { sed -n "s/^$1=//p" "$conf" 2>/dev/null | tail -n 1 | tr -d "\r\"'\\\\ "; }

secret=$(value BOX_SECRET)
[ -n "$secret" ] || exit 0

cpu=$(awk '/^cpu / { all = $2 + $3 + $4 + $5; if (all) printf "%d", ($2 + $4) * 100 / all }' /proc/stat 2>/dev/null)
mem=$(awk '/^MemTotal:/ { all = $2 } /^MemAvailable:/ { free = $2 } END { if (all) printf "%d", (all - free) * 100 / all }' /proc/meminfo 2>/dev/null)
disk=$(df -Pk / 2>/dev/null | awk 'NR == 2 { printf "%d", $5 }')

relay=$(value TURN_HOST)
port=$(value TURN_PORT | tr -cd 0-9)
tls=$(value TURN_TLS_PORT | tr -cd 0-9)
[ -n "$relay" ] && relay=$(printf ',"turn":{"host":"%s","port":%s,"tls":%s}' "$relay" "${port:-3478}" "${tls:-0}")

# Through the pipe, so that the secret shows in no list of processes.
printf '{"id":"%s","secret":"%s","stats":{"cpu":%s,"mem":%s,"disk":%s%s}}' \
  "$(value BOX_ID)" "$secret" "${cpu:-0}" "${mem:-0}" "${disk:-0}" "$relay" |
  curl -fsS -m 20 -H 'content-type: application/json' --data-binary @- "$(value HOME_WORLD)/api/fleet/beat" >/dev/null 2>&1
exit 0
BEAT
chmod 700 "$AGENT_DIR/beat.sh"

# With a user `brimlake` the heartbeat is theirs and runs as them: what they can change never runs as root.
schedule() { # the user's crontab, then the line to add
  local user=$1 line=${2:-} others
  others=$(crontab -u "$user" -l 2>/dev/null | grep -vF "$AGENT_DIR/beat.sh" || true)
  [ -n "$others$line" ] || return 0
  printf '%s\n' "$others" "$line" | sed '/^$/d' | crontab -u "$user" -
}
owner=root
if id brimlake >/dev/null 2>&1; then
  owner=brimlake
  chown -R brimlake "$AGENT_DIR"
  schedule root
fi
schedule "$owner" "*/5 * * * * $AGENT_DIR/beat.sh"

echo "DONE. Status: pending admin review (founders skip review automatically)."
echo "When the DM with your secret arrives, append its BOX_ID= and BOX_SECRET= lines to $conf."
echo "Optional voice relay later: open UDP/TCP 3478 and ask an admin for the TURN step."
