/** Removes the lines and column with which a link to a file can end, as in "src/app.ts:42:7" and "src/app.ts:42-48". */
export function withoutLineNumber(path: string): string {
  return path.replace(/([./][a-z][\w-]*)(?::\d+(?:-\d+)?){1,2}$/i, "$1");
}
