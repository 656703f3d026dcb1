/**
 * Returns a function that opens links in the browser. Accepts only http(s) URLs, because other schemes could start any
 * program.
 */
export function createOpener(open: (address: string) => Promise<unknown>): (value: unknown) => Promise<void> {
  return async (value) => {
    if (typeof value !== "string" || !/^https?:\/\//i.test(value)) throw new Error("Only web links can be opened");
    await open(value);
  };
}
