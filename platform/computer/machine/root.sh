# The init process of a computer's sandbox. It mounts a file tree from the computer's folder and the system's programs,
# detaches the host's tree, prints "ready PID" and exits when stdin closes, which kills every process in the sandbox.
# Arguments: the computer's folder and the Node.js installation folder.
set -e
# /proc is still the host's, so this is the pid as seen from outside the sandbox.
read -r number _ </proc/self/stat
cd "$1"
mount -t tmpfs -o mode=755 tmpfs root
cd root

show() {
  mkdir -p ".$2"
  mount --rbind "$1" ".$2"
  mount -o remount,bind,ro ".$2" || true
}
for name in /usr /bin /sbin /lib /lib32 /lib64 /libx32 /etc; do
  if [ -L "$name" ]; then cp -P "$name" ".$name"; elif [ -d "$name" ]; then show "$name" "$name"; fi
done
case "$2" in
  /usr | /usr/*) ;;
  *) for name in bin lib/node_modules; do [ ! -d "$2/$name" ] || show "$2/$name" "/node/$name"; done ;;
esac
for name in workspace tmp home opt; do
  mkdir "$name"
  mount --bind "../$name" "$name"
done

mkdir -p proc run root var/tmp dev/pts dev/shm
mount -t proc proc proc || mount --rbind /proc proc
mount -t devpts -o newinstance,ptmxmode=0666,mode=0620 devpts dev/pts
for name in null zero full random urandom tty; do
  : >"dev/$name"
  mount --bind "/dev/$name" "dev/$name"
done
ln -s pts/ptmx dev/ptmx
ln -s /proc/self/fd dev/fd
ln -s fd/0 dev/stdin
ln -s fd/1 dev/stdout
ln -s fd/2 dev/stderr

hostname computer || true
# Small systems lack `ip`, but they have perl: SIOCSIFFLAGS with IFF_UP.
ip link set lo up || perl -MSocket -e \
  'socket(S, AF_INET, SOCK_DGRAM, 0) && ioctl(S, 0x8914, pack("a16 s x22", "lo", 1)) || die "no loopback: $!"'

mkdir .outside
pivot_root . .outside
cd /
umount -l .outside
rmdir .outside
echo "ready $number"
# Waiting also reaps orphaned processes.
exec setpriv --bounding-set=-sys_admin sh -c 'exec 3<&0; cat <&3 >/dev/null & wait $!'
