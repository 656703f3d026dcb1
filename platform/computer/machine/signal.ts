/**
 * Signals a process, or a whole group by its negative number, and answers whether it was there. The signal 0 only asks.
 */
export function signal(processNumber: number, name: NodeJS.Signals | 0): boolean {
  try {
    return process.kill(processNumber, name);
  } catch {
    return false;
  }
}
