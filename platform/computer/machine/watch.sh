# Tracks process groups, read from stdin as "+ PID" and "- PID", and kills them all when stdin closes.
groups=" "
while read -r change number; do
  case $change in
    +) groups="$groups$number " ;;
    -) groups="${groups%% "$number" *} ${groups#* "$number" }" ;;
  esac
done
for number in $groups; do kill -s KILL -- "-$number"; done
