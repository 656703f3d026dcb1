/** Returns the last segment of a path, with the separators of any operating system. */
export function lastSegment(path: string): string {
  return path.split(/[/\\]/).findLast(Boolean) ?? path;
}
