/** Formats a count with its noun, such as "1 bot" or "3 bots". */
export function countOf(count: number, noun: string, plural = `${noun}s`): string {
  return `${count} ${count === 1 ? noun : plural}`;
}
