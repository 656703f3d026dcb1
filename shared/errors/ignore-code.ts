/**
 * Returns a handler for rejections: errors with this code, such as ENOENT, resolve to undefined, and others are
 * rethrown.
 */
export function ignoreCode(code: string): (error: unknown) => undefined {
  return (error) => {
    if (!(error instanceof Error && "code" in error && error.code === code)) throw error;
  };
}
