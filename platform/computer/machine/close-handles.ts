import { SHELL } from "./machine";

/**
 * The start of a command line: the program that follows it gets no handle above `last`. Node.js closes its own, but not
 * those of other terminals nor those that this process itself was started with. Only Bash can close handles above 9.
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
