# The init process of a computer's sandbox. It mounts a file tree from the computer's folder and the system's programs,
# detaches the host's tree and prints "ready PID". Each line on stdin kills all programs; when stdin closes it exits,
# which ends the sandbox.
# Arguments: the computer's folder, the Node.js installation folder, the highest pid and the size of the scratch space.
#
# This script has capabilities. During the set-up, it must therefore start no more programs once the folders that
# commands can write to are mounted at their final paths.
set -e
# /proc is still the host's, so this is the pid as seen from outside the sandbox.
read -r number _ </proc/self/stat
cd "$1"
mount -t tmpfs -o mode=755 tmpfs root
cd root

show() {
  mkdir -p ".$2"
  mount --rbind "$1" ".$2"
}
for name in /usr /bin /sbin /lib /lib32 /lib64 /libx32 /etc; do
  if [ -L "$name" ]; then cp -P "$name" ".$name"; elif [ -d "$name" ]; then show "$name" "$name"; fi
done
show ../commands /commands
case "$2" in
  /usr | /usr/*) ;;
  *) for name in bin lib/node_modules; do [ ! -d "$2/$name" ] || show "$2/$name" "/node/$name"; done ;;
esac

mkdir -p proc dev/pts .setup/outside .setup/empty
mount -t proc proc proc || mount --rbind /proc proc
for name in null zero full random urandom tty; do
  : >"dev/$name"
  mount --bind "/dev/$name" "dev/$name"
done
ln -s pts/ptmx dev/ptmx
ln -s /proc/self/fd dev/fd
ln -s fd/0 dev/stdin
ln -s fd/1 dev/stdout
ln -s fd/2 dev/stderr

printf 'bot:x:1000:1000::/home:/bin/sh\nnobody:x:65534:65534::/:/bin/false\n' >.setup/passwd
printf 'bot:x:1000:\nnogroup:x:65534:\n' >.setup/group
for name in passwd group; do echo "/.setup/$name /etc/$name none bind"; done >.setup/fstab

# When root runs the app, commands own the system's files. Mask those that other users cannot read.
: >.setup/masked
chmod 0 .setup/masked .setup/empty
find etc usr/etc usr/local/etc proc \( -path 'proc/[0-9]*' -o -path proc/sys/net \) -prune -o \
  ! -perm -o=r \( -uid 1000 -o -gid 1000 \) -prune \
  \( -type d -printf '/.setup/empty\t/%p\tnone\tbind\n' -o -printf '/.setup/masked\t/%p\tnone\tbind\n' \) 2>/dev/null |
  sed 's/ /\\040/g' >>.setup/fstab

# Forbid nested user namespaces, in which a command would regain capabilities. Some containers reject this setting.
echo 0 2>/dev/null >proc/sys/user/max_user_namespaces || true
# The kernel exempts root from the limit on processes, but not from the highest pid, which before Linux 6.14 is a
# setting of the whole host.
IFS=.- read -r major minor _ <proc/sys/kernel/osrelease
[ $((major * 100 + minor)) -lt 614 ] || echo "$3" 2>/dev/null >proc/sys/kernel/pid_max || true

# System V's shared memory, semaphores and message queues belong to no process. Allow as much shared memory as in
# /dev/shm, in pages, and as many of the others as programs need. The kernel accepts this only if root runs the app.
echo 131072 2>/dev/null >proc/sys/kernel/shmall || true
echo 250 32000 100 128 2>/dev/null >proc/sys/kernel/sem || true
echo 32 2>/dev/null >proc/sys/kernel/msgmni || true

hostname computer 2>/dev/null || echo computer >proc/sys/kernel/hostname || true
# Small systems lack `ip`, but they have perl, which sets the flag IFF_UP with the ioctl SIOCSIFFLAGS.
ip link set lo up || perl -MSocket -e \
  'socket(S, AF_INET, SOCK_DGRAM, 0) && ioctl(S, 0x8914, $_ = pack("a16 s x22", "lo", 1)) || die "no loopback: $!"'

# Mount the writable folders below /.setup for now. The last call of `mount` mounts all of them at their final paths.
for name in workspace tmp home opt; do
  mkdir "$name" ".setup/$name"
  mount --bind "../$name" ".setup/$name"
  echo "/.setup/$name /$name none bind"
done >>.setup/fstab
for name in run var/tmp dev/shm; do
  mkdir -p "$name"
  echo "tmpfs /$name tmpfs size=$4,nr_inodes=100k"
done >>.setup/fstab
echo "devpts /dev/pts devpts newinstance,ptmxmode=0666,mode=0620" >>.setup/fstab
echo "tmpfs /.setup tmpfs ro" >>.setup/fstab

pivot_root . .setup/outside
cd /
umount -l .setup/outside
# Do not pipe `findmnt` into the loop: in a pipe, its failure would not end the script, and the system's folders would
# stay writable.
mounts=$(findmnt --list --noheadings --output TARGET)
printf '%s\n' "$mounts" | while read -r name; do
  case $name in /.setup/*) ;; *) mount -o remount,bind,ro "$name" ;; esac
done
mount --all --fstab /.setup/fstab

# Programs can reserve the whole disk in one step. Release the parts that they never wrote, which changes no file's
# content.
release_reserved_space() {
  find /workspace /home /opt /tmp -xdev -type f -printf '%b %p\0' | perl -0ne '
    /^(\d+) (.*)\0$/s && $1 > 32768 && open(my $file, "+<", $2) or next;
    my ($size, $data) = (-s $file, 0);
    while (defined(my $hole = sysseek($file, $data, 4))) { # SEEK_HOLE
      last if $hole >= $size;
      $data = sysseek($file, $hole, 3) || $size; # SEEK_DATA
      system("fallocate", "--punch-hole", "--offset", $hole + 0, "--length", $data - $hole, $2);
    }
    truncate($file, $size) if $1 * 512 > $size + 1e7 && $size == -s $file;
  '
}

exec 3<&0
while read -r _; do
  kill -s KILL -- -1 || true
  ipcrm --all 2>/dev/null || true # System V's objects outlive the programs that created them
  release_reserved_space 2>/dev/null &
done <&3 &
echo "ready $number"
# Waiting also reaps orphaned processes.
wait $!
