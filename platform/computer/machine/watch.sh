# Keeps a list of process groups, told as "+ number" and "- number", and ends them all when its input ends.
groups=" "
while read -r change number; do
  case $change in
    +) groups="$groups$number " ;;
    -) groups="${groups%% "$number" *} ${groups#* "$number" }" ;;
  esac
done
for number in $groups; do kill -s KILL -- "-$number"; done
