/**
 * Signals a process, or a process group if the pid is negative, and returns whether it exists. Signal 0 only checks.
 */
export function sendSignal(pid: number, name: NodeJS.Signals | 0): boolean {
  try {
    return process.kill(pid, name);
  } catch {
    return false;
  }
}
