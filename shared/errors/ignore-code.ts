/** The handler of a rejection that counts as "nothing there" if it has this code, such as ENOENT. Others are rethrown. */
export function ignoreCode(code: string): (error: unknown) => undefined {
  return (error) => {
    if (!(error instanceof Error && "code" in error && error.code === code)) throw error;
  };
}
