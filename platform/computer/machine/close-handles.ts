import { SHELL } from "./machine";

/**
 * Returns the start of a command line that closes all file descriptors above `last` before running the program that
 * follows. Node.js closes its own, but not those of other terminals or those inherited by this process. Only Bash can
 * close descriptors above 9.
 */
export function closingHandles(last: number): string[] {
  const highest = SHELL === "/bin/bash" ? "" : '[ "$handle" -gt 9 ] || ';
  const script = `for path in /proc/self/fd/*; do
  handle=\${path##*/}
  [ "$handle" -le ${last} ] || ${highest}eval "exec $handle>&-"
done
exec "$@"`;
  return [SHELL, "-c", script, "sh"];
}
